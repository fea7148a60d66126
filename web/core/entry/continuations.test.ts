import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import {
  bindHallLoginActionOwner,
  createHallLoginActionUrl,
  readHallLoginAction,
} from './hall-login-action'
import {
  assignSeoApplyOrderVariant,
  readSeoProductContinuation,
  saveSeoProductContinuation,
} from './seo-product-continuation'

const DAY = 86_400_000

beforeEach(() => {
  vi.useFakeTimers()
  sessionStorage.clear()
})
afterEach(() => void vi.useRealTimers())

it('resumes a guest’s hall action once, for the user who logged in with its ticket', () => {
  const url = new URL(createHallLoginActionUrl('/dashboard/jobs?tab=all', 'track', 12), 'http://x')
  const query = Object.fromEntries(url.searchParams)
  expect(url.pathname).toBe('/dashboard/jobs')
  expect(query).toMatchObject({ tab: 'all', hallAction: 'track', seoEntry: '1', hallJob: '12' })

  bindHallLoginActionOwner(7)
  expect(readHallLoginAction(query, 8)).toBeNull()
  expect(readHallLoginAction({ ...query, hallJob: '13' }, 7)).toBeNull()
  expect(readHallLoginAction({ ...query, hallTicket: 'other' }, 7)).toBeNull()
  expect(readHallLoginAction(query, 7)).toEqual({ action: 'track', jobId: 12 })
  expect(readHallLoginAction(query, 7)).toBeNull()
})

const continuation = {
  ownerUid: 7,
  jobId: 5,
  redirect: '/dashboard/apply-job/5?from=seo',
  profileId: 3,
  materialId: null,
  quick: false,
  experiment: null,
}

it('keeps a public application for its owner for a day', () => {
  saveSeoProductContinuation(continuation)
  expect(readSeoProductContinuation(null)).toBeNull()
  expect(readSeoProductContinuation(7)).toEqual(continuation)
  expect(readSeoProductContinuation(8)).toBeNull()
  expect(readSeoProductContinuation(7)).toBeNull()

  saveSeoProductContinuation(continuation)
  vi.advanceTimersByTime(DAY)
  expect(readSeoProductContinuation(7)).toBeNull()
})

it.each([
  { jobId: 6 },
  { redirect: '/dashboard/apply-job/5' },
  { redirect: 'https://evil.example/dashboard/apply-job/5?from=seo' },
  { profileId: null, materialId: 4 },
  { ownerUid: 0 },
])('refuses a public application that does not add up: %j', (fault) => {
  expect(() => saveSeoProductContinuation({ ...continuation, ...fault })).toThrow(
    '投递目标无效，请重新选择岗位',
  )
})

it('splits the application order about evenly, the same for one device', () => {
  const devices = Array.from({ length: 1_000 }, (_, i) => `device-${i}`)
  const authFirst = devices.filter((id) => assignSeoApplyOrderVariant(id) === 'auth_first').length
  expect(authFirst).toBeGreaterThan(430)
  expect(authFirst).toBeLessThan(570)
})
