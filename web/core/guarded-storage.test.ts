import { beforeEach, expect, it } from 'vitest'
import { z } from 'zod'
import { guardedStorage } from './guarded-storage'

const HOUR = 3_600_000
let now = 0
const targets = guardedStorage('target', z.object({ path: z.string() }), { now: () => now })

beforeEach(() => {
  sessionStorage.clear()
  now = 1_000 * HOUR
})

it('gives a record to its owner only, for 24 hours', () => {
  targets.write({ path: '/a' }, 7)
  expect(targets.read(7)).toEqual({ path: '/a' })
  expect(targets.read(8)).toBeNull()
  expect(targets.read(null)).toBeNull()

  now += 24 * HOUR - 1
  expect(targets.read(7)).toEqual({ path: '/a' })
  now += 1
  expect(targets.read(7)).toBeNull()
  expect(sessionStorage.getItem('target')).toBeNull()

  targets.write({ path: '/a' }, 7)
  now -= 1
  expect(targets.read(7)).toBeNull()
})

it('hands a guest’s record to the user who logs in, and drops another user’s', () => {
  targets.write({ path: '/a' }, null)
  targets.claim(7)
  expect(targets.read(7)).toEqual({ path: '/a' })
  targets.claim(8)
  expect(sessionStorage.getItem('target')).toBeNull()
})

it('reads blocked or garbled storage as empty', () => {
  sessionStorage.setItem('target', '{"path":')
  expect(targets.read(null)).toBeNull()
  sessionStorage.setItem('target', JSON.stringify({ path: 5, at: now }))
  expect(targets.read(null)).toBeNull()

  const blocked = guardedStorage('target', z.object({}), {
    area: () => {
      throw new DOMException('denied', 'SecurityError')
    },
  })
  expect(blocked.write({}, null)).toBe(false)
  expect(blocked.read(null)).toBeNull()
  blocked.clear()
})
