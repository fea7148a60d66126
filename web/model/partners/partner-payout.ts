import { z } from 'zod'
import { CountInt, DateText, DateTime, HttpUrlText, PositiveInt } from '@/web/model/field-types'
import { joinedRules } from '@/web/model/record-rules'

// Partners are paid by settlement weeks, which begin on a Friday in Beijing. Amounts are whole fen.

/** Waiting for review, approved, transferred, called off. */
export const PayoutStatus = z.enum(['PENDING', 'APPROVED', 'PAID', 'CANCELLED'])
export type PayoutStatus = z.infer<typeof PayoutStatus>

/** Without `weekStart`: the latest week that has ended. */
export const SettlementWeekQuery = z.strictObject({ weekStart: DateText.optional() })
export type SettlementWeekQuery = z.infer<typeof SettlementWeekQuery>

export const SettlementWeekSelect = z.strictObject({ weekStart: DateText })
export type SettlementWeekSelect = z.infer<typeof SettlementWeekSelect>

export const PayoutMaterialFile = z.object({
  name: z.string().trim().min(1).max(200),
  // Operators open what a partner handed in.
  url: HttpUrlText,
  size: CountInt,
})
export type PayoutMaterialFile = z.infer<typeof PayoutMaterialFile>

export const PayoutMaterialSubmit = z.strictObject({
  text: z.string().trim().max(5000).nullable(),
  files: z.array(PayoutMaterialFile).max(20),
})
export type PayoutMaterialSubmit = z.infer<typeof PayoutMaterialSubmit>

export const PayoutApproval = z
  .strictObject({
    id: PositiveInt,
    /** What the operator saw: the server refuses the approval when its own sum differs. */
    expectedAmountCents: CountInt,
    /** One for every line of the payout. */
    decisions: z.array(z.strictObject({ lineId: PositiveInt, accepted: z.boolean() })),
    /** Below zero for what was paid elsewhere, above for what was missed. */
    adjustmentCents: z.number().int().min(-10_000_000).max(10_000_000).default(0),
    adjustmentNote: z.string().trim().max(200).optional(),
    note: z.string().trim().max(500).optional(),
  })
  .superRefine(
    joinedRules(({ adjustmentCents, adjustmentNote }, fail) => {
      if (adjustmentCents !== 0 && !adjustmentNote) fail('adjustmentNote', '调整金额要写明原因')
    }),
  )
export type PayoutApproval = z.infer<typeof PayoutApproval>

export const PayoutBatchApproval = z.strictObject({
  items: z.array(PayoutApproval).min(1).max(500),
})
export type PayoutBatchApproval = z.infer<typeof PayoutBatchApproval>

export const PayoutRejection = z.strictObject({
  note: z.string('请写明不合格原因').trim().min(1, '请写明不合格原因').max(500),
})
export type PayoutRejection = z.infer<typeof PayoutRejection>

export const PayoutMarkPaid = z.strictObject({
  ids: z.array(PositiveInt).min(1).max(500),
  /** Number of the transfer or batch. */
  paymentRef: z.string().trim().max(100).optional(),
})
export type PayoutMarkPaid = z.infer<typeof PayoutMarkPaid>

/** The paid partner itself or one of its sub-partners, checked on its own. */
export const PayoutLine = z.object({
  id: z.number().int(),
  unit: z.object({
    id: z.number().int(),
    name: z.string(),
    enabled: z.boolean(),
    /** False for a sub-partner. */
    isPayee: z.boolean(),
  }),
  registered: z.number().int(),
  uploadedResume: z.number().int(),
  applied: z.number().int(),
  /** Whether the figures met the targets when they were taken. */
  dataPassed: z.boolean(),
  materialText: z.string().nullable(),
  materialFiles: z.array(PayoutMaterialFile),
  materialAt: DateTime.nullable(),
  /** Null while undecided; false pays nothing and ends the partnership. */
  accepted: z.boolean().nullable(),
})
export type PayoutLine = z.infer<typeof PayoutLine>

export const Payout = z.object({
  id: z.number().int(),
  partnerId: z.number().int(),
  weekStart: DateText,
  status: PayoutStatus,
  unitPriceCents: z.number().int(),
  /** This week's share of the monthly bonus. */
  bonusCents: z.number().int(),
  adjustmentCents: z.number().int(),
  adjustmentNote: z.string().nullable(),
  /** An estimate while pending, final once approved. */
  amountCents: z.number().int(),
  statsAt: DateTime,
  reviewNote: z.string().nullable(),
  reviewedAt: DateTime.nullable(),
  reviewedByName: z.string().nullable(),
  paidAt: DateTime.nullable(),
  paidByName: z.string().nullable(),
  paymentRef: z.string().nullable(),
  lines: z.array(PayoutLine),
})
export type Payout = z.infer<typeof Payout>

export const PayoutPartnerSummary = z.object({
  id: z.number().int(),
  name: z.string(),
  contact: z.string().nullable(),
  loginPhone: z.string().nullable(),
  enabled: z.boolean(),
  canInvite: z.boolean(),
  unitPriceCents: z.number().int(),
  /** Sub-partners. */
  memberCount: z.number().int(),
  paidTotalCents: z.number().int(),
})
export type PayoutPartnerSummary = z.infer<typeof PayoutPartnerSummary>

export const SettlementWeek = z.object({
  weekStart: DateText,
  lastDay: DateText,
  settleDate: DateText,
  /** Only then can payouts be made for it. */
  ended: z.boolean(),
})
export type SettlementWeek = z.infer<typeof SettlementWeek>

export const SettlementWeekOverview = z.object({
  week: SettlementWeek,
  totals: z.object({ paidCents: z.number().int(), paidAllTimeCents: z.number().int() }),
  rows: z.array(z.object({ partner: PayoutPartnerSummary, payout: Payout.nullable() })),
})
export type SettlementWeekOverview = z.infer<typeof SettlementWeekOverview>

export const PartnerPayoutHistory = z.object({
  partner: PayoutPartnerSummary,
  payouts: z.array(Payout),
})
export type PartnerPayoutHistory = z.infer<typeof PartnerPayoutHistory>

export const PayoutCount = z.object({ count: z.number().int() })
export type PayoutCount = z.infer<typeof PayoutCount>
