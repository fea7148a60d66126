import { captionOf, textOf } from './controls.js'
import { isReplaced, ticksFor } from './doing.js'
import { FIELDS, drawnFor } from './drawn.js'
import { isDrawnList } from './kinds.js'
import { isTyped } from './marks.js'
import { elements } from './references.js'
import { isTransfer } from './transfers.js'
import { PROMPT, isUnchosen, valueOf } from './values.js'

/** What each field held once it was filled in; others keep it beside them. */
const held = new WeakMap()

const LONGEST = 60

/** Lists that a page draws from nothing but words ask anew once they are emptied. */
function wordsOn(element) {
  const said = textOf(element)
  return said.length > LONGEST || PROMPT.test(said) ? '' : said
}

function heldBy(element) {
  if (isTyped(element) || isDrawnList(element)) return isUnchosen(element) ? '' : valueOf(element)
  return element.matches(FIELDS) ? '' : wordsOn(element)
}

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
  // What is moved to another list is ticked only until then.
  isTakenBack: !(element && isTransfer(element)) && ticksFor(ref).some(isTakenBack),
})
