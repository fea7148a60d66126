/** A mainland mobile number, without country code or blanks. */
export const phonePattern = /^1[3-9]\d{9}$/

/** "+86 139-1234-5678" as people write it, without what only groups its digits. */
export const bareNumber = (text: string): string =>
  text.replace(/[\s()（）-]/g, '').replace(/^\+?86(?=1)/, '')

export function maskPhone(phone: string): string {
  return /^\d{11}$/.test(phone) ? `${phone.slice(0, 3)}****${phone.slice(-4)}` : phone
}
