import { z } from 'zod'
import { findSessionStorage } from '@/web/core/guarded-storage'
import { WechatWebLoginChallenge } from '@/web/model/accounts/wechat'

const KEY = 'vandu_wechat_web_login'

const WebLoginRecord = WechatWebLoginChallenge.extend({
  target: z.string(),
})
/** The login under way, while the user is on WeChat's own page. */
export type WebLoginRecord = z.infer<typeof WebLoginRecord>

export function findWebLogin(): WebLoginRecord | null {
  try {
    const stored: unknown = JSON.parse(findSessionStorage()?.getItem(KEY) ?? 'null')
    return WebLoginRecord.safeParse(stored).data ?? null
  } catch {
    return null
  }
}

/** Fails where nothing can be stored: whoever came back would not be known again. */
export const saveWebLogin = (login: WebLoginRecord): void =>
  sessionStorage.setItem(KEY, JSON.stringify(login))

export const forgetWebLogin = (): void => findSessionStorage()?.removeItem(KEY)
