const isInviterUid = (uid: number) => Number.isInteger(uid) && uid >= 1 && uid <= 999_999_999_999

/** "VD", the user id in base 36, and the id modulo 97 as two check digits: VD18RP-15. */
export function encodeInviteCode(uid: number): string {
  if (!isInviterUid(uid)) throw new Error('Invalid inviter uid')
  return `VD${uid.toString(36).toUpperCase()}-${String(uid % 97).padStart(2, '0')}`
}

export function decodeInviteCode(text: string): number | null {
  const code = text.trim().toUpperCase()
  const digits = /^VD([0-9A-Z]{1,8})-\d{2}$/.exec(code)?.[1]
  if (!digits) return null
  const uid = Number.parseInt(digits, 36)
  return isInviterUid(uid) && encodeInviteCode(uid) === code ? uid : null
}

/** The attribution that marks a visitor as invited by this user. */
export function inviteUtm(uid: number) {
  return {
    source: 'invite',
    medium: 'referral',
    campaign: 'invite_friends',
    content: String(uid),
  }
}
