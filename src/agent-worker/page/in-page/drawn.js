import { parentOf } from './controls.js'

export const FIELDS = 'input:not([type=hidden]), select, textarea'
export const NATIVE = `${FIELDS}, button, a[href], summary`
export const SMALLEST = 3
/** What is higher is no row of a form. */
export const HIGHEST_ROW = 100
const LONGEST_AREA = 800

export const tidy = (text) =>
  String(text ?? '')
    .replace(/\s+/g, ' ')
    .replace(/[＊✱]/g, '*')
    .trim()

export const isElement = (node) => node?.nodeType === Node.ELEMENT_NODE

export const isChoice = (element) => element.matches('input[type=checkbox], input[type=radio]')

export const isTyped = (field) => field.matches('input, textarea') && !isChoice(field)

export const isFile = (element) => element.matches('input[type=file]')

export function documentIn(frame) {
  try {
    return frame.contentDocument
  } catch {
    return null
  }
}

/** What listens to clicks, and roots that components keep to themselves: the browser tells. */
const listening = new WeakSet()
const closedRoots = new WeakMap()

export const rootOf = (element) => element.shadowRoot ?? closedRoots.get(element)

/** The words of a box or a circle without a real one: other labels listen for their fields. */
const isDrawnBox = (label) => !label.control && label.querySelector(':empty') !== null

/** The real box or circle behind one that is drawn. */
export const isHiddenChoice = (field) => isChoice(field) && !field.checkVisibility()

const isBehindBox = (at) => {
  const before = at.previousElementSibling
  return before !== null && isHiddenChoice(before)
}

/** Old libraries draw a mark and a framed word behind each hidden box: neither a knob on its line, nor a list with its arrow. */
export const isDrawnForBox = (element) => [...upFrom(element)].slice(0, 3).some(isBehindBox)

function holdsNoField(element) {
  const [first, ...others] = element.querySelectorAll('input:not([type=file]), select, textarea')
  return others.length === 0 && (!first || isHiddenChoice(first))
}

/** Lists listen in the place of the buttons in them: their texts do nothing. */
const listensForButtons = (element) =>
  element.querySelectorAll('button, a[href]').length > 1 &&
  getComputedStyle(element).cursor !== 'pointer'

/** A part of the page that answers to clicks; whole forms and pages listen for other reasons. */
export const isTouchable = (element) =>
  listening.has(element) &&
  !listensForButtons(element) &&
  (element.localName !== 'label' || isDrawnBox(element)) &&
  holdsNoField(element) &&
  element.textContent.length < LONGEST_AREA

export const listen = (found) => found.forEach((element) => listening.add(element))

/** Components that may keep a root to themselves. */
export const sealed = () =>
  [...document.querySelectorAll('*')].filter(
    (one) => one.localName.includes('-') && !rootOf(one) && !one.childElementCount,
  )

export const unseal = (roots) => roots.forEach((root) => closedRoots.set(root.host, root))

export function childrenOf(node) {
  if (node.matches('iframe, frame')) {
    const body = documentIn(node)?.body
    return body ? [body] : []
  }
  if (rootOf(node)) return rootOf(node).childNodes
  // What is folded away keeps the places that it had.
  if (node.matches('details:not([open])')) return [...node.children].slice(0, 1)
  const given = node.localName === 'slot' ? node.assignedNodes() : []
  return given.length > 0 ? given : node.childNodes
}

export const frameOf = (element) => element.ownerDocument.defaultView?.frameElement ?? null

export const outOf = (element) => parentOf(element) ?? frameOf(element)

export function* upFrom(element) {
  for (let at = element; at; at = outOf(at)) yield at
}

export function fieldsIn(element) {
  const found = [...element.querySelectorAll(FIELDS)]
  return element.matches(FIELDS) ? [element, ...found] : found
}

/** Drawn lists keep a field for forms and machines only. */
const isUsed = (field) =>
  field.checkVisibility() &&
  !(field.ariaHidden === 'true' && field.tabIndex < 0 && !isChoice(field))

export const usedIn = (element) => fieldsIn(element).filter(isUsed)

export function hasSize(element) {
  const { width, height } = element.getBoundingClientRect()
  return width >= SMALLEST && height >= SMALLEST
}

/** Nothing of a page is scrolled as far to the left as what is put out of sight. */
const FAR = -2000

export const isSeen = (element) =>
  hasSize(element) &&
  getComputedStyle(element).visibility === 'visible' &&
  element.getBoundingClientRect().right > FAR

const labelsOf = (element) => [...(element.labels ?? [])].filter(hasSize)

/** A switch or a list may be a button out of sight, and drawn in the label that it is pressed by. */
export const isDrawnByLabel = (element) =>
  element.localName === 'button' &&
  labelsOf(element).length > 0 &&
  !(isSeen(element) && element.checkVisibility({ opacityProperty: true }))

/** A switch may be drawn beside its real box, in a row that is much wider. */
function drawnIn(row, field) {
  if (!isChoice(field)) return row
  const [only, ...others] = [...row.children].filter((one) => !one.contains(field) && hasSize(one))
  const isDrawing =
    only && others.length === 0 && !row.textContent.replace(only.textContent, '').trim()
  return isDrawing ? only : row
}

/** Sites hide the real control and draw another: this is what stands for it on the page. */
export function drawnFor(element) {
  const [first] = labelsOf(element)
  if (isDrawnByLabel(element)) return first
  if (isSeen(element) || !element.matches(FIELDS)) return element
  const around = labelsOf(element).find((one) => one.contains(element))
  if (around) return around
  for (const at of upFrom(parentOf(element))) {
    if (fieldsIn(at).length > 1) break
    if (hasSize(at)) return drawnIn(at, element)
  }
  return first ?? element
}

/** The page, and whatever it keeps in components and frames. */
export function everyRoot(root) {
  const inner = [...root.querySelectorAll('*')].map(
    (one) => rootOf(one) ?? (one.matches('iframe, frame') && documentIn(one)),
  )
  return [root, ...inner.filter(Boolean).flatMap(everyRoot)]
}

/** Cells of a table and the like may turn into a field once they are pressed; until then only the pointer says so. */
export const isTypedHere = (element) =>
  getComputedStyle(element).cursor === 'text' &&
  element.childElementCount === 0 &&
  !element.matches(FIELDS) &&
  !element.isContentEditable &&
  getComputedStyle(parentOf(element) ?? element).cursor !== 'text'

export function isPainted(element) {
  const { borderTopWidth, boxShadow, backgroundColor, backgroundImage } = getComputedStyle(element)
  const isFramed = boxShadow !== 'none' || parseFloat(borderTopWidth) > 0
  return (
    isFramed || backgroundImage !== 'none' || !/^rgba\(.*, 0\)$|transparent/.test(backgroundColor)
  )
}
