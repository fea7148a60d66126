import { expect, test } from 'vitest'
import { PreparationPack } from '@/web/model/interviews/interview-preparation'
import { CalendarEventCreate, CalendarEventUpdate, CalendarQuery } from './calendar'

test.each([
  ['2026-12-31T08:00:00', false],
  ['2026-12-31T08:00:00Z', true],
  ['2026-12-31T08:00:00+08:00', true],
])('the calendar from %s: %s', (from, passes) => {
  expect(CalendarQuery.safeParse({ from }).success).toBe(passes)
})

test('a new event has defaults, a change of one has none', () => {
  const event = { kind: 'TEST', title: '笔试', startsAt: '2026-12-31T08:00:00+08:00' }
  expect(CalendarEventCreate.parse({ ...event, positionId: 7 })).toEqual({
    ...event,
    positionId: 7,
    durationMinutes: 60,
    location: null,
    meetingUrl: null,
    note: null,
  })
  expect(CalendarEventUpdate.parse({ eventId: 3, title: '面试' })).toEqual({
    eventId: 3,
    title: '面试',
  })
  expect(CalendarEventUpdate.safeParse({ title: '面试' }).success).toBe(false)
})

const pack = {
  companyNotes: '',
  roleNotes: '',
  profileId: null,
  reportIds: [],
  checklist: [{ id: 'a', text: '带简历', done: false }],
  questions: [],
  links: [{ title: '官网', url: 'HTTPS://lanzhou.example' }],
}
const question = { id: 'a', question: '为什么选我们？', answer: '', practiced: false }

test.each([
  [{}, undefined],
  [{ questions: [question, question] }, ['questions', '条目 ID 不能重复']],
  [{ links: [{ title: '网盘', url: 'ftp://x.example' }] }, ['links.0.url', '仅支持 http(s) 链接']],
  [
    { links: [{ title: '脚本', url: 'javascript:alert(1)' }] },
    ['links.0.url', '仅支持 http(s) 链接'],
  ],
])('a preparation with %j fails at %j', (change, failure) => {
  const issue = PreparationPack.safeParse({ ...pack, ...change }).error?.issues[0]
  expect(issue && [issue.path.join('.'), issue.message]).toEqual(failure)
})
