import { useEventListener, useIntervalFn } from '@vueuse/core'
import { type Ref, ref, watch } from 'vue'
import { hasOpenOverlay, isDrawn } from './open-overlay'

const LOOK_EVERY = 1_000
/** After the last key the user may still be looking for the next word. */
const WRITING_PAUSE = 5_000
/** Who has just moved or scrolled is about to press. */
const POINTING_PAUSE = 3_000
const pointing = ['pointermove', 'pointerdown', 'touchmove', 'wheel'] as const

/** They take keys for another page, which alone knows what has been typed, or wait for a code that is on its way. */
const ELSEWHERE = 'iframe, canvas, [data-sends-keys], [autocomplete=one-time-code]'
const FIELDS =
  'textarea, input:not([type=search], [type=checkbox], [type=radio]), [contenteditable=true]'

function isInText(): boolean {
  const field = document.activeElement
  if (!field || field.matches(ELSEWHERE)) return field !== null
  const text = 'value' in field ? String(field.value) : field.textContent
  return field.matches(FIELDS) && text?.trim() !== ''
}

/** The desktop client's own views would have to make room, whatever their user is doing there. */
export const hasNativeView = () =>
  [...document.querySelectorAll('[data-native-view]')].some(isDrawn)

let arrivedAt = Number.NEGATIVE_INFINITY
/** Who has just come in is about to do what they have come for. */
export const noteArrival = (): void => void (arrivedAt = Date.now())

/**
 * For what comes up by itself: true once it is wanted and its user has let pointer and keys rest and
 * is not at something that is open, and from then on until it is not wanted any more. Who asks for
 * it sets it. `isElsewhere`: the page itself has something for them to do.
 */
export function useGoodMoment(
  isWanted: () => boolean,
  isElsewhere: () => boolean = () => false,
): Ref<boolean> {
  let busyUntil = arrivedAt + POINTING_PAUSE
  const note = (pause: number) => void (busyUntil = Math.max(busyUntil, Date.now() + pause))
  const listening = { capture: true, passive: true }
  useEventListener(window, [...pointing], () => note(POINTING_PAUSE), listening)
  useEventListener(window, ['keydown', 'input'], () => note(WRITING_PAUSE), listening)
  // Who has just gone into a field is about to write.
  const noteField = ({ target }: Event) => {
    if (target instanceof Element && target.matches(FIELDS)) note(WRITING_PAUSE)
  }
  useEventListener(window, 'focusin', noteField, { capture: true })
  const isAtWork = () =>
    isElsewhere() || Date.now() < busyUntil || isInText() || hasNativeView() || hasOpenOverlay()

  const hasCome = ref(false)
  const look = useIntervalFn(() => (hasCome.value = !isAtWork()), LOOK_EVERY, { immediate: false })
  watch(
    isWanted,
    (wanted) => {
      hasCome.value = wanted && !isAtWork()
    },
    { immediate: true },
  )
  watch(
    () => isWanted() && !hasCome.value,
    (waits) => (waits ? look.resume() : look.pause()),
    { immediate: true },
  )
  return hasCome
}
