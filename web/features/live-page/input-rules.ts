import type { DomInputAction } from '@/web/model/browsers/dom-input'

type Pointer = Extract<DomInputAction, { type: 'pointer' }>
export type PathPoint = NonNullable<Pointer['points']>[number]

const MOST_POINTS = 120
const LARGEST_TURN = 2000

export const clampTurn = (pixels: number): number =>
  Math.min(LARGEST_TURN, Math.max(-LARGEST_TURN, pixels))

/** Leaves out every second point until few enough are left; the last one always stays. */
export function thinPath(points: PathPoint[]): PathPoint[] {
  if (points.length <= MOST_POINTS) return points
  const last = points.length - 1
  return thinPath(points.filter((_, index) => index % 2 === 0 || index === last))
}

/** Actions of the same kind may become one while they wait; others have no kind. */
export function mergeKey(action: DomInputAction): string | undefined {
  if (action.type === 'pointer') {
    return action.phase === 'move' ? `pointer ${action.gestureId}` : undefined
  }
  if (action.type === 'frameWheel') return `frameWheel ${action.id} ${action.pixelToken}`
  return action.type === 'scroll' || action.type === 'input'
    ? `${action.type} ${action.id}`
    : undefined
}

/** What two waiting actions of one kind become. */
export function mergeBrowserActions(last: DomInputAction, next: DomInputAction): DomInputAction {
  if (last.type === 'frameWheel' && next.type === 'frameWheel') {
    const deltaX = clampTurn(last.deltaX + next.deltaX)
    return { ...next, deltaX, deltaY: clampTurn(last.deltaY + next.deltaY) }
  }
  if (last.type === 'pointer' && next.type === 'pointer') {
    return { ...next, points: thinPath([...(last.points ?? []), ...(next.points ?? [])]) }
  }
  return next
}

const UNPRINTED = ['checkbox', 'radio', 'password', 'file', 'range', 'color']
const REFUSED = ['password', 'file', 'range', 'color']
type FormField = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement

/** Elements of a mirrored page belong to another window, so their names tell what they are. */
const closest = (node: EventTarget | null, selector: string) =>
  node && 'closest' in node ? (node as Element).closest(selector) : null

/** Within a web component, too, for which the event names only the whole. */
export const originOf = (event: Event): EventTarget | null =>
  event.composedPath()[0] ?? event.target

export const formFieldOf = (node: EventTarget | null): FormField | null =>
  closest(node, 'input, textarea, select') as FormField | null

/** A text box whose content is no field's value: nothing reports what is typed there. */
export const RICH_TEXT = 'data-rich-text'
export const isInRichText = (node: EventTarget | null): boolean =>
  closest(node, `[${RICH_TEXT}]`) !== null

export const isTextLike = (field: FormField): boolean =>
  field.localName !== 'select' && !UNPRINTED.includes(field.type)

/** Passwords, files, ranges and colours are left to the other views. */
export const isRefused = (field: FormField): boolean => REFUSED.includes(field.type)

const isVisible = (element: HTMLElement): boolean => {
  const { width, height } = element.getBoundingClientRect()
  const style = element.ownerDocument.defaultView?.getComputedStyle(element)
  return width > 0 && height > 0 && style?.visibility !== 'hidden' && style?.opacity !== '0'
}

/** The copy of the page does it by itself, and what becomes of its field is sent. */
export function isLeftToField(node: EventTarget | null): boolean {
  const field = formFieldOf(node)
  if (field) return field.localName === 'select' || UNPRINTED.includes(field.type)
  const control = (closest(node, 'label') as HTMLLabelElement | null)?.control
  return control ? isVisible(control) && !closest(node, 'button, a[href]') : false
}

const KEYS = ['Escape', 'Tab', 'Enter', 'ArrowDown', 'ArrowUp'] as const

/** The key that the remote field has to hear of; others change its text. */
export function forwardedKey(
  event: KeyboardEvent,
  field: FormField,
): Extract<DomInputAction, { type: 'key' }>['key'] | undefined {
  const { key, shiftKey, metaKey, ctrlKey, altKey, isComposing } = event
  const known = KEYS.find((one) => one === key)
  if (!known || isComposing || metaKey || ctrlKey || altKey) return undefined
  if (known === 'Tab') return shiftKey ? 'Shift+Tab' : 'Tab'
  if (shiftKey) return undefined
  const isForText = field.localName === 'input' && isTextLike(field)
  return known === 'Escape' || isForText ? known : undefined
}
