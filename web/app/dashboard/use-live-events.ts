import { onScopeDispose } from 'vue'
import { useRouter } from 'vue-router'
import { z } from 'zod'
import { SseService } from '@/web/core/events/event-stream'
import { onPush } from '@/web/core/events/on-push'
import { useOnboardingStore } from '@/web/core/session/onboarding-store'
import { useFeedbackStore } from '@/web/features/feedback'
import { useTasksStore } from '@/web/features/tasks'
import { feedbackPushes } from '@/web/model/calls/feedback'
import type { FeedbackThread } from '@/web/model/feedback'
import { ApplicationTask, type TaskStatus } from '@/web/model/task'
import { MessageDelta, taskEventNames, TaskMessage } from '@/web/model/task-message'
import { toast } from '@/web/ui/toast'
import { announceTask } from './task-announcement'

const MaterialUpdate = z.object({ materialId: z.number() })

/** The dashboard's one listener of the event stream, for one login: hands what comes to the stores. */
export function useLiveEvents(): void {
  const tasks = useTasksStore()
  const feedback = useFeedbackStore()
  const onboarding = useOnboardingStore()
  const router = useRouter()

  const cleanups = [onPush(feedbackPushes.replied, tellOfReply)]
  onScopeDispose(() => cleanups.forEach((stop) => stop()))

  function hear<Payload>(
    pattern: string,
    event: string,
    schema: z.ZodType<Payload>,
    take: (payload: Payload) => void,
  ): void {
    const stop = SseService.subscribeWildcard(pattern, event, (channel, payload) => {
      const read = schema.safeParse(payload)
      if (read.success) take(read.data)
      else console.error(`Unreadable event ${event} of ${channel}:`, read.error)
    })
    cleanups.push(stop)
  }

  function tellOfTask(previous: TaskStatus | null, task: ApplicationTask): void {
    const { name, params } = router.currentRoute.value
    if (name === 'apply-detail' && params['id'] === task.id) return
    const news = announceTask(previous, task)
    if (!news) return
    const run = () => void router.push({ name: 'apply-detail', params: { id: task.id } })
    const action = router.hasRoute('apply-detail') ? { label: news.action, run } : undefined
    toast[news.kind](news.title, { description: news.description, action })
  }

  function tellOfReply(thread: FeedbackThread): void {
    if (!feedback.handleReplied(thread)) return
    const run = () => void feedback.openInbox(thread.id).catch(() => {})
    const description = thread.messages.at(-1)?.content ?? ''
    toast.info('岚舟回复了你的反馈', { description, action: { label: '查看', run } })
  }

  hear('apply:*', taskEventNames.update, ApplicationTask, (task) => {
    const change = tasks.handleTaskUpdate(task)
    if (change) tellOfTask(change.previousStatus, task)
  })
  hear('apply:*', taskEventNames.message, TaskMessage, tasks.handleTaskMessage)
  hear('apply:*', taskEventNames.messageDelta, MessageDelta, tasks.handleTaskMessageDelta)
  hear('material:*', 'UPDATE', MaterialUpdate, ({ materialId }) => {
    if (!onboarding.active || materialId !== onboarding.progress?.materialId) return
    onboarding.refresh(true).catch(() => {})
  })

  function load(): void {
    void tasks.loadTasks()
    feedback.fetchMine().catch(() => {})
  }

  // Nothing is sent again after a broken line or a sleeping computer.
  let hasOpened = SseService.isConnected()
  cleanups.push(
    SseService.on('open', () => {
      if (hasOpened) load()
      hasOpened = true
    }),
  )
  SseService.connect().catch((error) =>
    console.warn('[SseService] Initial connection unavailable', error),
  )
  load()
}
