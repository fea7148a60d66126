import { expect, test } from 'vitest'
import { z } from 'zod'
import { UserInfo } from './accounts/user'
import { ApplicationTask } from './applications/task'
import { DateTime, JsonObject, OffsetDateTime, QueryNumber } from './field-types'
import { applicationTask } from './testing'

const Row = z.object({
  at: DateTime,
  seen: DateTime.nullable().default(null),
  end: DateTime.optional(),
})

test('a time reads from ISO text and epoch milliseconds', () => {
  const at = new Date('2026-12-31T08:00:00Z')
  expect(Row.parse({ at: at.toISOString() })).toEqual({ at, seen: null })
  expect(Row.parse({ at: at.getTime(), end: at.toISOString() })).toEqual({
    at,
    seen: null,
    end: at,
  })
})

test.each([
  [{}],
  [{ at: null }],
  [{ at: 'gestern' }],
  [{ at: '尽快 5' }],
  [{ at: true }],
  [{ at: '2026-02-30' }],
])('%j has no time', (row) => {
  expect(Row.safeParse(row).success).toBe(false)
})

test.each([
  [{ a: [1, 'b', null, { c: true }] }, true],
  [{ a: undefined }, false],
  [{ a: new Date(0) }, false],
  [{ a: [Number.NaN] }, false],
  [[], false],
])('%j is a JSON object: %s', (value, expected) => {
  expect(JsonObject.safeParse(value).success).toBe(expected)
})

test.each([
  [OffsetDateTime, '2026-09-01T10:00+08:00', true],
  [OffsetDateTime, '2026-09-01T10:00', false],
  [QueryNumber, '12', true],
  [QueryNumber, ' ', false],
  [QueryNumber, null, false],
])('a time with its offset, a number as text: %#', (schema, value, expected) => {
  expect(schema.safeParse(value).success).toBe(expected)
})

test('what is only shown never makes a task or a user unreadable', () => {
  const task = { ...applicationTask(), closedReason: 'site_gone', browserProvider: 'new' }
  expect(ApplicationTask.parse(task)).toMatchObject({ closedReason: null, browserProvider: null })
  const user = { uid: 1, email: '', settings: { onboarding: { version: 2 } } }
  expect(UserInfo.parse(user)).toMatchObject({ uid: 1, email: null, settings: {} })
})
