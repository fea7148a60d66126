import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope, ref } from 'vue'
import { useCountdown } from './use-countdown'
import { usePoller } from './use-poller'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

it('polls until done, one look at a time, and ends with its owner', async () => {
  const scope = effectScope()
  const look = vi
    .fn<() => Promise<boolean>>()
    .mockImplementationOnce(() => new Promise((done) => setTimeout(() => done(false), 500)))
    .mockRejectedValueOnce(new Error('offline'))
    .mockResolvedValueOnce(true)
    .mockResolvedValue(false)
  const poller = scope.run(() => usePoller(look, { every: 100, immediate: true }))!

  poller.start()
  await vi.advanceTimersByTimeAsync(499)
  expect(look).toHaveBeenCalledTimes(1)
  await vi.advanceTimersByTimeAsync(1_000)
  expect(look).toHaveBeenCalledTimes(3)
  expect(poller.active.value).toBe(false)

  poller.start()
  scope.stop()
  await vi.advanceTimersByTimeAsync(1_000)
  expect(look).toHaveBeenCalledTimes(4)
})

it('counts whole seconds down to 0 and follows a new deadline', () => {
  const deadline = ref<number | null>(null)
  const scope = effectScope()
  const left = scope.run(() => useCountdown(deadline))!
  expect(left.value).toBe(0)

  deadline.value = Date.now() + 2_500
  expect(left.value).toBe(3)
  vi.advanceTimersByTime(500)
  expect(left.value).toBe(2)
  vi.advanceTimersByTime(5_000)
  expect(left.value).toBe(0)
  expect(vi.getTimerCount()).toBe(0)

  deadline.value = Date.now() + 60_000
  expect(left.value).toBe(60)
  scope.stop()
  expect(vi.getTimerCount()).toBe(0)
})
