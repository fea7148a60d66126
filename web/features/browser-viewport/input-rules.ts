import { pageChangedText, type PageInputAction } from '@/web/model/browsers/page-input'

const LARGEST_WHEEL = 2000
const LINE = 16

/** Starts another page, or this one anew: nothing else can be done until it is there. */
export const isNavigation = ({ type }: PageInputAction): boolean =>
  type === 'navigate' || type === 'back' || type === 'reload'

/** Actions of one kind may become one while they wait. */
export function mergeKey(action: PageInputAction): string | undefined {
  if (action.type === 'move') return 'hover'
  if (action.type === 'pointer') return action.phase === 'move' ? action.gestureId : undefined
  if (action.type !== 'wheel') return undefined
  const { x, y, deltaX, deltaY } = action
  return ['wheel', x, y, Math.sign(deltaX), Math.sign(deltaY)].join(':')
}

/** What two waiting actions of one kind become; nothing if both have to go. */
export function mergeActions(
  last: PageInputAction,
  next: PageInputAction,
): PageInputAction | undefined {
  if (last.type !== 'wheel' || next.type !== 'wheel') return next
  const deltaX = last.deltaX + next.deltaX
  const deltaY = last.deltaY + next.deltaY
  const isTooFar = Math.max(Math.abs(deltaX), Math.abs(deltaY)) > LARGEST_WHEEL
  return isTooFar ? undefined : { ...next, deltaX, deltaY }
}

/** Whether a refused input is worth a word: the page it was for may be gone by now. */
export function classifyInputError(
  message: string,
  action: PageInputAction,
  pageToken: string,
  shownToken: string | undefined,
): 'ignore' | 'page_changed' | 'error' {
  if (message !== pageChangedText) return 'error'
  const isPast = shownToken !== undefined && shownToken !== pageToken
  return isPast || action.type === 'move' ? 'ignore' : 'page_changed'
}

interface Size {
  width: number
  height: number
}

/** A place in the window. */
export interface ScreenPoint {
  clientX: number
  clientY: number
}

/** A turn of the wheel in pixels of the screen. Lines and pages count as in a browser. */
export function wheelPixels(
  {
    deltaX,
    deltaY,
    deltaMode,
    shiftKey,
  }: Pick<WheelEvent, 'deltaX' | 'deltaY' | 'deltaMode' | 'shiftKey'>,
  { width, height }: Size,
): { x: number; y: number } {
  const isSideways = shiftKey && deltaX === 0
  const unit = [
    { x: 1, y: 1 },
    { x: LINE, y: LINE },
    { x: width, y: height },
  ][deltaMode] ?? { x: 1, y: 1 }
  return isSideways ? { x: deltaY * unit.x, y: 0 } : { x: deltaX * unit.x, y: deltaY * unit.y }
}

export const wheelDelta = (pixels: number): number =>
  Math.min(LARGEST_WHEEL, Math.max(-LARGEST_WHEEL, Math.round(pixels)))

/** Keys that mean nothing alone, or that an input method keeps to itself. */
const silentKeys = new Set(['Shift', 'Control', 'Alt', 'Meta', 'Process', 'Dead', 'Unidentified'])

/** The key as the remote page gets it; nothing for what arrives as text, or not at all. */
export function keyAction(event: KeyboardEvent): PageInputAction | null {
  const { key, code, keyCode, altKey, shiftKey } = event
  const hasCommand = event.ctrlKey || event.metaKey
  const isPaste = hasCommand && key.toLowerCase() === 'v'
  const isNamed = key.length > 1 || hasCommand || altKey
  if (!isNamed || isPaste || silentKeys.has(key)) return null
  const modifiers = (altKey ? 1 : 0) | (hasCommand ? 2 : 0) | (shiftKey ? 8 : 0)
  return { type: 'key', key, code, keyCode, modifiers }
}

/** What was typed into the address field, as an address. */
export function typedAddress(text: string): string {
  const address = text.trim()
  return /^https?:\/\//i.test(address) ? address : `https://${address}`
}
