import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { type EffectScope, effectScope } from 'vue'
import { useFormDemo } from './form-demo'

let scope: EffectScope
let demo: ReturnType<typeof useFormDemo>

beforeEach(() => {
  vi.useFakeTimers()
  scope = effectScope()
  demo = scope.run(useFormDemo)!
})
afterEach(() => {
  scope.stop()
  vi.useRealTimers()
})

const pass = (seconds: number) => vi.advanceTimersByTime(seconds * 1_000)
const state = () => [demo.stage.value, demo.filled.value, demo.progress.value]

it('stops at the login, fills one field after the other once told to, and waits for the review', () => {
  pass(300)
  expect(state()).toEqual([2, 0, 30])
  demo.fillIn()
  expect(state()).toEqual([3, 0, 35])
  pass(4)
  expect(state()).toEqual([3, 1, 45])
  pass(19)
  expect(state()).toEqual([3, 5, 92])
  pass(300)
  expect(state()).toEqual([4, 5, 92])
  demo.finish()
  expect(state()).toEqual([5, 5, 100])
  demo.restart()
  expect(state()).toEqual([0, 0, 0])
})

it('stands still while it is paused', () => {
  pass(3)
  demo.isPaused.value = true
  pass(60)
  expect(state()).toEqual([0, 0, 7.5])
  demo.isPaused.value = false
  pass(1)
  expect(state()).toEqual([1, 0, 10])
})
