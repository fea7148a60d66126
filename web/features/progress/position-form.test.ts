import { expect, test } from 'vitest'
import { savedPosition } from '@/web/features/positions/testing'
import { newEventFields } from './event-form'
import { fieldsOf, positionChanges, positionFault, positionRequest } from './position-form'

test.each([
  ['10:00 of the same day', '2026-10-01', new Date('2026-10-01T10:00')],
  ['the end of another day', '2026-10-02', new Date('2026-10-02T23:59:00')],
  ['none', '', null],
])('a deadline at 10:00 becomes %s', (_, deadline, deadlineAt) => {
  const position = savedPosition({ deadlineAt: new Date('2026-10-01T10:00') })
  const fields = { ...fieldsOf(position), note: ' 已内推 ', deadline }
  const isSame = deadlineAt?.getTime() === position.deadlineAt?.getTime()
  expect(positionChanges(fields, position)).toEqual({
    note: '已内推',
    ...(!isSame && { deadlineAt }),
  })
})

test('a new position is sent whole, without the fields that were left empty', () => {
  const fields = { ...fieldsOf(), companyName: '青禾', title: ' 前端 ' }
  expect(positionRequest(fields)).toMatchObject({ title: '前端', city: null, url: '' })
})

test.each([
  ['', undefined],
  [' HTTPS://jobs.example/1 ', undefined],
  ['jobs.example', '请填写以 https:// 或 http:// 开头的有效网申链接。'],
  ['ftp://jobs.example', '请填写以 https:// 或 http:// 开头的有效网申链接。'],
])('the link %j: %s', (url, text) => {
  expect(positionFault({ ...fieldsOf(savedPosition()), url })?.text).toBe(text)
})

test.each([
  ['before nine', '2026-10-01T08:10', undefined, '2026-10-01T09:00'],
  ['in the afternoon', '2026-10-01T14:20', undefined, '2026-10-01T15:00'],
  ['for another day', '2026-10-01T14:20', '2026-10-03', '2026-10-03T09:00'],
])('a new event begins in the future: asked for %s', (_, now, day, startsAt) => {
  expect(newEventFields(new Date(now).getTime(), day)).toMatchObject({ startsAt })
})
