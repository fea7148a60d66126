import { onScopeDispose, ref } from 'vue'

const SHOWN = 2_500

/** A word that goes away by itself. */
export function useNotice() {
  const notice = ref('')
  let timer: ReturnType<typeof setTimeout> | undefined
  function forgetNotice(): void {
    clearTimeout(timer)
    notice.value = ''
  }
  onScopeDispose(forgetNotice)
  function note(text: string): void {
    clearTimeout(timer)
    notice.value = text
    timer = setTimeout(forgetNotice, SHOWN)
  }
  return { notice, note, forgetNotice }
}
