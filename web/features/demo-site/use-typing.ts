import { onScopeDispose, ref } from 'vue'

const FIRST = 500
const PER_CHARACTER = 40
const PAUSE = 300

/** Types the values one after the other, from the owner's beginning to its end. */
export function useTyping(values: readonly string[]) {
  const typed = ref(values.map(() => ''))
  /** The field that has the keyboard; it keeps it after the last character. */
  const active = ref<number | null>(null)
  const isCalm = window.matchMedia('(prefers-reduced-motion: reduce)').matches
  const timers: ReturnType<typeof setTimeout>[] = []
  const at = (time: number, act: () => void) => timers.push(setTimeout(act, time))

  let start = FIRST
  for (const [field, value] of values.entries()) {
    at(start, () => (active.value = field))
    const write = (length: number) => () => (typed.value[field] = value.slice(0, length))
    if (isCalm) at(start, write(value.length))
    else for (let n = 1; n <= value.length; n++) at(start + n * PER_CHARACTER, write(n))
    start += value.length * PER_CHARACTER + PAUSE
  }
  onScopeDispose(() => timers.forEach(clearTimeout))

  return { typed, active }
}
