import { computed, onScopeDispose, readonly, ref, shallowRef } from 'vue'
import { type DemoEvent, demoSteps } from './demo-script'

const USUAL_DELAY = 300
/** A step goes on for a moment after its last event. */
const REST = 100

/** Plays the script: one step's events at their times, then on by itself or at the user's word. */
export function useDemoPlayer() {
  const stepIndex = ref(0)
  const visibleEvents = shallowRef<readonly DemoEvent[]>([])
  const isPlaying = ref(false)
  const isLastStep = computed(() => stepIndex.value === demoSteps.length - 1)
  const currentStep = computed(() => demoSteps[stepIndex.value]!)

  let timers: ReturnType<typeof setTimeout>[] = []
  const at = (delay: number, act: () => void) => timers.push(setTimeout(act, delay))
  function cancel(): void {
    timers.forEach(clearTimeout)
    timers = []
  }
  onScopeDispose(cancel)

  function play(index: number): void {
    cancel()
    stepIndex.value = index
    isPlaying.value = true
    const { events, autoAdvanceAfter } = currentStep.value
    const delays = events.map(({ delay = USUAL_DELAY }) => delay)
    for (const [place, event] of events.entries()) {
      at(delays[place]!, () => (visibleEvents.value = [...visibleEvents.value, event]))
    }
    at(Math.max(0, ...delays) + REST, () => {
      isPlaying.value = false
      if (autoAdvanceAfter !== undefined) at(autoAdvanceAfter, advance)
    })
  }

  function start(): void {
    visibleEvents.value = []
    play(0)
  }

  function advance(): void {
    if (!isLastStep.value) play(stepIndex.value + 1)
  }

  function reset(): void {
    cancel()
    stepIndex.value = 0
    visibleEvents.value = []
    isPlaying.value = false
  }

  return {
    stepIndex: readonly(stepIndex),
    currentStep,
    visibleEvents,
    isPlaying: readonly(isPlaying),
    isLastStep,
    start,
    advance,
    reset,
  }
}
