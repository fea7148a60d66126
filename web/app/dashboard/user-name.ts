import type { UserInfo } from '@/web/model/accounts/user'

type Known = Pick<UserInfo, 'nickName' | 'phone' | 'email' | 'uid'>

/** How the account card calls the user, and the line below the name. */
export function nameUser(user: Known | null) {
  const contact = user?.phone || user?.email || ''
  const name = user?.nickName || contact || `用户 ${user?.uid ?? ''}`
  return { name, detail: contact === name ? '个人账户' : contact }
}
