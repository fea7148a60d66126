import { z } from 'zod'
import type { Kept } from '@/platform/server/store'
import { kind } from '@/platform/server/store/records'
import { UserSettings } from '@/web/model/accounts/user'

const StoredAccount = z.object({
  /** The account's uid. */
  id: z.number(),
  phone: z.string().nullable().default(null),
  email: z.string().nullable().default(null),
  nickName: z.string().nullable().default(null),
  settings: UserSettings.default({}),
  inviterUid: z.number().nullable().default(null),
  /** Epoch milliseconds. */
  createdAt: z.number(),
  wechat: z
    .object({
      openId: z.string(),
      notifications: z.boolean(),
      /** Follows the official account, which only then may write to them. */
      subscribed: z.boolean().default(true),
    })
    .nullable()
    .default(null),
  /** An older account of the same person: the one they sign in to. */
  ownerUid: z.number().nullable().default(null),
})

const StoredSession = z.object({
  /** Made from the login token, which is not stored. */
  id: z.string(),
  /** When the phone or the WeChat user behind it was verified. */
  startedAt: z.number(),
  /** To the day; epoch milliseconds. */
  usedAt: z.number().optional(),
})

/** A login that ended with its account. */
const DeletedLogin = z.object({ id: z.string(), account: z.number() })

export const accountKinds = {
  accounts: kind(StoredAccount, '账号不存在或已注销'),
  sessions: kind(StoredSession, '登录已过期，请重新登录'),
  deletedLogins: kind(DeletedLogin, '账号不存在或已注销'),
}

export type Account = Kept<typeof StoredAccount>
export type Session = Kept<typeof StoredSession>
