import { useEventListener, useIntervalFn } from '@vueuse/core'
import { type Ref, ref, watch } from 'vue'
import { hasOpenOverlay, isDrawn } from './open-overlay'

const LOOK_EVERY = 1_000
/** After the last key the user may still be looking for the next word. */
const PAUSE = 5_000

/** They take keys for another page, which alone knows what has been typed. */
const ELSEWHERE = 'iframe, canvas, [data-sends-keys]'
const FIELDS =
  'textarea, input:not([type=search], [type=checkbox], [type=radio]), [contenteditable=true]'

function isInText(): boolean {
  const field = document.activeElement
  if (!field || field.matches(ELSEWHERE)) return field !== null
  const text = 'value' in field ? String(field.value) : field.textContent
  return field.matches(FIELDS) && text?.trim() !== ''
}

/** The desktop client's own views would have to make room, whatever their user is doing there. */
const hasNativeView = () => [...document.querySelectorAll('[data-native-view]')].some(isDrawn)

/**
 * For what comes up by itself: true once it is wanted and its user is neither writing nor at
 * something that is open, and from then on until it is not wanted any more. Who asks for it sets it.
 * `isElsewhere`: the page itself has something for them to do.
 */
export function useGoodMoment(
  isWanted: () => boolean,
  isElsewhere: () => boolean = () => false,
): Ref<boolean> {
  let typedAt = Number.NEGATIVE_INFINITY
  const noteTyping = () => void (typedAt = Date.now())
  useEventListener(window, 'input', noteTyping, { capture: true })
  // Who has just gone into a field is about to.
  const noteField = ({ target }: Event) => {
    if (target instanceof Element && target.matches(FIELDS)) noteTyping()
  }
  useEventListener(window, 'focusin', noteField, { capture: true })
  const isAtWork = () =>
    isElsewhere() ||
    Date.now() - typedAt < PAUSE ||
    isInText() ||
    hasNativeView() ||
    hasOpenOverlay()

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
