import { ref } from 'vue'
import { failureText, showFailure } from './failure'

/** What the user has asked for, one thing at a time; `error` says why it failed, unless a toast does. */
export function useWork(tells: 'beside' | 'toast' = 'beside') {
  const busy = ref(false)
  const error = ref('')

  async function run(fallback: string, work: () => Promise<unknown>): Promise<void> {
    if (busy.value) return
    busy.value = true
    error.value = ''
    try {
      await work()
    } catch (failure) {
      if (tells === 'toast') showFailure(failure, fallback)
      else error.value = failureText(failure, fallback)
    } finally {
      busy.value = false
    }
  }

  return { busy, error, run }
}
