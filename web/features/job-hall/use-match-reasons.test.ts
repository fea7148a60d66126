import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { answered, fakeNetwork } from '@/web/core/api/fake-network'
import type { JobFitRequest } from '@/web/model/jobs/job-fit'
import { hallJob } from './testing'
import { useMatchReasons } from './use-match-reasons'

const listed = Array.from({ length: 20 }, (_, n) =>
  hallJob({ id: n + 1, match: { score: 80, reason: '', gap: '' } }),
)
const asked: number[][] = []

beforeEach(() => {
  vi.useFakeTimers()
  setActivePinia(createPinia())
  asked.length = 0
  const seen = new Set<number>()
  // A job is explained when it is asked for a second time; the first ten at once.
  fakeNetwork(({ body }) => {
    const { jobIds } = body as JobFitRequest
    asked.push(jobIds)
    const ready = jobIds.filter((id) => id <= 10 || seen.has(id))
    const pending = jobIds.filter((id) => !ready.includes(id))
    jobIds.forEach((id) => seen.add(id))
    return answered({ items: ready.map((id) => ({ id, reason: `因为 ${id}`, gap: '' })), pending })
  })
})
afterEach(() => vi.useRealTimers())

it('asks for ten jobs at a time, and again for those that were not ready', async () => {
  const { explain, explained } = useMatchReasons()
  const known = hallJob({ id: 30, match: { score: 80, reason: '已知', gap: '' } })
  void explain([...listed, known, hallJob({ id: 31 })], 7, new AbortController().signal)
  await vi.advanceTimersByTimeAsync(0)
  expect(explained(listed[0]!).match).toEqual({ score: 80, reason: '因为 1', gap: '' })
  expect(explained(listed[19]!)).toBe(listed[19])
  await vi.advanceTimersByTimeAsync(2_000)
  expect(explained(listed[19]!).match?.reason).toBe('因为 20')
  expect(asked.map((ids) => [ids[0], ids.length])).toEqual([
    [1, 10],
    [11, 10],
    [11, 10],
  ])
})

it('ends with its list', async () => {
  const list = new AbortController()
  void useMatchReasons().explain(listed, 7, list.signal)
  await vi.advanceTimersByTimeAsync(0)
  list.abort()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(asked).toHaveLength(2)
})
