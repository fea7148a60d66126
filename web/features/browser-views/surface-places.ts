import type { Rectangle } from '@/web/model/client/desktop-bridges'
import { isDrawn } from '@/web/ui/open-overlay'

/** Whether the element is on its way to its place, together with what holds it. */
export const isMoving = (element: Element): boolean =>
  document.getAnimations().some(({ effect, playState }) => {
    const target = effect instanceof KeyframeEffect ? effect.target : null
    return playState === 'running' && target !== null && target.contains(element)
  })

/** Where the element is in the window, in whole pixels; null while it is not to be seen. */
export function rectangleOf(element: Element | null): Rectangle | null {
  if (!element || !isDrawn(element)) return null
  const { x, y, width, height } = element.getBoundingClientRect()
  const place = {
    x: Math.round(x),
    y: Math.round(y),
    width: Math.round(width),
    height: Math.round(height),
  }
  return place.width && place.height ? place : null
}
