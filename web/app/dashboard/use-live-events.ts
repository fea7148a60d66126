import { onScopeDispose } from 'vue'
import { useRouter } from 'vue-router'
import { SseService } from '@/web/core/events/event-stream'
import { onPush } from '@/web/core/events/on-push'
import { useOnboardingStore } from '@/web/core/session/onboarding-store'
import { usePoller } from '@/web/core/use-poller'
import { useFeedbackStore } from '@/web/features/feedback'
import { useProfileStore } from '@/web/features/profiles'
import { getApplyTask, useTasksStore } from '@/web/features/tasks'
import type { FeedbackThread } from '@/web/model/accounts/feedback'
import type { ApplicationTask, TaskStatus } from '@/web/model/applications/task'
import { feedbackPushes } from '@/web/model/calls/feedback'
import { materialPushes } from '@/web/model/calls/materials'
import { taskPushes } from '@/web/model/calls/tasks'
import { toast } from '@/web/ui/toast'
import { announceTask, type TaskAnnouncement } from './task-announcement'

const STREAM_PATIENCE = 300
const TOGETHER = 60_000
const BETWEEN_TRIES = 5_000

/** The dashboard's one listener of the event stream, for one login: hands what comes to the stores. */
export function useLiveEvents(): void {
  const tasks = useTasksStore()
  const profiles = useProfileStore()
  const feedback = useFeedbackStore()
  const onboarding = useOnboardingStore()
  const router = useRouter()

  const openTask = (id: string) => void router.push({ name: 'apply-detail', params: { id } })

  /** False when it could not be read, which the API client has told, or is not this user's. */
  async function readTask(id: string): Promise<boolean> {
    try {
      return tasks.handleTaskUpdate(await getApplyTask(id)) !== null
    } catch {
      return false
    }
  }

  function tellOfReview(taskId: string, description: string): void {
    const action = { label: '查看', run: () => openTask(taskId) }
    toast.info('网申资料核对更新', { description, action })
  }

  function tellOfTask(previous: TaskStatus | null, task: ApplicationTask): void {
    const { name, params } = router.currentRoute.value
    if (name === 'apply-detail' && params['id'] === task.id) return
    const news = announceTask(previous, task)
    if (!news) return
    if (previous === 'QUEUED' && news.kind === 'info') {
      tellOfStart(task, news)
      return
    }
    const action = { label: news.action, run: () => openTask(task.id) }
    // In the place of what was said of it before.
    toast[news.kind](news.title, { id: `task-${task.id}`, description: news.description, action })
  }

  /** Of an evening's thirty links one after the other begins: they share one place on the screen. */
  const begun = new Map<string, number>()
  function tellOfStart(task: ApplicationTask, { title, description, action }: TaskAnnouncement) {
    const now = Date.now()
    begun.set(task.id, now)
    for (const [id, at] of begun) if (now - at > TOGETHER) begun.delete(id)
    const isAlone = begun.size === 1
    const run = () => (isAlone ? openTask(task.id) : void router.push({ name: 'apply' }))
    toast.info(isAlone ? title : `${begun.size} 个排队任务已开始`, {
      id: 'tasks-begun',
      description: isAlone ? description : `刚刚：${description}`,
      action: { label: action, run },
    })
  }

  /** The new user's résumé has been read. */
  async function followMaterial(): Promise<void> {
    await onboarding.refresh(true).catch(() => {})
    if (onboarding.progress?.profileCreatedAt) await profiles.fetchProfiles()
  }

  function tellOfReply(thread: FeedbackThread): void {
    if (!feedback.handleReplied(thread)) return
    const run = () => void feedback.openInbox(thread.id).catch(() => {})
    const description = thread.messages.at(-1)?.content ?? ''
    toast.info('岚舟回复了你的反馈', { description, action: { label: '查看', run } })
  }

  const cleanups = [
    onPush(taskPushes.update, (task) => {
      const change = tasks.handleTaskUpdate(task)
      if (change) tellOfTask(change.previousStatus, task)
    }),
    onPush(taskPushes.message, tasks.handleTaskMessage),
    onPush(taskPushes.messageDelta, tasks.handleTaskMessageDelta),
    onPush(taskPushes.reviewRead, ({ taskId }) => void readTask(taskId)),
    onPush(taskPushes.reviewUpdate, async ({ taskId, message }) => {
      if (await readTask(taskId)) tellOfReview(taskId, message ?? '')
    }),
    onPush(feedbackPushes.replied, tellOfReply),
    onPush(materialPushes.update, ({ materialId }) => {
      if (!onboarding.active || materialId !== onboarding.progress?.materialId) return
      void followMaterial()
    }),
  ]
  onScopeDispose(() => cleanups.forEach((stop) => stop()))

  function load(): void {
    void tasks.loadTasks()
    // What the dashboard has asked for once may have failed with the line.
    void profiles.whenLoaded()
    feedback.fetchMine({ aside: true }).catch(() => {})
  }
  /** A server may fail though the line is there. */
  async function readMissing(): Promise<void> {
    if (tasks.loadError) await tasks.loadTasks({ silent: true })
    if (profiles.loadError) await profiles.fetchProfiles({ silent: true })
    if (feedback.loadError) await feedback.fetchMine({ silent: true }).catch(() => {})
  }
  usePoller(readMissing, { every: BETWEEN_TRIES }).start()

  // Nothing is sent again, neither what came before the stream was open nor after a broken line. So
  // the lists are read once it opens; a slow stream keeps nobody from a first look.
  const firstLook = setTimeout(load, SseService.isConnected() ? 0 : STREAM_PATIENCE)
  async function readAgain(): Promise<void> {
    clearTimeout(firstLook)
    // That answer may be older than the stream.
    if (tasks.loadingTasks) await tasks.loadTasks()
    load()
  }
  cleanups.push(
    () => clearTimeout(firstLook),
    SseService.on('open', () => void readAgain()),
  )
  SseService.connect().catch((error) =>
    console.warn('[SseService] Initial connection unavailable', error),
  )
}
