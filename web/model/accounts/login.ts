import { z } from 'zod'
import { emailPattern } from '@/web/model/field-types'
import { joinedRules } from '@/web/model/record-rules'
import { decodeInviteCode } from './invite-code'
import { phonePattern } from './phone'

/** Takes a code out of what was typed or pasted: the last four digits. */
export function normalizeLoginCode(text: string): string {
  return text.replace(/\D/g, '').slice(-4)
}

const LoginSubject = z.string().min(1, '不能为空').describe('手机号或者邮箱')
const LoginSubjectType = z.enum(['phone', 'email']).describe('验证方式')

export const RegistrationContext = z.discriminatedUnion('kind', [
  z.object({ kind: z.literal('direct') }),
  // The proof of a WeChat scan whose identity is not yet bound to a phone.
  z.object({ kind: z.literal('wechat'), proof: z.string().min(1).max(4096) }),
])
export type RegistrationContext = z.infer<typeof RegistrationContext>

export const SendCodeRequest = z
  .object({
    sub: LoginSubject,
    subType: LoginSubjectType,
    registrationContext: RegistrationContext.optional(),
    requireRealSms: z.boolean().optional().describe('微信首次绑定须真实短信验证'),
  })
  .superRefine(
    joinedRules(({ sub, subType }, fail) => {
      if (subType === 'phone' && !phonePattern.test(sub)) fail('sub', '手机号格式错误')
      if (subType === 'email' && !emailPattern.test(sub)) fail('sub', 'email格式错误')
    }),
  )
export type SendCodeRequest = z.infer<typeof SendCodeRequest>

const InviteCodeField = z
  .string()
  .trim()
  .toUpperCase()
  .refine(
    (code) => code === '' || decodeInviteCode(code) !== null,
    '邀请码格式不正确，请检查或清空后继续',
  )

export const LoginRequest = z.object({
  sub: LoginSubject,
  subType: LoginSubjectType,
  code: z
    .string()
    .overwrite(normalizeLoginCode)
    .length(4, '请输入 4 位数字验证码')
    .describe('验证码'),
  inviteCode: InviteCodeField.optional(),
  channel: z.string().optional().describe('渠道来源'),
  // Statistics must not keep anyone from signing in: odd values of these two are dropped.
  registrationEntry: z
    .enum(['phone', 'wechat_phone'])
    .optional()
    .catch(undefined)
    .describe('注册时实际入口：直接手机号 / 微信扫码后的手机号验证；仅统计用途'),
  anonymousDeviceId: z
    .string()
    .regex(/^[\w-]{8,128}$/)
    .optional()
    .catch(undefined),
  tracker: z.record(z.string(), z.unknown()).optional().describe('前端推广归因数据'),
})
export type LoginRequest = z.infer<typeof LoginRequest>

export const LoginResult = z.object({
  token: z.string().min(1),
  /** This request created the account. */
  isNewUser: z.boolean(),
})
export type LoginResult = z.infer<typeof LoginResult>

export const PhoneForm = z.object({
  phone: z.string().trim().regex(phonePattern, '请输入正确的手机号'),
})
export type PhoneForm = z.infer<typeof PhoneForm>

export const PhoneLoginForm = PhoneForm.extend({
  code: z.string().regex(/^\d{4}$/, '请输入 4 位数字验证码'),
})
export type PhoneLoginForm = z.infer<typeof PhoneLoginForm>
