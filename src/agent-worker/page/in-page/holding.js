import { captionOf } from './controls.js'
import { isReplaced, ticksFor } from './doing.js'
import { drawnFor } from './drawn.js'
import { isDrawnList } from './kinds.js'
import { isTyped } from './marks.js'
import { elements } from './references.js'
import { valueOf } from './values.js'

/** What each field held once it was filled in; others keep it beside them. */
const held = new WeakMap()

/** The first of a list's own options says that nothing was chosen. */
const isUnchosen = (element) =>
  element.localName === 'select' && !element.multiple && element.value === ''

const heldBy = (element) =>
  (isTyped(element) || isDrawnList(element)) && !isUnchosen(element) ? valueOf(element) : ''

export function noteFilled(ref) {
  const element = elements.get(Number(ref))?.deref()
  if (element) held.set(element, heldBy(element))
}

/** A list may use its boxes again for others of its entries, or be gone. */
const isTakenBack = ({ element, isOn, said }) =>
  element.isConnected &&
  drawnFor(element).checkVisibility() &&
  captionOf(element) === said &&
  element.checked !== isOn &&
  !isReplaced(element)

/** What a control held once it was filled in, and what it holds now. */
export const heldThen = (ref, element) => ({
  was: (element && held.get(element)) ?? '',
  now: element ? heldBy(element) : '',
  isTakenBack: ticksFor(ref).some(isTakenBack),
})
