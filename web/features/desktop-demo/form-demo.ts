import { useIntervalFn } from '@vueuse/core'
import { computed, ref } from 'vue'

/** 0 introduction, 1 looking at the page, 2 login, 3 filling in, 4 the user's review, 5 over. */
export type FormDemoStage = 0 | 1 | 2 | 3 | 4 | 5

export const sampleFields = [
  { label: '姓名', value: '示例用户' },
  { label: '邮箱', value: 'shili@mail.example' },
  { label: '学校', value: '示例大学' },
  { label: '学历', value: '本科 · 计算机科学' },
  { label: '意向城市', value: '北京' },
]

/** From which second on a stage is left by itself; the others wait for the user. */
const ends: Partial<Record<FormDemoStage, { at: number; next: FormDemoStage }>> = {
  0: { at: 4, next: 1 },
  1: { at: 12, next: 2 },
  3: { at: 38, next: 4 },
}
const FILLING_BEGINS = 14
const PER_FIELD = 4
/** In per cent: the rest is the user's. */
const MOST_PROGRESS = 92

/** Shows within a minute how a form is filled in, and where the user takes over. */
export function useFormDemo() {
  const elapsed = ref(0)
  const stage = ref<FormDemoStage>(0)
  const isPaused = ref(false)

  useIntervalFn(() => {
    const end = ends[stage.value]
    if (isPaused.value || !end) return
    elapsed.value++
    if (elapsed.value >= end.at) stage.value = end.next
  }, 1_000)

  const filled = computed(() => {
    if (stage.value < 3) return 0
    if (stage.value > 3) return sampleFields.length
    const done = Math.floor((elapsed.value - FILLING_BEGINS) / PER_FIELD)
    return Math.min(done, sampleFields.length)
  })

  return {
    stage,
    isPaused,
    filled,
    progress: computed(() =>
      stage.value === 5 ? 100 : Math.min(MOST_PROGRESS, elapsed.value * 2.5),
    ),
    fillIn(): void {
      stage.value = 3
      elapsed.value = FILLING_BEGINS
    },
    finish: () => void (stage.value = 5),
    restart(): void {
      stage.value = 0
      elapsed.value = 0
      isPaused.value = false
    },
  }
}
