/** A mainland mobile number, without country code or blanks. */
export const phonePattern = /^1[3-9]\d{9}$/

export function maskPhone(phone: string): string {
  return /^\d{11}$/.test(phone) ? `${phone.slice(0, 3)}****${phone.slice(-4)}` : phone
}
