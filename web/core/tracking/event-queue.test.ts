import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { TrackingEvent } from '@/web/model/usage/tracking-event'
import { type HeldLogin, createJourneyOutbox } from './journey-outbox'

const requests: { event: TrackingEvent; login: string | null }[] = []
let status = 200
let login: HeldLogin

const signIn = (uid: number | undefined) => {
  login = { uid, token: uid === undefined ? null : `token-${uid}` }
  if (login.token) localStorage.setItem('token', login.token)
  else localStorage.removeItem('token')
}
const waiting = () =>
  Object.keys(localStorage).filter((key) => key.startsWith('vandu_journey_event:'))
const event = (more: Partial<TrackingEvent> = {}): TrackingEvent => ({
  deviceId: 'device',
  eventType: 'create_application',
  ...more,
  metadata: { timestamp: new Date().toISOString(), jobId: 7, ...more.metadata },
})
/** A new page has a new outbox over the same storage. */
const openPage = () => createJourneyOutbox(() => login)

beforeEach(() => {
  vi.useFakeTimers()
  localStorage.clear()
  requests.length = 0
  status = 200
  signIn(42)
  vi.stubGlobal('fetch', async (_url: string, init: { body: string; headers: HeadersInit }) => {
    if (status === 0) throw new TypeError('Failed to fetch')
    const authorization = new Headers(init.headers).get('Authorization')
    requests.push({ event: JSON.parse(init.body) as TrackingEvent, login: authorization })
    return Response.json({ result: { id: 'server-id' } }, { status })
  })
})
afterEach(() => {
  vi.clearAllTimers()
  vi.useRealTimers()
})

test('an event of one account is never sent under another, and survives reloads', async () => {
  status = 0
  await openPage().deliver(event({ uid: 42 }))
  expect(waiting()).toHaveLength(1)

  status = 200
  signIn(43)
  openPage()
  await vi.advanceTimersByTimeAsync(60_000)
  // Another tab has signed in as somebody else: the page's own login is no longer the stored one.
  signIn(42)
  localStorage.setItem('token', 'token-43')
  await vi.advanceTimersByTimeAsync(60_000)
  expect(requests).toHaveLength(0)

  signIn(42)
  openPage()
  await vi.advanceTimersByTimeAsync(0)
  expect(requests.map((request) => request.login)).toEqual(['Bearer token-42'])
  expect(waiting()).toHaveLength(0)
})

test('an anonymous event goes without the login', async () => {
  await openPage().deliver(event())
  expect(requests[0]?.login).toBeNull()
})

test.each([
  [400, 0, 1],
  [429, 1, 2],
  [503, 1, 2],
])('after a refusal with %i, %i events wait', async (refusal, kept, sentInAll) => {
  status = refusal
  await openPage().deliver(event())
  expect(waiting()).toHaveLength(kept)
  status = 200
  await vi.advanceTimersByTimeAsync(30_000)
  expect(requests).toHaveLength(sentInAll)
  expect(new Set(requests.map((request) => request.event.eventId)).size).toBe(1)
  expect(waiting()).toHaveLength(0)
})

test('only harmless metadata is stored; the first attempt carries everything', async () => {
  status = 503
  const metadata = {
    pageUrl: 'https://a.example/',
    source: 'user',
    destinationPath: '/dashboard/jobs',
    experiment: { id: 'x', variant: 'y', more: 1 },
    tracker: { utm: { source: 'wechat', secret: 's' }, baidu: { vid: '1' } },
  }
  await openPage().deliver(event({ metadata }))
  expect(requests[0]?.event.metadata).toMatchObject(metadata)
  const stored = JSON.parse(localStorage.getItem(waiting()[0]!)!) as TrackingEvent
  expect(stored.metadata).toEqual({
    timestamp: expect.any(String),
    jobId: 7,
    destinationPath: '/dashboard/jobs',
    experiment: { id: 'x', variant: 'y' },
    tracker: { utm: { source: 'wechat' } },
  })
})

test('records that are garbled, too old or from the future are removed unsent', async () => {
  const put = (id: string, timestamp: number, key = id) => {
    const metadata = { timestamp: new Date(timestamp).toISOString() }
    const text = JSON.stringify(event({ eventId: id, metadata }))
    localStorage.setItem(`vandu_journey_event:${key}`, text)
  }
  const now = Date.now()
  put('old', now - 7 * 24 * 3_600_000 - 1)
  put('future', now + 10 * 60_000)
  put('moved', now, 'elsewhere')
  put('good', now - 3_600_000)
  localStorage.setItem('vandu_journey_event:broken', '{')
  openPage()
  await vi.advanceTimersByTimeAsync(0)
  expect(requests.map((request) => request.event.eventId)).toEqual(['good'])
  expect(waiting()).toHaveLength(0)
})
