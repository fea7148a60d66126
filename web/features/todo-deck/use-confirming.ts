import { useRoute } from 'vue-router'
import { type DeckEntry, isTaskEntry } from './deck-entries'

/** Their one button starts or sends something. */
const confirmingPages = new Set<unknown>(['apply-job', 'wechat-apply', 'demo'])

/**
 * Whether the page is there for its user to confirm or answer something: another card must not come
 * up where they are about to press or write. Over an application's page comes only what that one
 * needs and has no card for there. `offered`: the card that would.
 */
export function useConfirming(offered: () => DeckEntry | null): () => boolean {
  const route = useRoute()
  const isForOther = () => {
    const entry = offered()
    if (!entry || !isTaskEntry(entry) || entry.task.id !== route.params['id']) return true
    return entry.task.submissionConfirmation?.status === 'pending'
  }
  return () => confirmingPages.has(route.name) || (route.name === 'apply-detail' && isForOther())
}
