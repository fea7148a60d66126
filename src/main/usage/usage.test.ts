import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import type { TrackingEvent } from '@/web/model/usage/tracking-event'
import { errorClass } from './error-class'
import { createSendUsage } from './send-usage'
import { createNativeTracker, type UsageIdentity } from './usage-tracker'

beforeEach(() => void vi.useFakeTimers({ now: Date.parse('2027-01-01T00:00:00Z') }))
afterEach(() => void vi.useRealTimers())

const signedIn: UsageIdentity = { deviceId: 'device', token: 'login', uid: 7 }

/** A client of this user, whose server answers as told, one answer for each request. */
function trackerOf(identity: UsageIdentity | null, answers: (() => Response)[] = []) {
  const asked: { event: TrackingEvent; headers: Headers }[] = []
  const send = createSendUsage({
    base: 'https://api.example',
    version: '1.2.3',
    userAgent: () => 'Page',
    fetch: async (url, { body, headers } = {}) => {
      expect(url).toBe('https://api.example/tracking')
      asked.push({ event: JSON.parse(body as string), headers: new Headers(headers) })
      return (answers.shift() ?? taken)()
    },
  })
  const parts = { send, version: '1.2.3', platform: 'linux' }
  return { asked, track: createNativeTracker({ ...parts, identity: async () => identity }) }
}
const taken = () => Response.json({ code: 0, result: { id: 9 } })
const down = () => new Response(null, { status: 502 })

test('an event names the client and, unless it is anonymous, who uses it', async () => {
  const { track, asked } = trackerOf(signedIn)
  expect(await track('desktop_app_started', { client: 'x', section: 'jobs' }, {})).toBe(true)
  expect(await track('desktop_app_started', {}, { eventId: 'one', anonymous: true })).toBe(true)
  const [own, anonymous] = asked
  expect(own?.event).toEqual({
    eventId: expect.stringMatching(/^[0-9a-f-]{36}$/),
    deviceId: 'device',
    uid: 7,
    eventType: 'desktop_app_started',
    eventName: 'desktop_app_started',
    eventPath: 'desktop:desktop_app_started',
    metadata: {
      section: 'jobs',
      trackingVersion: 'journey-20261030-v1',
      client: 'desktop',
      clientVersion: '1.2.3',
      platform: 'linux',
      timestamp: '2027-01-01T00:00:00.000Z',
    },
  })
  expect(Object.fromEntries(own!.headers)).toMatchObject({
    authorization: 'Bearer login',
    'user-agent': 'Page',
    'x-vandu-desktop-version': '1.2.3',
  })
  expect([anonymous?.event.eventId, anonymous?.event.uid]).toEqual(['one', undefined])
  expect(anonymous?.headers.has('authorization')).toBe(false)
})

test.each([
  ['a failure is tried again after a second, as the same event', [down], 1000, [true, 2]],
  ['after three failures it is given up', [down, down, down], 3000, [false, 3]],
  ['a refusal is final', [() => Response.json({ code: 0, result: {} })], 0, [false, 1]],
])('%s', async (_name, answers, ms, outcome) => {
  const { track, asked } = trackerOf(signedIn, answers)
  const answer = track('desktop_app_started', {}, {})
  await vi.advanceTimersByTimeAsync(ms)
  expect([await answer, asked.length]).toEqual(outcome)
  expect(new Set(asked.map(({ event }) => event.eventId)).size).toBe(1)
})

test('without a workbench page nothing is sent', async () => {
  const { track, asked } = trackerOf(null)
  expect([await track('desktop_app_started', {}, {}), asked]).toEqual([false, []])
})

describe('what is told of an error', () => {
  test.each([
    [{ code: 'ENOSPC' }, { errorCode: 'ENOSPC' }],
    [{ code: 'enospc', message: 'net::ERR_TIMED_OUT at /home/li' }, { errorCode: 'ERR_TIMED_OUT' }],
    [new Error('Internet::ERR_X1'), { errorCode: 'UNKNOWN' }],
    [{ statusCode: 426 }, { errorCode: 'UNKNOWN', httpStatus: 426 }],
    [{ statusCode: 42 }, { errorCode: 'UNKNOWN' }],
    [null, { errorCode: 'UNKNOWN' }],
  ])('%o', (error, told) => expect(errorClass(error)).toEqual(told))
})
