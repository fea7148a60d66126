import { expect, it, test } from 'vitest'
import { buildAgendaEntries, findEventConflicts, isStalePosition, nextMilestone } from './agenda'
import { monthGridDays, readLocalDay } from './progress-dates'
import { positionEvent, savedPosition } from './testing'

const at = (time: string) => new Date(`2026-10-${time}`)
const now = at('01T12:00').getTime()
const saved = savedPosition({ status: 'SCREENED', subStatus: 'SAVED' })

it('lists deadlines of what is still to be applied to, before events of the same time', () => {
  const time = at('05T10:00')
  const positions = [{ ...saved, deadlineAt: time }, savedPosition({ id: 2, deadlineAt: time })]
  const events = [positionEvent({ id: 7, startsAt: time }), positionEvent({ id: 8, positionId: 3 })]
  const keys = buildAgendaEntries(positions, events).map(({ key }) => key)
  expect(keys).toEqual(['deadline-1', 'event-7'])
})

test.each([
  ['11:00', {}, false],
  ['10:30', {}, true],
  ['10:30', { kind: 'FOLLOW_UP' as const }, false],
  ['10:30', { completedAt: new Date() }, false],
  ['10:30', { positionId: 2 }, false],
])('an event at %s with %j takes time from 10:00–11:00: %s', (time, fields, clashes) => {
  const positions = [savedPosition(), savedPosition({ id: 2, status: 'CLOSED' })]
  const other = positionEvent({ id: 2, startsAt: at(`01T${time}`), ...fields })
  const conflicts = findEventConflicts(buildAgendaEntries(positions, [positionEvent(), other]))
  expect(conflicts.get('event-1')?.map(({ key }) => key)).toEqual(clashes ? ['event-2'] : undefined)
  expect(conflicts.size).toBe(clashes ? 2 : 0)
})

test.each([
  ['01T23:59', '今天截止', 'urgent'],
  ['02T23:59', '明天截止', 'urgent'],
  ['09T23:59', '10/9 周五 截止 · 还剩 8 天', 'normal'],
  ['01T11:59', '网申已截止', 'past'],
])('a deadline at %s reads %s', (time, label, tone) => {
  expect(nextMilestone({ ...saved, deadlineAt: at(time) }, now)).toMatchObject({ label, tone })
})

test.each([
  ['01T11:30', '一面 · 今天 11:30', 'urgent'],
  ['02T09:05', '一面 · 明天 09:05', 'urgent'],
  ['03T09:05', '一面 · 10/3 周六 09:05', 'soon'],
  ['01T10:00', '一面 · 已过，记得更新进展', 'past'],
])('an hour from %s reads %s', (time, label, tone) => {
  const event = positionEvent({ startsAt: at(time) })
  expect(nextMilestone(savedPosition(), now, [event])).toMatchObject({ label, tone })
})

test.each([
  ['APPLIED', { updatedAt: at('01T12:00') }, true],
  ['APPLIED', { updatedAt: at('01T12:01') }, false],
  ['APPLIED', {}, false],
  ['OFFER', { updatedAt: at('01T12:00') }, false],
] as const)('%s with %j is silent for a week: %s', (status, times, stale) => {
  expect(isStalePosition(savedPosition({ status, ...times }), at('08T12:00').getTime())).toBe(stale)
})

it('draws six weeks from Monday on, and knows the days there are', () => {
  const june = monthGridDays(new Date('2026-06-15').getTime())
  expect([june.length, new Date(june[0]!).getDate()]).toEqual([42, 1])
  expect(readLocalDay('2026-02-28')).toBe(new Date('2026-02-28T00:00').getTime())
  expect([readLocalDay('2026-02-30'), readLocalDay('2026-2-1'), readLocalDay(null)]).toEqual([
    null,
    null,
    null,
  ])
})
