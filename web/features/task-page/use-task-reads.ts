import { useDocumentVisibility, useEventListener } from '@vueuse/core'
import { onScopeDispose, ref, watch } from 'vue'
import { ApiError } from '@/web/core/api/api-error'
import { SseService } from '@/web/core/events/event-stream'
import { failureText } from '@/web/core/failure'
import { createFence, type StillCurrent } from '@/web/core/fence'
import { usePoller } from '@/web/core/use-poller'
import { getApplyTask, listTaskMessages, useTasksStore } from '@/web/features/tasks'
import type { ApplicationTask } from '@/web/model/applications/task'
import { isCatchUpDue } from './task-reading-rules'

const READ = { timeout: 30_000, silent: true }
const LOOK_EVERY = 3_000

/**
 * Loads the page's task and keeps it current. Events bring what changes; they can go missing while
 * the stream is down or the page sleeps, so the task is read again after that.
 */
export function useTaskReads(taskId: () => string) {
  const store = useTasksStore()
  const visibility = useDocumentVisibility()
  const loading = ref(false)
  const error = ref('')
  /** The server knows no such task (any more): reading again would not help. */
  const isGone = ref(false)
  const fence = createFence(() => store.activeTaskId)

  function take(record: ApplicationTask): void {
    const known = store.activeTask
    // An event that came while the record was on its way tells more.
    if (known && known.id === record.id && known.updatedAt > record.updatedAt) return
    store.setActiveTask(record.id, record)
    store.updateTask(record)
  }

  async function read(id: string, current: StillCurrent): Promise<void> {
    const [task, messages] = await Promise.all([getApplyTask(id, READ), listTaskMessages(id, READ)])
    if (!current()) return
    take(task)
    store.mergeActiveTaskMessages(id, messages)
  }

  async function open(): Promise<void> {
    const id = taskId()
    const listed = store.tasks.find((task) => task.id === id)
    if (store.activeTaskId !== id) store.setActiveTask(id, listed ?? null)
    const current = fence.enter()
    loading.value = true
    error.value = ''
    isGone.value = false
    SseService.connect().catch(() => {})
    try {
      await read(id, current)
    } catch (failure) {
      if (!current()) return
      error.value = failureText(failure, '加载任务失败，请检查网络后重试')
      isGone.value = failure instanceof ApiError && [403, 404, 410].includes(failure.status)
    } finally {
      if (current()) loading.value = false
    }
  }

  let flight: Promise<void> | null = null
  let isWantedAgain = false

  async function catchUpOnce(): Promise<void> {
    const id = store.activeTaskId
    if (id !== taskId() || isGone.value || visibility.value === 'hidden') return
    await read(id, fence.join()).catch(() => {})
  }

  async function catchUpAll(): Promise<void> {
    do {
      isWantedAgain = false
      await catchUpOnce()
    } while (isWantedAgain)
    flight = null
  }

  /** Resolves once the page shows what the server knew when it was called. */
  function catchUp(): Promise<void> {
    if (flight) isWantedAgain = true
    flight ??= catchUpAll()
    return flight
  }

  async function look(): Promise<void> {
    const isConnected = SseService.isConnected()
    const isDue = isCatchUpDue({
      status: store.activeTask?.status,
      messages: store.activeTaskMessages,
      isConnected,
      quietFor: Date.now() - SseService.lastEventAt(`apply:${taskId()}`),
    })
    if (!isDue || visibility.value === 'hidden') return
    if (!isConnected) SseService.connect().catch(() => {})
    await catchUp()
  }

  watch(taskId, open, { immediate: true })
  usePoller(look, { every: LOOK_EVERY }).start()
  watch(visibility, () => void catchUp())
  useEventListener(window, 'focus', () => void catchUp())
  const stopListening = [
    SseService.on('open', () => void catchUp()),
    SseService.on('error', () => void catchUp()),
  ]
  onScopeDispose(() => {
    for (const stop of stopListening) stop()
    fence.enter()
    if (store.activeTaskId === taskId()) store.setActiveTask(null)
  })

  return { loading, error, isGone, open, catchUp }
}
