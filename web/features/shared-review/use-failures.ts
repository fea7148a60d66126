import { computed, shallowRef } from 'vue'
import { failureText } from '@/web/core/failure'

/** What went wrong last, for one place on the page. It is forgotten once the same thing succeeds. */
export function useFailures() {
  const known = shallowRef<[source: string, text: string][]>([])
  const clear = (source: string) => {
    known.value = known.value.filter(([one]) => one !== source)
  }
  return {
    text: computed(() => known.value.at(-1)?.[1] ?? ''),
    clear,
    note(source: string, error: unknown, fallback = '操作失败，请重试') {
      clear(source)
      known.value = [...known.value, [source, failureText(error, fallback)]]
    },
  }
}
export type Failures = ReturnType<typeof useFailures>
