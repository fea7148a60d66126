import ICAL from 'ical.js'
import { expect, it } from 'vitest'
import { buildAgendaEntries } from './agenda'
import { exportCalendarIcs } from './calendar-file'
import { positionEvent, savedPosition } from './testing'

const now = new Date('2026-10-01T02:00:00Z').getTime()
const at = (later: number) => new Date(now + later)

it('writes what lies ahead for any calendar program', () => {
  const companyName = `青禾\\科技, 杭州; ${'很长的公司名称'.repeat(6)}🚀`
  const position = savedPosition({ uid: 7, companyName })
  const wanted = savedPosition({ id: 2, status: 'SCREENED', deadlineAt: at(86_400_000) })
  const closed = savedPosition({ id: 3, status: 'CLOSED' })
  const events = [
    positionEvent({
      startsAt: at(0),
      note: '带简历\r\n带作品',
      meetingUrl: 'https://meet.example/1',
    }),
    positionEvent({ id: 2, startsAt: at(-1000) }),
    positionEvent({ id: 3, startsAt: at(0), completedAt: at(0) }),
    positionEvent({ id: 4, startsAt: at(0), positionId: 3 }),
  ]
  const text = exportCalendarIcs(buildAgendaEntries([position, wanted, closed], events), now)

  expect(text.replaceAll('\r\n', '')).not.toMatch(/[\r\n]/)
  expect(text.endsWith('END:VCALENDAR\r\n')).toBe(true)
  const octets = text.split('\r\n').map((line) => new TextEncoder().encode(line).length)
  expect(Math.max(...octets)).toBeLessThanOrEqual(75)

  const calendar = new ICAL.Component(ICAL.parse(text) as unknown[])
  const [interview, deadline, ...others] = calendar
    .getAllSubcomponents('vevent')
    .map((component) => new ICAL.Event(component))
  expect(others).toEqual([])
  expect(interview).toMatchObject({
    uid: '7-event-1@vandu',
    summary: `${companyName} · 一面`,
    description: '前端开发\n带简历\n带作品\nhttps://meet.example/1',
  })
  expect(interview!.startDate.toJSDate()).toEqual(at(0))
  expect(interview!.endDate.toJSDate()).toEqual(at(3_600_000))
  const alarm = interview!.component.getFirstSubcomponent('valarm')
  expect(String(alarm?.getFirstPropertyValue('trigger'))).toBe('-PT30M')
  expect(deadline).toMatchObject({ uid: 'me-deadline-2@vandu', location: '' })
  expect(deadline!.duration.toSeconds()).toBe(60)
})
