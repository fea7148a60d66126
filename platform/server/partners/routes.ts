import { Refusal } from '@/platform/server/http/envelope'
import { bearerOf } from '@/platform/server/http/logins'
import { resource } from '@/platform/server/http/resource'
import { maskPhone } from '@/web/model/accounts/phone'
import { beijingDay } from '@/web/model/beijing-day'
import { partnerCalls } from '@/web/model/calls/partner'
import type { Partner } from './kinds'
import { dailyCounts, figuresOf, payableCents, periodOf } from './overview'

export const partnerRoutes = resource(partnerCalls, ({ store, clock, codes, partners }) => {
  const callerOf = (request: Request) => partners.bySession(bearerOf(request))
  const describe = (member: Partner) => ({
    id: member.id,
    name: member.name,
    phone: maskPhone(member.loginPhone),
    enabled: member.enabled,
    ...partners.linksOf(member),
  })

  return {
    sendCode({ request, body: { phone } }) {
      partners.byKey(bearerOf(request), phone)
      return { retryAfter: codes.send(phone, 'partner') }
    },
    login({ request, body: { phone, code } }) {
      const partner = partners.byKey(bearerOf(request), phone)
      codes.use(phone, 'partner', code)
      return partners.signIn(partner)
    },
    stats({ request, query: { startDate, endDate } }) {
      const partner = callerOf(request)
      const today = beijingDay(clock.now())
      const days = { start: startDate ?? `${today.slice(0, 7)}-01`, end: endDate ?? today }
      const members = partners.membersOf(partner)
      const all = [partner, ...members]
      const figures = figuresOf(store, all, days)
      // Who works for another partner is paid by them.
      const isPaid = partner.parentId === null
      const hasTeam = partner.canInvite || members.length > 0
      return {
        partner: {
          name: partner.name,
          link: partners.linksOf(partner).link,
          role: isPaid ? ('partner' as const) : ('member' as const),
          canInvite: partner.canInvite,
          unitPriceCents: isPaid ? partner.unitPriceCents : null,
          monthlyBonusCents: isPaid ? partner.monthlyBonusCents : null,
        },
        range: periodOf(days),
        stats: {
          ...figures,
          payableCents: isPaid ? payableCents(partner, days, figures.registered) : null,
        },
        daily: dailyCounts(store, all, days),
        team: hasTeam
          ? {
              self: figuresOf(store, [partner], days),
              members: members.map((member) => ({
                ...describe(member),
                ...figuresOf(store, [member], days),
              })),
            }
          : null,
      }
    },
    createMember({ request, body: { name, loginPhone } }) {
      const partner = callerOf(request)
      if (!partner.canInvite) throw new Refusal(403, '你的账号不能添加下级')
      const known = partners.membersOf(partner).find((member) => member.loginPhone === loginPhone)
      // Whose first answer was lost asks once more for the same one.
      if (known?.name === name) return describe(known)
      if (known) throw new Refusal(409, `这个手机号已经属于下级「${known.name}」`)
      return describe(partners.add({ name, loginPhone, parentId: partner.id }))
    },
    updateMember({ request, id, body: { enabled, ...changes } }) {
      const partner = callerOf(request)
      const member = partners.membersOf(partner).find((one) => String(one.id) === id)
      if (!member) throw new Refusal(404, '下级不存在')
      const changed = store.partners.change(member, changes)
      return describe(enabled === undefined ? changed : partners.setEnabled(changed, enabled))
    },
  }
})
