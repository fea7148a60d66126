import { z } from 'zod'
import { phonePattern } from '@/web/model/accounts/phone'
import {
  CountInt,
  DateText,
  DateTime,
  Period,
  PositiveInt,
  UrlText,
  UtcDateTime,
} from '@/web/model/field-types'
import { joinedRules } from '@/web/model/record-rules'

// Amounts of money are whole fen.

export const LoginPhone = z.string().trim().regex(phonePattern, '请输入正确的登录手机号')
const Cents = z.number().int().min(0).max(1_000_000)

// Browsers read "/\" like "//", which leaves the site.
const LandingPath = z
  .string()
  .trim()
  .regex(/^\/(?![/\\])[^\s#]*$/, '落地页要以 / 开头的站内路径，如 / 或 /qiuzhao')
  .describe('落地页站内路径')

const partnerFields = {
  loginPhone: LoginPhone.describe('合作方查看统计的授权手机号，创建时必填'),
  name: z.string().trim().min(1).max(60).describe('机构名或个人名'),
  contact: z.string().trim().max(100).nullish().describe('联系方式'),
  unitPriceCents: Cents.describe('每个注册用户结算单价（分）'),
  monthlyBonusCents: Cents.describe('每月固定加款（分）；按统计区间覆盖的自然月数计入应结算'),
  landingPath: LandingPath,
  note: z.string().trim().max(500).nullish().describe('备注'),
  enabled: z.boolean().describe('合作中'),
  canInvite: z.boolean().describe('允许在自己的数据页发展下级（分销）'),
}

/** Keeps the field's description, which a default would hide. */
const orElse = <Field extends z.ZodType>(
  field: Field,
  value: z.util.NoUndefined<z.output<Field>>,
) => field.default(value).describe(field.description ?? '')

export const PartnerInput = z.object({
  ...partnerFields,
  name: z.string().trim().min(1, '请填写合作方名称').max(60).describe('机构名或个人名'),
  unitPriceCents: orElse(partnerFields.unitPriceCents, 1000),
  monthlyBonusCents: orElse(partnerFields.monthlyBonusCents, 0),
  landingPath: orElse(LandingPath, '/'),
  enabled: orElse(partnerFields.enabled, true),
  canInvite: orElse(partnerFields.canInvite, false),
})
export type PartnerInput = z.infer<typeof PartnerInput>

export const PartnerPatch = z.object(partnerFields).partial()
export type PartnerPatch = z.infer<typeof PartnerPatch>

/** The times in which a partnership was stopped. */
export const PartnerPausePeriod = z.array(
  z.object({ start: UtcDateTime, end: UtcDateTime }).superRefine(
    joinedRules(({ start, end }, fail) => {
      if (Date.parse(start) >= Date.parse(end)) fail('end', '停用结束时间必须晚于开始时间')
    }),
  ),
)
export type PartnerPausePeriod = z.infer<typeof PartnerPausePeriod>

export const PartnerRecord = z.object({
  loginPhone: LoginPhone.nullable().describe('既有合作方未绑定时禁止登录，需管理员补齐'),
  id: z.number().int(),
  /** Stands in the promotion link. */
  code: z.string(),
  name: z.string(),
  contact: z.string().nullable(),
  unitPriceCents: z.number().int(),
  monthlyBonusCents: CountInt,
  landingPath: z.string(),
  note: z.string().nullable(),
  enabled: z.boolean(),
  endedAt: DateTime.nullable().describe('最近一次停止合作的时间；合作中为 null'),
  canInvite: z.boolean(),
  parentId: z
    .number()
    .int()
    .nullable()
    .describe('上级合作方；有值时注册计入上级应结算，本身不结算'),
  parentName: z.string().nullable(),
  createdAt: DateTime,
  updatedAt: DateTime,
  link: UrlText.describe('公开推广链接'),
  statsLink: UrlText.describe('合作方查看链接，需绑定手机号验证，可由管理员重置'),
})
export type PartnerRecord = z.infer<typeof PartnerRecord>

/** Users who registered through a partner within a range, and how far they came. */
export const PartnerStats = z.object({
  /** Distinct devices. */
  visitors: z.number().int(),
  registered: z.number().int(),
  uploadedResume: z.number().int(),
  applied: z.number().int(),
  succeeded: z.number().int(),
  payableCents: z
    .number()
    .int()
    .describe('区间注册数 × 当前单价 + 覆盖自然月数 × 每月固定加款，非已结算金额'),
  registeredAllTime: z.number().int(),
})
export type PartnerStats = z.infer<typeof PartnerStats>

export const PartnerList = z.object({
  range: Period,
  items: z.array(PartnerRecord.extend({ stats: PartnerStats })),
})
export type PartnerList = z.infer<typeof PartnerList>

export const PartnerRegistrationRow = z.object({
  uid: z.number().int(),
  account: z.string(),
  registeredAt: DateTime,
  uploadedResume: z.boolean(),
  applied: z.boolean(),
  succeeded: z.boolean(),
})
export type PartnerRegistrationRow = z.infer<typeof PartnerRegistrationRow>

export const PartnerDetail = z.object({
  partner: PartnerRecord,
  range: Period,
  items: z.array(PartnerRegistrationRow),
})
export type PartnerDetail = z.infer<typeof PartnerDetail>

const DAY = 24 * 60 * 60 * 1000

/** The query of every statistics request. */
export const PartnerDateRange = z
  .strictObject({ startDate: DateText.optional(), endDate: DateText.optional() })
  .superRefine(
    joinedRules(({ startDate, endDate }, fail) => {
      if (startDate && endDate) {
        const days = (Date.parse(endDate) - Date.parse(startDate)) / DAY
        if (days < 0 || days >= 366) fail('endDate', '日期范围需为 1 至 366 天')
      } else if (startDate || endDate) {
        fail('endDate', '开始和结束日期需同时提供')
      }
    }),
  )
export type PartnerDateRange = z.infer<typeof PartnerDateRange>

/** What a partner-view session stands for. */
export const PartnerViewClaims = z.object({
  purpose: z.literal('partner-view'),
  partnerId: PositiveInt,
  phone: LoginPhone,
  /** Of the view link the session came from, so that resetting the link ends its sessions. */
  linkDigest: z.string().regex(/^[0-9a-f]{64}$/),
  /** Raised to end all sessions of the partner. */
  authVersion: CountInt,
})
export type PartnerViewClaims = z.infer<typeof PartnerViewClaims>
