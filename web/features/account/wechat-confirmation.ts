import { z } from 'zod'
import type { ConfirmLink } from '@/web/features/wechat-login'
import { WechatIdentity } from '@/web/model/accounts/wechat'

const KEY = 'vandu_wechat_confirmation'

const WechatConfirmation = WechatIdentity.extend({
  id: z.string(),
  nonce: z.string(),
  proof: z.string().min(1),
  /** The login whose phone was verified on this page: another one is not to be bound. */
  verifiedLogin: z.number().nullable().default(null),
})
/** Who WeChat said the user is, so that a reload need not ask WeChat again. */
export type WechatConfirmation = z.infer<typeof WechatConfirmation>

export function findConfirmation(
  { id, nonce }: ConfirmLink,
  now: number,
): WechatConfirmation | null {
  try {
    const found = WechatConfirmation.parse(JSON.parse(sessionStorage.getItem(KEY) ?? 'null'))
    const isAlive = Date.parse(found.expiresAt ?? '') > now
    return found.id === id && found.nonce === nonce && isAlive ? found : null
  } catch {
    return null
  }
}

export function saveConfirmation(confirmation: WechatConfirmation): void {
  try {
    sessionStorage.setItem(KEY, JSON.stringify(confirmation))
  } catch {
    // A reload then goes by way of WeChat again.
  }
}

export function forgetConfirmation(): void {
  try {
    sessionStorage.removeItem(KEY)
  } catch {
    // Nothing was stored either.
  }
}
