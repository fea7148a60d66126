import type { ServerParts } from '@/platform/server/parts'
import { beijingDay } from '@/web/model/beijing-day'
import type { Partner } from './kinds'

const DAY = 86_400_000
const DAYS = 20

/** An association that promotes the site with two of its members. */
export function addPartnerSamples({ partners, store, clock }: ServerParts) {
  const union = partners.add({
    name: '临海大学就业协会',
    loginPhone: '13800138000',
    canInvite: true,
    unitPriceCents: 1000,
    monthlyBonusCents: 20_000,
  })
  const [first, second] = [
    { name: '周岚', loginPhone: '13900139000' },
    { name: '陈亦舟', loginPhone: '13700137000' },
  ].map((member) => partners.add({ ...member, parentId: union.id }))

  /** Some days bring more than others; each fourth visitor registers. */
  function promote({ id: partnerId, uid }: Partner, most: number) {
    for (let ago = DAYS; ago >= 0; ago--) {
      const day = beijingDay(clock.now() - ago * DAY)
      const visitors = (ago * 7 + most) % (most + 1)
      for (let at = 0; at < visitors; at++) {
        const deviceId = `sample-${partnerId}-${ago}-${at}`
        store.partnerVisits.put({ id: deviceId, uid, partnerId, day, deviceId })
        if (at % 4 === 0) store.partnerRegistrations.put({ uid, partnerId, day })
      }
    }
  }
  promote(union, 5)
  promote(first!, 3)
  promote(second!, 2)
}
