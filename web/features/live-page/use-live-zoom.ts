import { ref } from 'vue'
import { isPinchActive } from '@/web/features/browser-stream'

const STEPS = [0.5, 0.67, 0.75, 0.8, 0.9, 1, 1.1, 1.25, 1.5, 1.75, 2, 2.5, 3]
export const smallestZoom = 0.5
export const largestZoom = 3
const NEAR = 0.001
const SPEED = 0.01

function zoomStep(factor: number, direction: 1 | -1): number {
  const next =
    direction > 0
      ? STEPS.find((step) => step > factor + NEAR)
      : STEPS.findLast((step) => step < factor - NEAR)
  return next ?? factor
}

/** How large the page is shown: 1 fills the width. */
export function useLiveZoom() {
  const zoom = ref(1)
  const setZoom = (factor: number) => {
    zoom.value = Math.min(largestZoom, Math.max(smallestZoom, factor))
  }
  const stepZoom = (direction: 1 | -1) => setZoom(zoomStep(zoom.value, direction))
  const keys: Record<string, () => void> = {
    '=': () => stepZoom(1),
    '+': () => stepZoom(1),
    '-': () => stepZoom(-1),
    '0': () => setZoom(1),
  }
  return {
    zoom,
    setZoom,
    stepZoom,
    takeZoomKey(event: KeyboardEvent): boolean {
      const { key, metaKey, ctrlKey, altKey } = event
      const act = (metaKey || ctrlKey) && !altKey ? keys[key] : undefined
      if (!act) return false
      event.preventDefault()
      act()
      return true
    },
    /** A wheel turned with Ctrl. */
    turn(event: WheelEvent): void {
      event.preventDefault()
      if (!isPinchActive()) setZoom(zoom.value * Math.exp(-event.deltaY * SPEED))
    },
  }
}
