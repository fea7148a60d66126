import type { ServerParts } from '@/platform/server/parts'
import { beijingDay } from '@/web/model/beijing-day'
import type { Partner } from './kinds'

type Parts = Pick<ServerParts, 'store' | 'clock'>

/** What a partner's link says of whoever comes by it. */
export const channelOf = ({ code }: Pick<Partner, 'code'>) => `pt_${code}`

const findByChannel = ({ store }: Parts, channel: string | undefined) =>
  channel?.startsWith('pt_')
    ? store.partners.all().find((partner) => channelOf(partner) === channel)
    : undefined

export function noteVisit(parts: Parts, channel: string | undefined, deviceId: string): void {
  const partner = findByChannel(parts, channel)
  if (!partner) return
  const { partnerVisits } = parts.store
  const day = beijingDay(parts.clock.now())
  const id = `${partner.id} ${day} ${deviceId}`
  if (partnerVisits.find(id)) return
  partnerVisits.put({ id, uid: partner.uid, partnerId: partner.id, day, deviceId })
}

export function noteRegistration(parts: Parts, channel: string | undefined): void {
  const partner = findByChannel(parts, channel)
  if (!partner) return
  const day = beijingDay(parts.clock.now())
  parts.store.partnerRegistrations.put({ uid: partner.uid, partnerId: partner.id, day })
}
