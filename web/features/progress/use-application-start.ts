import { computed, ref } from 'vue'
import { useRouter } from 'vue-router'
import type { SavedPosition } from '@/web/features/positions'
import { isProfileReady, redirectToResumeUpload } from '@/web/features/profiles'
import { useTasksStore } from '@/web/features/tasks'
import type { ApplicationTask } from '@/web/model/applications/task'
import { safeHttpUrl } from '@/web/model/safe-http-url'

/** Starts the application for a position, or opens the one that is under way. */
export function useApplicationStart(taskOf: (id: number) => ApplicationTask | undefined) {
  const tasks = useTasksStore()
  const router = useRouter()

  const startingId = ref<number | null>(null)
  const startDisabled = computed(() => startingId.value !== null || tasks.loadingTasks)

  const openTask = ({ id }: Pick<ApplicationTask, 'id'>) =>
    router.push({ name: 'apply-detail', params: { id } })

  async function leadToReadiness({ jobId }: SavedPosition): Promise<void> {
    if (jobId) {
      await router.push({ name: 'apply-job', params: { jobId }, query: { from: 'job_status' } })
    } else {
      await redirectToResumeUpload(router, '/dashboard/status')
    }
  }

  async function start(position: SavedPosition): Promise<void> {
    if (startDisabled.value) return
    const known = taskOf(position.id)
    if (known && known.status !== 'CLOSED') {
      await openTask(known)
      return
    }
    const url = safeHttpUrl(position.url)
    if (!url) return
    startingId.value = position.id
    try {
      if (!(await isProfileReady())) {
        await leadToReadiness(position)
        return
      }
      const task = await tasks.createTask(url, position.id)
      if (task) await openTask(task)
    } finally {
      startingId.value = null
    }
  }

  return { startingId, startDisabled, openTask, start }
}
