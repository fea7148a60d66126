import { z } from 'zod'
import { UtcDateTime, UuidText } from '@/web/model/field-types'
import { joinedRules } from '@/web/model/record-rules'

const SECOND = 1000
const MINUTE = 60 * SECOND

const popup = {
  /** When the code was sent. */
  sentAt: UtcDateTime,
  attempt: z.number().int().min(1).max(2),
  /** Why the pop-up comes a second time. */
  retry: z.enum(['wrong_code', 'resent']).optional(),
}

const retryOnSecondPopup = joinedRules<{ attempt: number; retry?: string | undefined }>(
  ({ attempt, retry }, fail) => {
    if (attempt > 1 !== (retry !== undefined)) fail('retry', '只有第 2 次弹窗写 retry，且必须写')
  },
)

export const SmsCodePrompt = z
  .strictObject({
    arm: z.enum(['control', 'dialog']),
    phone: z.string().regex(/^1\d{2}\*{4}\d{4}$/, '手机号必须是前 3 后 4 的脱敏格式'),
    ...popup,
  })
  .superRefine(retryOnSecondPopup)
export type SmsCodePrompt = z.infer<typeof SmsCodePrompt>

export const EmailCodePrompt = z
  .strictObject({
    email: z.string().regex(/^[^\s@*]{1,2}\*{3}@[^\s@*]+\.[^\s@*]+$/, '邮箱必须是打码后的格式'),
    ...popup,
  })
  .superRefine(retryOnSecondPopup)
export type EmailCodePrompt = z.infer<typeof EmailCodePrompt>

const codeText = (message: string) =>
  z
    .string()
    .trim()
    .regex(/^[A-Za-z0-9]{4,8}$/, message)

export const SmsCodeSubmission = z.strictObject({
  attentionId: UuidText,
  code: codeText('请输入短信里的 4～8 位验证码'),
})
export type SmsCodeSubmission = z.infer<typeof SmsCodeSubmission>

export const EmailCodeSubmission = z.strictObject({
  attentionId: UuidText,
  code: codeText('请输入邮件里的 4～8 位验证码'),
})
export type EmailCodeSubmission = z.infer<typeof EmailCodeSubmission>

export interface SmsCodePhase {
  phase: 'waiting' | 'input' | 'expired'
  /** Epoch milliseconds at which the phase ends. */
  at: number
}

/** The SMS gets ten seconds to arrive before anyone is asked for its code. */
export function smsCodePhase(prompt: Pick<SmsCodePrompt, 'sentAt'>, now: number): SmsCodePhase {
  const sentAt = Date.parse(prompt.sentAt)
  const arrivesAt = sentAt + 10 * SECOND
  const expiresAt = sentAt + 10 * MINUTE
  if (now < arrivesAt) return { phase: 'waiting', at: arrivesAt }
  return { phase: now < expiresAt ? 'input' : 'expired', at: expiresAt }
}

/** Epoch milliseconds. */
export function emailCodeExpiresAt(prompt: Pick<EmailCodePrompt, 'sentAt'>): number {
  return Date.parse(prompt.sentAt) + 10 * MINUTE
}
