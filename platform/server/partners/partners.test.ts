import { beforeEach, expect, test } from 'vitest'
import { testServer } from '@/platform/server/test-client'
import { partnerCalls } from '@/web/model/calls/partner'

const PHONE = '13800138000'
const november = { startDate: '2026-11-01', endDate: '2026-11-12' }
let server: ReturnType<typeof testServer>
let link: string
beforeEach(() => {
  server = testServer()
  link = server.partnerAddress()!
})

const keyOf = (address: string) => new URL(address).hash.slice(1)
async function enter(statsLink: string, phone = PHONE) {
  const visitor = server.apiOf(partnerCalls, keyOf(statsLink))
  await visitor.sendCode({ body: { phone } })
  const { token } = await visitor.login({ body: { phone, code: server.latestCode() } })
  return server.apiOf(partnerCalls, token)
}

async function register(phone: string, channel?: string) {
  await server.call('POST', '/auth/sendCode', { sub: phone, subType: 'phone' })
  const code = server.latestCode()
  await server.call('POST', '/auth/session', { sub: phone, subType: 'phone', code, channel })
}

test('counts devices and new accounts that a link has brought, those of the team included', async () => {
  const partner = await enter(link)
  const before = await partner.stats({ query: november })
  const channel = new URL(before.partner.link).searchParams.get('channel')!
  const member = before.team!.members[0]!
  const visit = { deviceId: 'phone-1', eventType: 'page_view' }
  for (const each of [channel, channel, new URL(member.link).searchParams.get('channel')]) {
    await server.call('POST', '/tracking', { ...visit, channel: each })
  }
  await register('13612345678', channel)
  await register('13612345678', channel)
  await register('13612345679', new URL(member.link).searchParams.get('channel')!)
  await register('13612345670')

  const { stats, team, daily } = await partner.stats({ query: november })
  expect(stats.visitors).toBe(before.stats.visitors + 1)
  expect(stats.registered).toBe(before.stats.registered + 2)
  expect(stats.payableCents).toBe(before.stats.payableCents! + 2 * 1000)
  expect(team!.self.registered).toBe(before.team!.self.registered + 1)
  expect(team!.members[0]!.registered).toBe(member.registered + 1)
  expect(daily).toHaveLength(12)
  expect(daily[0]).toEqual({ date: '2026-11-12', registered: before.daily[0]!.registered + 2 })
})

test('a link opens with the phone that is bound to it, for its partner alone', async () => {
  const stranger = server.apiOf(partnerCalls, keyOf(link))
  await expect(stranger.sendCode({ body: { phone: '13912345678' } })).rejects.toThrow('不一致')
  await expect(stranger.stats()).rejects.toThrow('登录已过期')
  await expect(
    server.apiOf(partnerCalls, 'f'.repeat(64)).sendCode({ body: { phone: PHONE } }),
  ).rejects.toThrow('链接无效')
  const [member] = (await (await enter(link)).stats()).team!.members
  const own = await (await enter(member!.statsLink, '13900139000')).stats()
  expect(own).toMatchObject({
    partner: { name: member!.name, role: 'member', unitPriceCents: null },
    stats: { registered: member!.registered, payableCents: null },
    team: null,
  })
})

test('a member is added once and loses their page, not their link, when stopped', async () => {
  const partner = await enter(link)
  const body = { name: '林一舟', loginPhone: '13612345678' }
  const { id, statsLink } = await partner.createMember({ body })
  expect((await partner.createMember({ body })).id).toBe(id)
  const view = await enter(statsLink, body.loginPhone)
  await expect(view.createMember({ body })).rejects.toThrow('不能添加')

  expect(await partner.updateMember({ id, body: { enabled: false } })).toMatchObject({
    enabled: false,
  })
  await expect(view.stats()).rejects.toThrow('登录已过期')
  await expect(enter(statsLink, body.loginPhone)).rejects.toThrow('停用')
  const other = (await partner.stats()).team!.members[0]!
  await expect(view.updateMember({ id: other.id, body: { enabled: false } })).rejects.toThrow()
})
