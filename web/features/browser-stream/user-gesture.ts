import type { DomInputAction } from '@/web/model/browsers/dom-input'
import type { PageInputAction } from '@/web/model/browsers/page-input'

const gestures = new Set(['click', 'key', 'text', 'input', 'select', 'check'])

/** Whether the user operates the page by it; moving and scrolling only look at it. */
export const isUserGestureAction = (action: PageInputAction | DomInputAction): boolean =>
  action.type === 'pointer' ? action.phase === 'down' : gestures.has(action.type)
