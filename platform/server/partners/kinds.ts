import { z } from 'zod'
import type { Kept } from '@/platform/server/store'
import { kind } from '@/platform/server/store/records'

const StoredPartner = z.object({
  id: z.number(),
  /** Stands in the promotion link. */
  code: z.string(),
  name: z.string(),
  loginPhone: z.string(),
  /** What the partner's own viewing link opens with: sealed to show it again, hashed to find it. */
  sealedKey: z.string(),
  keyHash: z.string(),
  enabled: z.boolean().default(true),
  canInvite: z.boolean().default(false),
  /** Whom the registrations are settled with; null for partners who are paid themselves. */
  parentId: z.number().nullable().default(null),
  unitPriceCents: z.number().default(0),
  monthlyBonusCents: z.number().default(0),
})

/** A device that came by a partner's link, once for each day. */
const PartnerVisit = z.object({
  id: z.string(),
  partnerId: z.number(),
  day: z.string(),
  deviceId: z.string(),
})

/** Names nobody, so that it stays when the account is deleted. */
const PartnerRegistration = z.object({ id: z.number(), partnerId: z.number(), day: z.string() })

const PartnerSession = z.object({
  /** Made from the token, which is not stored. */
  id: z.string(),
  partnerId: z.number(),
  expiresAt: z.number(),
})

export const partnerKinds = {
  partners: kind(StoredPartner, '下级不存在'),
  partnerVisits: kind(PartnerVisit, '没有这次访问', 'partnerId'),
  partnerRegistrations: kind(PartnerRegistration, '没有这次注册', 'partnerId'),
  partnerSessions: kind(PartnerSession, '登录已过期，请重新登录', 'partnerId'),
}

export type Partner = Kept<typeof StoredPartner>
