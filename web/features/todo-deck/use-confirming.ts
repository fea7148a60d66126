import { useRoute } from 'vue-router'
import { useTasksStore } from '@/web/features/tasks'
import { type DeckEntry, isTaskEntry } from './deck-entries'

/** Their one button starts or sends something. */
const confirmingPages = new Set<unknown>(['apply-job', 'wechat-apply', 'demo'])

/**
 * Whether the page is there for its user to confirm or answer something: another card must not come
 * up where they are about to press or write. `offered`: the card that would.
 */
export function useConfirming(offered: () => DeckEntry | null): () => boolean {
  const route = useRoute()
  const store = useTasksStore()
  const isAsking = () => {
    const task = store.tasks.find(({ id }) => id === route.params['id'])
    if (task?.status !== 'IDLE') return false
    const entry = offered()
    const isItsOwn = entry !== null && isTaskEntry(entry) && entry.task.id === task.id
    return !isItsOwn || task.submissionConfirmation?.status === 'pending'
  }
  return () => confirmingPages.has(route.name) || (route.name === 'apply-detail' && isAsking())
}
