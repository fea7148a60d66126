import { onScopeDispose, ref, shallowRef, watch } from 'vue'
import { useRoute } from 'vue-router'
import { findSessionStorage } from '@/web/core/guarded-storage'
import { isDesktopTask, useTasksStore } from '@/web/features/tasks'
import {
  attentionKey,
  attentionKinds,
  deckItemKey,
  dialogCaptchaAttention,
  emailCodeAttention,
  getShownItems,
  rememberShownItem,
  type ReportItem,
  saveShownItems,
  smsCodeAttention,
  taskAttentionKind,
} from '@/web/features/todos'
import { emailCodeExpiresAt, smsCodePhase } from '@/web/model/applications/code-prompts'
import type { ApplicationTask, TaskStatus } from '@/web/model/applications/task'

/** Notices what the user should see to, and hands it to the deck at the right moment. */
export function useDeckFeed() {
  const store = useTasksStore()
  const route = useRoute()
  const queue = ref<string[]>([])
  const extras = shallowRef<ReportItem[]>([])

  const isOnPageOf = ({ id }: ApplicationTask) =>
    route.name === 'apply-detail' && route.params['id'] === id

  function enqueue(task: ApplicationTask): void {
    // Its own page alone settles what it waits for, and the banner leads there.
    if (isDesktopTask(task) || queue.value.includes(task.id)) return
    queue.value = [...queue.value, task.id]
  }

  const tab = findSessionStorage()
  let shown = getShownItems(tab)
  /** True once for each key in this browser tab, across reloads. */
  function isFirstOffer(key: string): boolean {
    if (shown.includes(key)) return false
    shown = rememberShownItem(shown, key)
    saveShownItems(tab, shown)
    return true
  }

  const seen = new Set<string>()
  const isNew = ({ attentionId }: { attentionId: string }) =>
    !seen.has(attentionId) && Boolean(seen.add(attentionId))

  const timers = new Set<ReturnType<typeof setTimeout>>()
  onScopeDispose(() => timers.forEach(clearTimeout))

  /** The SMS gets its time to arrive; what has changed until then has a turn of its own. */
  function awaitSms(taskId: string, attentionId: string): void {
    const task = store.tasks.find(({ id }) => id === taskId)
    const sms = smsCodeAttention(task)
    if (!task || sms?.attentionId !== attentionId) return
    const { phase, at } = smsCodePhase(sms, Date.now())
    if (phase === 'input') enqueue(task)
    if (phase !== 'waiting') return
    const timer = setTimeout(() => {
      timers.delete(timer)
      awaitSms(taskId, attentionId)
    }, at - Date.now())
    timers.add(timer)
  }

  function weighCodes(task: ApplicationTask): void {
    const sms = smsCodeAttention(task)
    if (sms && isNew(sms)) awaitSms(task.id, sms.attentionId)
    const email = emailCodeAttention(task)
    if (email && isNew(email) && Date.now() < emailCodeExpiresAt(email)) enqueue(task)
    const captcha = dialogCaptchaAttention(task)
    if (captcha && isNew(captcha)) enqueue(task)
  }

  function weigh(task: ApplicationTask, previous: TaskStatus | undefined): void {
    weighCodes(task)
    // It has a moment of its own.
    if (smsCodeAttention(task)) return
    const hasJustStopped = previous === 'RUNNING' && task.status === 'IDLE'
    if (hasJustStopped && !isOnPageOf(task)) enqueue(task)
    const key = attentionKey(task)
    const kind = taskAttentionKind(task, Date.now())
    if (!key || !kind || !attentionKinds[kind].isInline) return
    if (isFirstOffer(key) && !isOnPageOf(task)) enqueue(task)
  }

  watch(
    () => store.tasks,
    (tasks, before = []) => {
      const earlier = new Map(before.map((task) => [task.id, task]))
      for (const task of tasks) {
        const known = earlier.get(task.id)
        if (task !== known) weigh(task, known?.status)
      }
    },
    { immediate: true },
  )

  return {
    queue,
    extras,
    /** A report that waits to be fitted to the user. */
    offerReport(report: ReportItem): void {
      if (!isFirstOffer(deckItemKey(report))) return
      const isOpen =
        route.name === 'mianjing-report-detail' && route.params['reportId'] === report.reportId
      if (!isOpen) extras.value = [...extras.value, report]
    },
  }
}
