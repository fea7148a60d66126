import { computed, onScopeDispose, type Ref, ref, shallowRef, watch } from 'vue'
import { createFence, type StillCurrent } from '@/web/core/fence'
import { bridgeErrorMessage, showOnOwnPage } from '@/web/features/tasks'
import type { BrowserOperation, WorkbenchBridge } from '@/web/model/client/desktop-bridges'
import { SurfaceState } from '@/web/model/client/desktop-state'
import { hasOpenOverlay } from '@/web/ui/open-overlay'
import { toast } from '@/web/ui/toast'
import { isMoving, rectangleOf } from './surface-places'
import { usePageMoves } from './use-page-moves'

interface SurfaceParts {
  /** Of an application; without it the surface shows the assistant's conversation. */
  taskId: () => string | undefined
  active: () => boolean
  root: Ref<HTMLElement | null>
  chat: Ref<HTMLElement | null>
  browser: Ref<HTMLElement | null>
}

/** Keeps the desktop client's native views over the places that the page has for them. */
export function useDesktopSurface(client: WorkbenchBridge, parts: SurfaceParts) {
  const { taskId, active, root, chat, browser } = parts
  /** A newer surface must not lose its place when this one goes. */
  const owner = crypto.randomUUID()
  const state = shallowRef<SurfaceState | null>(null)
  const shownId = ref<string>()
  const error = ref('')
  const showing = createFence()

  const isShown = computed(() => state.value !== null && state.value.taskId === shownId.value)
  const hasEnded = computed(() => ['closed', 'completed'].includes(state.value?.task?.status ?? ''))
  /** What a site says of an application that went in stays until its user turns away. */
  const hasPages = computed(() => !hasEnded.value || (state.value?.tabs.length ?? 0) > 0)
  const activeTab = computed(() =>
    state.value?.tabs.find(({ id }) => id === state.value?.activeTabId),
  )

  const tell = (failure: unknown) => void (error.value = bridgeErrorMessage(failure))

  let lastReport = ''
  function report(): void {
    if (shownId.value === undefined || !root.value) return
    // The client's native views lie above everything that the page itself opens.
    const isFree = active() && isShown.value && !hasOpenOverlay() && !isMoving(root.value)
    const layout = {
      owner,
      taskId: shownId.value,
      chat: isFree ? rectangleOf(chat.value) : null,
      browser: isFree && hasPages.value ? rectangleOf(browser.value) : null,
    }
    const text = JSON.stringify(layout)
    if (text === lastReport) return
    lastReport = text
    client.surface(layout).catch(tell)
  }
  const schedule = usePageMoves([root, chat, browser], report)

  function take(value: unknown): void {
    const next = SurfaceState.parse(value)
    if (state.value && next.revision < state.value.revision) return
    state.value = next
    schedule()
  }

  /** `choose` lets the client select a task, and answers which. */
  async function show(current: StillCurrent, choose: () => Promise<string>): Promise<void> {
    error.value = ''
    try {
      const id = await choose()
      if (!current()) return
      shownId.value = id
      const next = await client.surfaceState()
      if (current()) take(next)
    } catch (failure) {
      if (current()) tell(failure)
    }
  }

  const openAssistant = (fresh: boolean, id?: string) =>
    show(showing.enter(), () => client.openAssistant(fresh, id))

  const openApplication = (id: string) =>
    show(showing.enter(), async () => {
      await showOnOwnPage(id, client)
      return id
    })

  watch(
    [taskId, active],
    ([id, isActive]) => {
      schedule()
      if (!isActive) showing.enter()
      else void (id === undefined ? openAssistant(false) : openApplication(id))
    },
    { immediate: true },
  )

  const stopListening = client.onSurfaceState(take)
  // The client may have begun another conversation, from its menu for example.
  const stopFollowing = client.onOpenAssistant(() => {
    if (taskId() === undefined && active()) void openAssistant(false)
  })
  onScopeDispose(() => {
    showing.enter()
    stopListening()
    stopFollowing()
    client.surface({ owner, clear: true }).catch(() => {})
  })

  async function operate(asked: Omit<BrowserOperation, 'taskId'>): Promise<void> {
    if (shownId.value === undefined) return
    try {
      await client.browser({ taskId: shownId.value, ...asked })
    } catch (failure) {
      toast.error(bridgeErrorMessage(failure))
    }
  }

  return { state, isShown, hasPages, activeTab, error, openAssistant, operate }
}
