export const isInWechat = (userAgent: string): boolean => /MicroMessenger/i.test(userAgent)

/** In CSS pixels; no computer has a smaller one. */
const WIDEST_PHONE = 500

export function isMobileDevice(
  userAgent: string,
  touchPoints: number,
  screenWidth = Infinity,
): boolean {
  // It may have been told to ask for the pages of a computer.
  if (screenWidth > 0 && screenWidth <= WIDEST_PHONE) return true
  if (/Android|iPhone|iPad|iPod|Mobile|MicroMessenger/i.test(userAgent)) return true
  // A tablet may call itself a desktop computer.
  return userAgent.includes('Macintosh') && touchPoints > 1
}
