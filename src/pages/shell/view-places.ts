import { useResizeObserver } from '@vueuse/core'
import { shallowReactive, type ShallowRef, watch } from 'vue'
import type { ShellBridge } from '@/web/model/client/desktop-bridges'

export type PlaceName = 'workspace' | 'browser' | 'chat'

function rectangleOf(element: HTMLElement | null) {
  // Out of sight a page keeps the size that it had.
  if (!element?.getClientRects().length) return null
  const { x, y, width, height } = element.getBoundingClientRect()
  return { x, y, width, height }
}

/** Tells the client where the frame leaves room for its native views. */
export function useViewPlaces(bridge: Pick<ShellBridge, 'layout'>, state: ShallowRef<unknown>) {
  const places = shallowReactive<Record<PlaceName, HTMLElement | null>>({
    workspace: null,
    browser: null,
    chat: null,
  })
  let told = ''
  let frame = 0

  function report(): void {
    const { workspace, browser, chat } = places
    const layout = {
      workspace: rectangleOf(workspace),
      browser: rectangleOf(browser),
      chat: rectangleOf(chat),
    }
    const text = JSON.stringify(layout)
    if (text === told) return
    told = text
    bridge.layout(layout).catch(() => {})
  }
  function schedule(): void {
    cancelAnimationFrame(frame)
    frame = requestAnimationFrame(report)
  }

  useResizeObserver(
    () => [document.body, ...Object.values(places)].filter((one) => one !== null),
    schedule,
  )
  watch([state, places], schedule, { flush: 'post' })
  return places
}
