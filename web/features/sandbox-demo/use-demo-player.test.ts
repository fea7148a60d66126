import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { type EffectScope, effectScope } from 'vue'
import { demoSteps } from './demo-script'
import { useDemoPlayer } from './use-demo-player'

let scope: EffectScope
let player: ReturnType<typeof useDemoPlayer>

beforeEach(() => {
  vi.useFakeTimers()
  scope = effectScope()
  player = scope.run(useDemoPlayer)!
  player.start()
})
afterEach(() => vi.useRealTimers())

const shown = () => player.visibleEvents.value.map(({ id }) => id)

it('shows every event once, in order, when the user goes on whenever asked to', () => {
  for (let step = 0; step < demoSteps.length; step++) {
    vi.advanceTimersByTime(10_000)
    if (player.currentStep.value.guide) player.advance()
  }
  vi.advanceTimersByTime(10_000)
  const script = demoSteps.flatMap(({ events }) => events.map(({ id }) => id))
  expect(shown()).toEqual(script)
  expect(new Set(script).size).toBe(19)
  expect([player.isLastStep.value, player.isPlaying.value]).toEqual([true, false])
})

it('moves on once when the user is quicker than the script', () => {
  vi.advanceTimersByTime(2_000)
  expect(player.isPlaying.value).toBe(false)
  player.advance()
  vi.advanceTimersByTime(60_000)
  expect(player.currentStep.value.id).toBe('LOGIN')
})

it('says nothing more of a step that was left, nor after the page is gone', () => {
  vi.advanceTimersByTime(2_800)
  player.advance()
  player.advance()
  vi.advanceTimersByTime(2_100)
  expect(shown()).toEqual(['op-1', 'op-2', 'fl-1', 'fl-2'])
  scope.stop()
  vi.advanceTimersByTime(60_000)
  expect(shown()).toHaveLength(4)
})
