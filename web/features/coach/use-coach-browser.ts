import { computed, onScopeDispose, ref, shallowRef, watch } from 'vue'
import { onPush } from '@/web/core/events/on-push'
import { failureText } from '@/web/core/failure'
import { createFence } from '@/web/core/fence'
import { usePoller } from '@/web/core/use-poller'
import type { CoachBrowserState } from '@/web/model/agents/coach'
import { coachPushes } from '@/web/model/calls/coach'
import { coachBrowserApi } from './coach-api'

const LOOK_EVERY = 4000

interface BrowserParts {
  sessionId: string
  running: () => boolean
  isSeen: () => boolean
}

/** The browser that the assistant uses in one conversation, and what its user does with it. */
export function useCoachBrowser({ sessionId: id, running, isSeen }: BrowserParts) {
  const browser = shallowRef<CoachBrowserState | null>(null)
  const expanded = ref(false)
  const busy = ref(false)
  const error = ref('')
  /** What was asked before an act or an event says nothing new. */
  const fence = createFence()

  const isOpen = computed(() => browser.value !== null && browser.value.status !== 'CLOSED')
  const isHuman = computed(() => browser.value?.mode === 'human')

  function take(state: CoachBrowserState): void {
    if (state.mode === 'human' && !isHuman.value) expanded.value = true
    if (state.status === 'CLOSED') expanded.value = false
    browser.value = state
  }

  async function look(): Promise<void> {
    if (busy.value) return
    const current = fence.join()
    const state = await coachBrowserApi.read({ id }, { silent: true })
    if (current()) take(state)
  }

  /** Answers whether it was done. */
  async function act(action: 'takeover' | 'resume' | 'close'): Promise<boolean> {
    if (busy.value) return false
    const current = fence.enter()
    busy.value = true
    error.value = ''
    try {
      const state = await coachBrowserApi.act({ id, action }, { silent: true })
      if (!current()) return false
      take(state)
      return true
    } catch (failure) {
      if (current()) error.value = failureText(failure, '操作失败，请重试')
      return false
    } finally {
      busy.value = false
    }
  }

  const stopListening = onPush(coachPushes.browser, (state, of) => {
    if (of !== id) return
    // An act under way has the last word.
    if (!busy.value) fence.enter()
    take(state)
  })
  onScopeDispose(() => {
    fence.enter()
    stopListening()
  })

  const isLookedAt = () => isSeen() && document.visibilityState === 'visible'
  const lookAgain = () => (isLookedAt() ? look() : undefined)
  usePoller(lookAgain, { every: LOOK_EVERY, immediate: true }).start()
  watch(isSeen, () => void lookAgain()?.catch(() => {}))

  return {
    browser,
    expanded,
    busy,
    error,
    isOpen,
    isHuman,
    canInteract: computed(() => isHuman.value && !running() && !busy.value),
    act,
  }
}
