import { onScopeDispose, watch } from 'vue'
import { SseService } from '@/web/core/events/event-stream'
import type { ViewerHealth, ViewerMode } from '@/web/features/browser-views'
import { isTerminalTaskStatus } from '@/web/features/tasks'
import {
  type AttentionObserver,
  createAttentionObserver,
  postAttentionObservation,
} from '@/web/features/todos'
import type { ObservationKind } from '@/web/model/applications/attention-observation'
import type { ApplicationTask } from '@/web/model/applications/task'

interface AttentionParts {
  task: () => ApplicationTask | null
  browser: () => { health: ViewerHealth; mode: ViewerMode }
}

/** Lets the server know how the page's user attends to the task; answers what notes one thing more. */
export function useAttention({ task, browser }: AttentionParts) {
  const viewId = crypto.randomUUID()
  let count = 0
  let observer: AttentionObserver | undefined

  function observe(taskId: string, attentionId: string | null): AttentionObserver {
    return createAttentionObserver({
      attentionId,
      viewId,
      nextSequence: () => count++,
      updatesConnected: SseService.isConnected,
      document,
      window,
      browser: () => {
        const { health, mode } = browser()
        return { state: health === 'unverifiable' ? 'unknown' : health, mode }
      },
      send: (observation, keepAlive) => postAttentionObservation(taskId, observation, keepAlive),
    })
  }

  const observed = () => {
    const shown = task()
    const isUnderWay = shown && shown.status !== 'QUEUED' && !isTerminalTaskStatus(shown.status)
    return [shown?.id, isUnderWay ? (shown.attention?.id ?? null) : undefined] as const
  }
  watch(
    observed,
    ([taskId, attentionId], before) => {
      if (taskId === before?.[0] && attentionId === before?.[1]) return
      observer?.stop(taskId !== before?.[0])
      observer = undefined
      if (taskId && attentionId !== undefined) observer = observe(taskId, attentionId)
    },
    { immediate: true, flush: 'post' },
  )
  watch(browser, () => observer?.note('state'))
  onScopeDispose(() => observer?.stop(true))

  const note = (kind: ObservationKind) => observer?.note(kind)
  let exposedId: string | undefined
  return {
    note,
    /** The to-do may be told in two places: the first sight of it counts. */
    noteExposure(): void {
      const id = task()?.attention?.id
      if (id === exposedId) return
      exposedId = id
      note('prompt_exposed')
    },
    /** The user gives the task back to its agent; the answer may come after the page has gone. */
    async goOn(send: () => Promise<boolean>): Promise<void> {
      const asked = observer
      asked?.note('continue_clicked')
      asked?.note((await send()) ? 'continue_accepted' : 'continue_error')
    },
  }
}
