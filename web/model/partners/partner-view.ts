import { z } from 'zod'
import { normalizeLoginCode } from '@/web/model/accounts/login'
import { CountInt, DateText, Period, PositiveInt, UrlText } from '@/web/model/field-types'
import { LoginPhone } from './partner'

export const PartnerDailyCount = z.object({ date: DateText, registered: z.number().int() })
export type PartnerDailyCount = z.infer<typeof PartnerDailyCount>

/** One promotion link in a range of days. */
export const PartnerFigures = z.object({
  visitors: z.number().int(),
  registered: z.number().int(),
  registeredAllTime: z.number().int(),
})
export type PartnerFigures = z.infer<typeof PartnerFigures>

/** Answer to adding or changing a sub-partner. */
export const PartnerMember = z.object({
  id: z.number().int(),
  name: z.string(),
  phone: z.string().describe('打码后的登录手机号'),
  enabled: z.boolean(),
  link: UrlText,
  statsLink: UrlText.describe('下级自己的数据页，需下级手机号验证'),
})
export type PartnerMember = z.infer<typeof PartnerMember>

export const PartnerTeamMember = PartnerFigures.extend(PartnerMember.shape)
export type PartnerTeamMember = z.infer<typeof PartnerTeamMember>

/** What a partner sees of its own promotion. */
export const PartnerOverview = z.object({
  partner: z.object({
    name: z.string(),
    link: UrlText,
    role: z.enum(['partner', 'member']),
    canInvite: z.boolean(),
    unitPriceCents: z.number().int().nullable(),
    monthlyBonusCents: CountInt.nullable(),
  }),
  range: Period,
  /** No amount is shown while `payableCents` is null. */
  stats: PartnerFigures.extend({ payableCents: z.number().int().nullable() }),
  daily: z.array(PartnerDailyCount),
  team: z.object({ self: PartnerFigures, members: z.array(PartnerTeamMember) }).nullable(),
})
export type PartnerOverview = z.infer<typeof PartnerOverview>

export const PartnerMemberInput = z.strictObject({
  name: z.string().trim().min(1, '请填写下级名称').max(60),
  loginPhone: LoginPhone.describe('下级查看自己数据时验证的手机号'),
})
export type PartnerMemberInput = z.infer<typeof PartnerMemberInput>

export const PartnerMemberPatch = z.strictObject({
  name: z.string().trim().min(1).max(60).optional(),
  loginPhone: LoginPhone.optional(),
  enabled: z.boolean().optional(),
})
export type PartnerMemberPatch = z.infer<typeof PartnerMemberPatch>

export const PartnerPhoneRequest = z.strictObject({ phone: LoginPhone })
export type PartnerPhoneRequest = z.infer<typeof PartnerPhoneRequest>

export const PartnerLoginRequest = z.strictObject({
  phone: LoginPhone,
  code: z.string().overwrite(normalizeLoginCode).length(4, '请输入 4 位数字验证码'),
})
export type PartnerLoginRequest = z.infer<typeof PartnerLoginRequest>

export const PartnerCodeCooldown = z.object({
  /** Seconds until another code may be asked for. */
  retryAfter: PositiveInt,
})
export type PartnerCodeCooldown = z.infer<typeof PartnerCodeCooldown>

export const PartnerViewSession = z.object({
  token: z.string(),
  /** Seconds. */
  expiresIn: PositiveInt,
})
export type PartnerViewSession = z.infer<typeof PartnerViewSession>
