/** Safari tells a pinch on the trackpad by events of its own, and sends Ctrl-wheels beside them. */
interface GestureEvent extends Event {
  scale?: number
}

/** The page's one element that is being pinched. */
let active: HTMLElement | null = null
export const isPinchActive = (): boolean => active !== null

/** Zooms with two fingers on the trackpad. Answers how to stop listening. */
export function attachPinchZoom(
  element: HTMLElement,
  readZoom: () => number,
  setZoom: (zoom: number) => void,
): () => void {
  let startZoom: number | null = null
  const end = () => {
    startZoom = null
    if (active === element) active = null
  }
  const listeners = {
    gesturestart: () => {
      startZoom = readZoom()
      active = element
    },
    gesturechange: ({ scale = 0 }: GestureEvent) => {
      if (startZoom !== null && Number.isFinite(scale) && scale > 0) setZoom(startZoom * scale)
    },
    gestureend: end,
  }
  const stop = new AbortController()
  for (const [name, act] of Object.entries(listeners)) {
    const listener = (event: GestureEvent) => {
      event.preventDefault()
      act(event)
    }
    element.addEventListener(name, listener, { signal: stop.signal })
  }
  return () => {
    stop.abort()
    end()
  }
}
