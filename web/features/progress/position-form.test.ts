import { expect, test } from 'vitest'
import { savedPosition } from '@/web/features/positions/testing'
import { fieldsOf, positionFault, positionRequest } from './position-form'

test.each([
  ['10:00 of the same day', '2026-10-01', new Date('2026-10-01T10:00')],
  ['the end of another day', '2026-10-02', new Date('2026-10-02T23:59:00')],
  ['none', '', null],
])('a deadline at 10:00 becomes %s', (_, deadline, deadlineAt) => {
  const position = savedPosition({ deadlineAt: new Date('2026-10-01T10:00') })
  const fields = { ...fieldsOf(position), note: ' 已内推 ', deadline }
  expect(positionRequest(fields, position)).toMatchObject({
    deadlineAt,
    note: '已内推',
    city: null,
    url: '',
  })
})

test.each([
  ['', undefined],
  [' HTTPS://jobs.example/1 ', undefined],
  ['jobs.example', '请填写以 https:// 或 http:// 开头的有效网申链接。'],
  ['ftp://jobs.example', '请填写以 https:// 或 http:// 开头的有效网申链接。'],
])('the link %j: %s', (url, text) => {
  expect(positionFault({ ...fieldsOf(savedPosition()), url })?.text).toBe(text)
})
