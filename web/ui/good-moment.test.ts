import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope, nextTick, ref } from 'vue'
import { useGoodMoment } from './good-moment'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

it.each([
  ['pointermove', 3],
  ['wheel', 3],
  ['keydown', 5],
])('what comes up by itself waits until its user rests: %s', async (act, pause) => {
  const scope = effectScope()
  const isWanted = ref(false)
  const hasCome = scope.run(() => useGoodMoment(() => isWanted.value))!
  const move = () => document.body.dispatchEvent(new Event(act, { bubbles: true }))
  move()
  isWanted.value = true
  await nextTick()
  vi.advanceTimersByTime(1_000)
  move()
  vi.advanceTimersByTime(pause * 1_000 - 1)
  expect(hasCome.value).toBe(false)
  vi.advanceTimersByTime(1_001)
  expect(hasCome.value).toBe(true)
  await nextTick()
  // Who then reaches for it keeps it.
  move()
  vi.advanceTimersByTime(1_000)
  expect(hasCome.value).toBe(true)
  scope.stop()
})
