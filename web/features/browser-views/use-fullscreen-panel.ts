import { useEventListener, useMutationObserver } from '@vueuse/core'
import { computed, type Ref, ref } from 'vue'

/** Shows an element on the whole screen; where the browser refuses, over the whole page. */
export function useFullscreenPanel(panel: Readonly<Ref<HTMLElement | null>>) {
  const isNative = ref(false)
  /** Over the page only. */
  const isLaidOver = ref(false)

  useEventListener(document, 'fullscreenchange', () => {
    isNative.value = panel.value !== null && document.fullscreenElement === panel.value
  })
  useEventListener(document, 'keydown', ({ key }) => {
    if (key === 'Escape') isLaidOver.value = false
  })

  async function leave(): Promise<void> {
    isLaidOver.value = false
    if (isNative.value) await document.exitFullscreen().catch(() => {})
  }

  // What comes up by itself would wait unseen behind the panel, and hold the page.
  const noticeDialog = () => {
    const hasDialog = document.querySelector('body > [role=dialog][data-state=open]') !== null
    if (hasDialog) void leave()
  }
  useMutationObserver(document.body, noticeDialog, { childList: true })

  async function toggle(): Promise<void> {
    if (isLaidOver.value || isNative.value) await leave()
    else if (!document.fullscreenEnabled || !panel.value) isLaidOver.value = true
    else await panel.value.requestFullscreen().catch(() => (isLaidOver.value = true))
  }

  return { isFullscreen: computed(() => isNative.value || isLaidOver.value), isLaidOver, toggle }
}
