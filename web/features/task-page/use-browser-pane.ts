import { computed, ref, shallowRef, watch } from 'vue'
import { useTracking } from '@/web/core/tracking/use-tracking'
import { useFirstReady, type ViewerHealth, type ViewerMode } from '@/web/features/browser-views'
import type { ApplicationTask } from '@/web/model/applications/task'
import { needsLoginTakeover } from '@/web/model/applications/waiting-hint'
import { TrackingEventType } from '@/web/model/usage/usage-event-names'

export type TaskPane = 'chat' | 'browser'

interface PaneParts {
  taskId: () => string
  task: () => ApplicationTask | null
  hasBrowser: () => boolean
  /** Whoever is writing is not taken away from it. */
  isWriting: () => boolean
  /** The user has come to see the page itself. */
  beginsWithPage: () => boolean
}

/** Which part of the task is shown where there is no room for both, and how its browser is doing. */
export function useBrowserPane({ taskId, task, hasBrowser, isWriting, beginsWithPage }: PaneParts) {
  /** Until the page has been measured, the window's width tells. */
  const isSmall = ref(window.innerWidth < 768)
  const firstPane = (): TaskPane => (beginsWithPage() ? 'browser' : 'chat')
  const pane = ref(firstPane())
  const browser = shallowRef<{ health: ViewerHealth; mode: ViewerMode }>({
    health: 'unknown',
    mode: 'page',
  })
  const { track } = useTracking()

  function choose(next: TaskPane): void {
    if (next === pane.value) return
    pane.value = next
    const metadata = { taskId: taskId(), panel: next, mobile: isSmall.value }
    void track({ eventType: TrackingEventType.APPLICATION_PANEL_SWITCH, metadata })
  }

  watch(taskId, () => {
    pane.value = firstPane()
    browser.value = { health: 'unknown', mode: 'page' }
  })

  /** The to-do that has to be done in the browser. Each one leads there once. */
  const takeover = computed(() => {
    const shown = task()
    const isWanted = isSmall.value && hasBrowser() && shown && needsLoginTakeover(shown)
    return isWanted ? shown.attention?.id : undefined
  })
  let lastTakeover: string | undefined
  watch(
    takeover,
    (id) => {
      if (!id || id === lastTakeover) return
      lastTakeover = id
      if (!isWriting()) pane.value = 'browser'
    },
    { immediate: true },
  )

  useFirstReady(
    taskId,
    () => browser.value.health === 'ready',
    () => browser.value.mode,
  )

  return { isSmall, pane, choose, browser }
}
