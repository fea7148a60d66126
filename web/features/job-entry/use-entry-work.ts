import { onScopeDispose, ref } from 'vue'
import { failureText } from '@/web/core/failure'
import { createFence, type StillCurrent } from '@/web/core/fence'
import { useUserStore } from '@/web/core/session/user-store'

/** What the user waits for. */
export type EntryWork = 'uploading' | 'saving' | 'launching'

/** One thing at a time; what goes wrong stands above the main button. */
export function useEntryWork() {
  const user = useUserStore()
  const work = ref<EntryWork | null>(null)
  const error = ref('')

  const session = createFence(() => user.account)
  onScopeDispose(() => void session.enter())

  const run = async (
    kind: EntryWork,
    action: (current: StillCurrent) => Promise<void>,
    noteFailure?: (failure: unknown) => void,
  ): Promise<void> => {
    const current = session.join()
    work.value = kind
    error.value = ''
    try {
      await action(current)
    } catch (failure) {
      if (!current()) return
      error.value = failureText(failure, '请求失败，请稍后重试')
      noteFailure?.(failure)
    } finally {
      work.value = null
    }
  }

  return { work, error, run }
}
export type EntryWorkbench = ReturnType<typeof useEntryWork>
