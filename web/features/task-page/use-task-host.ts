import { ref, watch } from 'vue'
import { createFence } from '@/web/core/fence'
import {
  closeLocalApplicationOnce,
  getApplyTask,
  getLocalApplicationState,
  isInDesktopShell,
  useTasksStore,
} from '@/web/features/tasks'

/** Where the task's conversation and browser are: in this very client, ended there, or elsewhere. */
export type TaskHost = 'active' | 'finished' | 'remote'

const findHost = async (id: string): Promise<TaskHost> =>
  (await getLocalApplicationState(id)) ?? 'remote'

/** A task that was closed elsewhere must not go on here. */
async function endHere(id: string): Promise<TaskHost> {
  await closeLocalApplicationOnce(id)
  return findHost(id)
}

async function decideHost(id: string): Promise<TaskHost> {
  const host = await findHost(id)
  if (host !== 'active') return host
  const task = await getApplyTask(id, { silent: true }).catch(() => null)
  return task?.status === 'CLOSED' ? endHere(id) : host
}

/** Null while it is being found out. */
export function useTaskHost(taskId: () => string) {
  const store = useTasksStore()
  const host = ref<TaskHost | null>(null)
  const fence = createFence(taskId)

  async function follow(decision: Promise<TaskHost>, otherwise: TaskHost): Promise<void> {
    const current = fence.enter()
    const found = await decision.catch(() => otherwise)
    if (current()) host.value = found
  }

  watch(
    taskId,
    (id) => {
      host.value = isInDesktopShell() ? null : 'remote'
      if (host.value === null) void follow(decideHost(id), 'remote')
    },
    { immediate: true },
  )

  const isClosed = () =>
    store.tasks.some(({ id, status }) => id === taskId() && status === 'CLOSED')
  watch(
    () => host.value === 'active' && isClosed(),
    (hasEnded) => {
      if (hasEnded) void follow(endHere(taskId()), 'active')
    },
  )
  return host
}
