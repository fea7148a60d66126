export const isInWechat = (userAgent: string): boolean => /MicroMessenger/i.test(userAgent)

export function isMobileDevice(userAgent: string, touchPoints: number): boolean {
  if (/Android|iPhone|iPad|iPod|Mobile|MicroMessenger/i.test(userAgent)) return true
  // A tablet may call itself a desktop computer.
  return userAgent.includes('Macintosh') && touchPoints > 1
}
