import { useDocumentVisibility } from '@vueuse/core'
import { computed, watch } from 'vue'
import { useTracking } from '@/web/core/tracking/use-tracking'
import { isDesktopTask, useTodoExposureTracking } from '@/web/features/tasks'
import {
  attentionKinds,
  captchaTelemetryContext,
  emailCodeAttention,
  smsCodeAttention,
} from '@/web/features/todos'
import { TrackingEventType } from '@/web/model/usage/usage-event-names'
import { type DeckEntry, isTaskEntry, type ItemEntry, type TaskEntry } from './deck-entries'

export interface Dismissal {
  reason: 'next' | 'close'
  via?: 'escape' | 'other'
}

function taskFacts({ task, kind }: TaskEntry) {
  return {
    source: attentionKinds[kind].surface,
    taskId: task.id,
    attentionId: task.attention?.id ?? null,
    kind,
    ...(isDesktopTask(task) && { desktop: true }),
  }
}

function itemFacts(entry: ItemEntry): Record<string, unknown> {
  if (entry.kind === 'report') return { kind: entry.kind, id: entry.reportId }
  const { row, kind } = entry
  if (row.source === 'link') return { kind, id: row.job.id, status: row.job.status }
  const { id, status, bouncedAt } = row.draft
  return { kind, id, status, bounced: Boolean(bouncedAt) }
}

function codeFacts({ task, kind }: TaskEntry) {
  const request = kind === 'sms' ? smsCodeAttention(task) : emailCodeAttention(task)
  if (!request) return null
  const { attentionId, attempt, retry } = request
  return { taskId: task.id, attentionId, attempt, ...(retry && { retry }) }
}

/** Tells what becomes of the deck's entries. `seen`: the one whose card is before the user. */
export function useDeckEvents(seen: () => DeckEntry | null) {
  const { track } = useTracking()
  const page = useDocumentVisibility()
  const send = (name: keyof typeof TrackingEventType, metadata: Record<string, unknown>) =>
    void track({ eventType: TrackingEventType[name], metadata })

  const seenTask = computed(() => {
    const entry = seen()
    return entry && isTaskEntry(entry) ? entry : null
  })
  const seenItem = computed(() => {
    const entry = seen()
    return entry && !isTaskEntry(entry) ? entry : null
  })
  useTodoExposureTracking(
    () => seenTask.value !== null,
    () => seenTask.value && taskFacts(seenTask.value),
  )
  useTodoExposureTracking(
    () => seenItem.value !== null,
    () => seenItem.value && itemFacts(seenItem.value),
    TrackingEventType.TODO_DECK_ITEM_VIEW,
  )

  const told = new Set<string>()
  watch(
    () => (page.value === 'visible' ? seenTask.value : null),
    (entry) => {
      if (!entry) return
      const captcha = captchaTelemetryContext(entry.task)
      const code = entry.kind === 'sms' || entry.kind === 'email' ? codeFacts(entry) : null
      const id = (captcha ?? code)?.attentionId
      if (!id || told.has(id)) return
      told.add(id)
      if (captcha) send('APPLY_VISUAL_CAPTCHA_DIALOG_VIEW', captcha)
      else if (entry.kind === 'sms') send('APPLY_SMS_CODE_DIALOG_VIEW', { ...code })
      else send('APPLY_EMAIL_CODE_DIALOG_VIEW', { ...code })
    },
    { immediate: true },
  )

  return {
    /** `action`: why, where it was not the user's plain wish. */
    opened(entry: DeckEntry, action?: string): void {
      const more = action ? { action } : {}
      if (isTaskEntry(entry)) {
        send('APPLICATION_TODO_OPEN', { ...taskFacts(entry), ...more })
        const captcha = captchaTelemetryContext(entry.task)
        if (captcha) send('APPLY_VISUAL_CAPTCHA_OPEN_BROWSER', captcha)
      } else {
        send('TODO_DECK_ITEM_CLICK', { ...itemFacts(entry), ...more })
      }
    },
    handled(entry: DeckEntry, facts: Record<string, unknown> = {}) {
      if (isTaskEntry(entry)) {
        send('APPLICATION_TODO_HANDLED', { ...taskFacts(entry), ...facts })
      } else {
        send('TODO_DECK_ITEM_CLICK', { ...itemFacts(entry), action: 'personalize' })
      }
    },
    dismissed(entry: DeckEntry, { reason, via }: Dismissal): void {
      if (isTaskEntry(entry)) {
        send('APPLICATION_TODO_DISMISS', { ...taskFacts(entry), reason, ...(via && { via }) })
        const captcha = captchaTelemetryContext(entry.task)
        if (captcha) send('APPLY_VISUAL_CAPTCHA_DISMISS', { ...captcha, reason })
      } else {
        send('TODO_DECK_ITEM_CLICK', { ...itemFacts(entry), action: reason })
      }
    },
  }
}
