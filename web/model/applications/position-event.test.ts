import { expect, test } from 'vitest'
import { PositionEventForm } from './position-event'

const form = {
  kind: 'INTERVIEW',
  title: '一面',
  startsAt: '2026-12-31T08:00:00Z',
  durationMinutes: 60,
  location: null,
  meetingUrl: null,
  note: null,
}

test.each([
  [{}, true],
  [{ meetingUrl: '' }, true],
  [{ meetingUrl: 'HTTPS://meet.example/1' }, true],
  [{ meetingUrl: 'ftp://meet.example/1' }, false],
  [{ meetingUrl: 'http://' }, false],
  [{ durationMinutes: 4 }, false],
  [{ durationMinutes: 1441 }, false],
  [{ startsAt: '' }, false],
  [{ startsAt: null }, false],
])('an event with %j passes: %s', (change, passes) => {
  expect(PositionEventForm.safeParse({ ...form, ...change }).success).toBe(passes)
})
