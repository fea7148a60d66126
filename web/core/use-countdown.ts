import { computed, type MaybeRefOrGetter, onScopeDispose, shallowRef, toValue, watch } from 'vue'

const SECOND = 1000

/** Whole seconds left until a deadline (ms since the epoch; null: none), 0 once it has passed. */
export function useCountdown(deadline: MaybeRefOrGetter<number | null | undefined>) {
  const now = shallowRef(Date.now())
  let timer: ReturnType<typeof setTimeout> | undefined

  function tick(): void {
    clearTimeout(timer)
    now.value = Date.now()
    const left = (toValue(deadline) ?? 0) - now.value
    // Wakes as the shown second changes, so the display never skips one.
    if (left > 0) timer = setTimeout(tick, left % SECOND || SECOND)
  }

  watch(() => toValue(deadline), tick, { immediate: true, flush: 'sync' })
  onScopeDispose(() => clearTimeout(timer), true)

  return computed(() => Math.max(0, Math.ceil(((toValue(deadline) ?? 0) - now.value) / SECOND)))
}
