import type { DragGesture } from './drag-gesture'
import {
  formFieldOf,
  forwardedKey,
  isInRichText,
  isLeftToField,
  isRefused,
  isTextLike,
  originOf,
} from './input-rules'
import type { PageMirror } from './page-mirror'
import type { NodeSender } from './use-node-input'

type FormField = NonNullable<ReturnType<typeof formFieldOf>>

interface CaptureParts {
  mirror: PageMirror
  input: NodeSender
  drag: DragGesture
  isInteractive: () => boolean
  /** Form fields in which a word is being composed. */
  composing: Set<EventTarget>
  /** The element has been scrolled to where the remote one is. */
  isEcho: (id: number, place: { x: number; y: number }) => boolean
  takeZoomKey: (event: KeyboardEvent) => boolean
  refuse: () => void
}

const LONGEST_VALUE = 4000
/** Keys that do nothing by themselves. */
const HELD = ['Shift', 'Control', 'Alt', 'Meta']

const isLetter = ({ key, ctrlKey, metaKey }: KeyboardEvent) =>
  key.length === 1 && !ctrlKey && !metaKey

/** Turns what the user does on a mirrored page into actions for the remote one. */
export function captureInput(page: Document, parts: CaptureParts): void {
  const { mirror, input, drag, isInteractive, composing, isEcho, takeZoomKey, refuse } = parts
  const { sendBrowserAction: send } = input
  const capture = { capture: true, passive: false }

  function click(event: MouseEvent): void {
    const target = originOf(event)
    if (drag.swallowsClick()) {
      event.preventDefault()
      event.stopPropagation()
      return
    }
    if (!isInteractive()) event.preventDefault()
    if (!isInteractive() || isLeftToField(target)) return
    const field = formFieldOf(target)
    if (!field) event.preventDefault()
    const id = mirror.idOf(field ?? target)
    if (!event.isTrusted || id === null) return
    const box = (mirror.nodeOf(id) as Element).getBoundingClientRect()
    const position = {
      x: Math.max(0, event.clientX - box.x),
      y: Math.max(0, event.clientY - box.y),
    }
    send({ type: 'click', id, ...(event.detail > 0 && { position }) })
  }

  function press(event: KeyboardEvent): void {
    if (!event.isComposing && takeZoomKey(event)) return
    if (!isInteractive()) return
    const field = formFieldOf(originOf(event))
    if (!field) {
      const isTyping =
        event.key.length === 1 || ['Process', 'Enter', 'Backspace'].includes(event.key)
      if (!isInRichText(event.target) || !isTyping || event.ctrlKey || event.metaKey) return
      event.preventDefault()
      refuse()
      return
    }
    const key = forwardedKey(event, field)
    if (isRefused(field) && !key) {
      if (!HELD.includes(event.key)) refuseField(event)
      return
    }
    // Many a page makes a field writable only when it hears of the press, a moment after the user.
    if (isLetter(event) && 'readOnly' in field) field.readOnly = false
    const id = mirror.idOf(field)
    if (!key || id === null) return
    if (event.key !== 'Tab') event.preventDefault()
    send({ type: 'key', id, key })
  }

  function reportControlValue(field: FormField): void {
    const id = mirror.idOf(field)
    if (!isInteractive() || id === null) return
    if (field.localName === 'select') send({ type: 'select', id, value: field.value })
    else if (isRefused(field)) refuse()
    else if (isTextLike(field)) {
      send({ type: 'input', id, value: field.value.slice(0, LONGEST_VALUE) })
    } else send({ type: 'check', id, checked: (field as HTMLInputElement).checked })
  }
  /** It would show here what the page doesn't have. */
  function refuseField(event: Event): void {
    const field = formFieldOf(originOf(event))
    if (!field || !isRefused(field)) return
    event.preventDefault()
    if (isInteractive()) refuse()
  }
  const isChosen = (field: FormField) =>
    field.localName === 'select' || ['checkbox', 'radio'].includes(field.type)

  page.addEventListener('click', click, capture)
  for (const name of ['mousedown', 'touchstart']) page.addEventListener(name, refuseField, capture)
  page.addEventListener('auxclick', (event) => event.preventDefault(), capture)
  page.addEventListener('keydown', press, capture)
  page.addEventListener(
    'beforeinput',
    (event) => {
      if (!isInteractive()) event.preventDefault()
      // The page decides what becomes of more: it may lead on to the next field.
      else formFieldOf(originOf(event))?.removeAttribute('maxlength')
    },
    capture,
  )
  page.addEventListener(
    'input',
    (event) => {
      const field = formFieldOf(originOf(event))
      if (!field || event.isComposing || composing.has(field)) return
      // Of a change within a component the page around it hears nothing.
      if (!isChosen(field) || field.getRootNode() !== page) reportControlValue(field)
    },
    capture,
  )
  page.addEventListener(
    'change',
    ({ target }) => {
      const field = formFieldOf(target)
      if (field && isChosen(field)) reportControlValue(field)
    },
    capture,
  )
  page.addEventListener(
    'compositionstart',
    (event) => {
      const field = formFieldOf(originOf(event))
      if (field) composing.add(field)
    },
    capture,
  )
  page.addEventListener(
    'compositionend',
    (event) => {
      const field = formFieldOf(originOf(event))
      if (!field) return
      composing.delete(field)
      reportControlValue(field)
    },
    capture,
  )
  page.addEventListener('submit', (event) => event.preventDefault(), capture)
  page.addEventListener(
    'scroll',
    ({ target }) => {
      const id = mirror.idOf(target)
      const element = (target === page ? page.scrollingElement : target) as Element | null
      if (!isInteractive() || !element || id === null) return
      const place = { x: Math.max(0, element.scrollLeft), y: Math.max(0, element.scrollTop) }
      if (!isEcho(id, place)) input.scroll({ type: 'scroll', id, ...place })
    },
    capture,
  )
  drag.listen(page, capture)
}
