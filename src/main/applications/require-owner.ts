import type { Account } from '@/src/main/account'

/** Whose applications they will be. Nobody's would be out of sight after the login. */
export async function requireOwner({
  requireAccount,
}: Pick<Account, 'requireAccount'>): Promise<number> {
  const owner = await requireAccount()
  if (owner === null) throw new Error('请先登录线上岚舟账号，确认档案后再开始投递')
  return owner
}
