import { useRoute } from 'vue-router'
import { useTasksStore } from '@/web/features/tasks'

/** Their one button starts or sends something. */
const confirmingPages = new Set<unknown>(['apply-job', 'wechat-apply', 'demo'])

/**
 * Whether the page is there for its user to confirm something: another card's button must not come
 * up where they are about to press.
 */
export function useConfirming(): () => boolean {
  const route = useRoute()
  const store = useTasksStore()
  const isAsking = () => {
    const task = store.tasks.find(({ id }) => id === route.params['id'])
    return task?.status === 'IDLE' && task.submissionConfirmation?.status === 'pending'
  }
  return () => confirmingPages.has(route.name) || (route.name === 'apply-detail' && isAsking())
}
