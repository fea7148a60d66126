import { ref } from 'vue'
import { ApiError } from '@/web/core/api/api-error'
import { failureText } from '@/web/core/failure'

interface TodoRequest {
  /** Tells the deck to keep the to-do in place until the request has ended. */
  submitting: (isUnderWay: boolean) => void
  /** Says what to do when nobody knows what went wrong. */
  fallback: string
  /** For a refusal without a reason. */
  refused: string
}

/** The one request that a panel of the deck has under way, and what became of it. */
export function useTodoRequest({ submitting, fallback, refused }: TodoRequest) {
  const busy = ref(false)
  const error = ref('')

  async function run(act: () => Promise<void>): Promise<void> {
    if (busy.value) return
    busy.value = true
    error.value = ''
    submitting(true)
    try {
      await act()
    } catch (failure) {
      const isRefusal = failure instanceof ApiError && failure.kind === 'refused'
      error.value = failureText(failure, isRefusal ? refused : fallback)
    } finally {
      busy.value = false
      submitting(false)
    }
  }

  return { busy, error, run }
}
