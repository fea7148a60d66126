import { expect, test } from 'vitest'
import { TrackingEvent, ViewSession } from './tracking-event'
import { TrackingEventType, usageEventNames } from './usage-event-names'

const event = { deviceId: 'device-1', eventType: 'page_view' }

test.each([
  [event, true],
  [{ ...event, eventType: 'not_in_the_catalogue' }, true],
  [{ ...event, eventId: 'x'.repeat(180) }, true],
  [{ ...event, eventId: 'x'.repeat(181) }, false],
  [{ ...event, eventId: '' }, false],
  [{ eventType: 'page_view' }, false],
  [{ deviceId: 'device-1' }, false],
])('usage event %#', (value, accepted) => {
  expect(TrackingEvent.safeParse(value).success).toBe(accepted)
})

test('a view session refuses impossible measures', () => {
  const scroll = { maxProgress: 1, maxScrollY: 0, pageHeight: 0, viewportHeight: 0 }
  const session = (change: object) => ({
    startTime: '2026-11-10T00:00:00Z',
    duration: 5,
    scroll: { ...scroll, reachedBottom: true, ...change },
  })
  expect(ViewSession.safeParse(session({})).success).toBe(true)
  expect(ViewSession.safeParse(session({ maxProgress: 1.2 })).success).toBe(false)
  expect(ViewSession.safeParse(session({ pageHeight: -1 })).success).toBe(false)
})

test('each name stands once, under its upper-case constant', () => {
  expect(new Set(usageEventNames).size).toBe(usageEventNames.length)
  expect(TrackingEventType.APPLICATION_BROWSER_FIRST_READY).toBe('application_browser_first_ready')
})
