import { expect, it } from 'vitest'
import { MORNING, testServer } from '@/platform/server/test-client'
import { sessionCalls } from '@/web/model/calls/sessions'
import { taskShareCalls } from '@/web/model/calls/task-review'

const DAY = 86_400_000

it.each([
  ['a website that points its name here', 'http://evil.example/api/wechat/config', {}, 403],
  ['a page of another program', '/api/wechat/config', { Origin: 'http://localhost:3000' }, 403],
  ['a page without a name', '/api/wechat/config', { Origin: 'null' }, 403],
  [
    'a page of ours',
    'http://127.0.0.1:5180/api/wechat/config',
    { Origin: 'http://127.0.0.1:5180' },
    200,
  ],
  ['the desktop client', '/api/wechat/config', { Origin: 'vandu://workbench' }, 200],
  ['whoever has no key', '/__local/mails', {}, 403],
  ['whoever guesses one', '/__local/mails?key=0000000000000000', {}, 403],
])('answers %s as it should', async (_, address, headers, status) => {
  const { app } = testServer()
  expect((await app.request(address, { headers })).status).toBe(status)
})

it('ends a login where its user signs out, and only that one', async () => {
  const server = testServer()
  const [one, other] = [await server.accounts.signIn(60001), server.accounts.signIn(60001)]
  const stream = (token: string) => server.app.request(`/api/sse?token=${token}`)
  const { ticket } = await server.apiOf(sessionCalls, one).eventTicket()
  expect((await stream(ticket)).status).toBe(200)
  expect((await server.call('GET', '/user/info', undefined, ticket)).status).toBe(401)

  await server.apiOf(sessionCalls, one).end()
  const statusOf = async (token: string) =>
    (await server.call('GET', '/user/info', undefined, token)).status
  expect(await Promise.all([one, other].map(statusOf))).toEqual([401, 200])
  expect((await stream(ticket)).status).toBe(401)
  expect(server.events.listenerCount(60001)).toBe(0)
})

it('ends a login that nobody has used for thirty days', async () => {
  const { accounts, clock, call } = testServer()
  const [used, unused] = [accounts.signIn(60001), accounts.signIn(60001)]
  const statusOf = async (token: string) =>
    (await call('GET', '/user/info', undefined, token)).status
  clock.set(MORNING + 20 * DAY)
  expect(await statusOf(used)).toBe(200)
  clock.set(MORNING + 31 * DAY)
  expect([await statusOf(used), await statusOf(unused)]).toEqual([200, 401])
})

it('closes a shared page after five wrong passwords, for longer each time, and tells its owner', async () => {
  const { store, shareLinks, clock, apiOf } = testServer()
  const [task] = store.tasks.of(60001)
  const { url } = await shareLinks.create(task!, { password: 'open sesame', expiresInDays: 14 })
  const guest = apiOf(taskShareCalls)
  const token = url.split('/').at(-1)!
  const open = (password: string) =>
    guest.unlock({ token, body: { password } }).then(
      () => 200,
      ({ status }: { status: number }) => status,
    )
  const before = store.unreadNotices.of(60001).length
  const guesses = await Promise.all(Array.from({ length: 12 }, (_, at) => open(`guess ${at}`)))
  expect(guesses).toEqual([...Array(5).fill(403), ...Array(7).fill(429)])
  expect(store.unreadNotices.of(60001)).toHaveLength(before + 1)
  expect(await open('open sesame')).toBe(429)

  clock.advance(5 * 60_000)
  for (let at = 0; at < 5; at++) expect(await open('again')).toBe(403)
  clock.advance(5 * 60_000)
  expect(await open('open sesame')).toBe(429)
  clock.advance(5 * 60_000)
  expect(await open('open sesame')).toBe(200)

  for (let at = 0; at < 5; at++) expect(await open('again')).toBe(403)
  clock.set(clock.now() - DAY)
  expect(await open('open sesame')).toBe(200)
})

it('lets no page of another program show one of ours inside its own', async () => {
  const { app } = testServer()
  const pageAt = (path: string) => app.request(path, { headers: { Accept: 'text/html' } })
  for (const path of ['/jobs', '/jobs/none', '/__local/mails']) {
    const { headers } = await pageAt(path)
    expect(headers.get('Content-Security-Policy')).toContain("frame-ancestors 'self'")
  }
  expect((await pageAt('/jobs')).headers.get('Content-Security-Policy')).toContain('script-src')
})

it('refuses what is too large for a call before it is there', async () => {
  const { app } = testServer()
  const endless = new ReadableStream({
    pull: (stream) => stream.enqueue(new Uint8Array(1_000_000)),
  })
  const request = { method: 'POST', body: endless, duplex: 'half' } as const
  expect((await app.request('/api/auth/session', request)).status).toBe(413)
})

it('keeps no long reports of strangers, as many of them would fill the memory', async () => {
  const { call, state } = testServer()
  const report = (told: string) =>
    call('POST', '/tracking', { deviceId: 'a', eventType: 'visit', metadata: { told } })
  await report('short')
  expect((await report('long'.repeat(100_000))).status).toBe(200)
  expect(state.received.usageEvents.map(({ metadata }) => metadata)).toEqual([{ told: 'short' }])
})

it('goes on telling and counting when the computer’s clock is set back', async () => {
  const { clock, call } = testServer()
  const ask = async () =>
    (await call('POST', '/auth/sendCode', { sub: '13712345678', subType: 'phone' })).status
  expect(await ask()).toBe(200)
  clock.set(MORNING - DAY)
  expect(await ask()).toBe(429)
  clock.advance(61_000)
  expect(await ask()).toBe(200)
})
