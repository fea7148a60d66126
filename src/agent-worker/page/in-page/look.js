import { isIconWord, textOf } from './controls.js'
import {
  FIELDS,
  NATIVE,
  SMALLEST,
  childrenOf,
  documentIn,
  drawnFor,
  fieldsIn,
  isChoice,
  isElement,
  isFile,
  isTouchable,
  rootOf,
  tidy,
  upFrom,
} from './drawn.js'
import { roleOf } from './kinds.js'
import { boxOf, isMiddleIn, isPainted } from './values.js'

const NOTHING = 'script, style, noscript, template, head, option, datalist'

const LONGEST_CHOICE = 24
/** Their frames are drawn by the browser. */
const TYPED = 'input:not([type=checkbox], [type=radio], [type=file]), select, textarea'
const PARTS = `${NATIVE}, svg, img, canvas, iframe, slot, [role], [tabindex]`

/** Nothing is to be told apart in it: it is empty, or painted in layers, as a switch is. */
function hasNoParts(node) {
  if (node.matches('iframe, frame, slot') || rootOf(node)) return false
  if (![...childrenOf(node)].some(isElement)) return true
  const isLayered = !node.querySelector(PARTS) && node.querySelectorAll(':empty').length <= 2
  return isLayered && isPainted(node)
}

/** Icons are laid over the field that they belong to. */
function liesOnField(icon) {
  const around = [...upFrom(icon)].slice(1, 4).find((at) => fieldsIn(at).length > 0)
  const [field, ...others] = around ? fieldsIn(around) : []
  if (!field?.matches(TYPED) || others.length > 0) return false
  return isMiddleIn(icon.getBoundingClientRect(), field.getBoundingClientRect())
}

const isIcon = ({ role, text, element }) => role === 'clickable' && !text && !textOf(element)

/** Of icons in layers, such as a star and its golden half, the largest one counts. */
function isUnder(item, other) {
  if (!other || !isIcon(item) || !isIcon(other)) return false
  const [own, above] = [item, other].map(({ element }) => element.getBoundingClientRect())
  if (!isMiddleIn(own, above)) return false
  const isFirst = item.element.compareDocumentPosition(other.element) & 4
  return own.width < above.width || (own.width === above.width && Boolean(isFirst))
}

/** Everything to be read or used, in reading order. */
export function look(root = document.body) {
  const items = []

  function text(node, { element, hand, control, label }) {
    const said = tidy(node.data)
    if (!said || isIconWord(element)) return
    const isFree = hand && !control && !label
    items.push({ element, text: said, role: isFree ? 'clickable' : '' })
  }

  function field(element, role) {
    items.push({ element, text: '', role })
  }

  /** Forms hide the real file field or box, and show something else in its place. */
  function hiddenFields(element) {
    if (fieldsIn(element).length !== 1 || textOf(element)) return
    const [only] = fieldsIn(element)
    const isDrawn = isFile(only) || (isChoice(only) && only.labels.length > 0)
    if (isDrawn && drawnFor(only).checkVisibility()) field(only, roleOf(only, false))
  }

  function visit(node, around) {
    if (node.nodeType === Node.TEXT_NODE) {
      text(node, around)
      return
    }
    if (!isElement(node) || node.matches(NOTHING)) return
    const style = getComputedStyle(node)
    if (style.display === 'none') {
      if (!around.control) hiddenFields(node)
      return
    }
    const role = roleOf(node, Boolean(around.control))
    const isField = node.matches(FIELDS)
    if (!isField && style.opacity === '0' && !node.querySelector('input')) return
    const isHidden = style.visibility !== 'visible'
    const isArea = isTouchable(node)
    const area = isArea ? node : around.area
    // Clicks go through some texts to what lies below them.
    const isSolid = style.pointerEvents !== 'none'
    const hand = isSolid ? style.cursor === 'pointer' || area : around.hand
    if (role && (!isHidden || isFile(node))) {
      field(node, role)
      if (isField || node.isContentEditable) return
    }
    const label = node.localName === 'label' && node.control ? node : around.label
    const control = role ? node : around.control
    if (node.matches('iframe, frame') && !documentIn(node) && node.src) {
      items.push({ element: node, text: `内嵌的另一个网站：${node.src}`, role: '' })
      return
    }
    const children = [...childrenOf(node)]
    const isEmpty = node.matches('svg, img, canvas') || (hasNoParts(node) && !textOf(node))
    if (isEmpty) {
      const { width, height } = node.getBoundingClientRect()
      // The drawn box or circle before a text does what the text does.
      const said = area && area !== node ? textOf(area) : ''
      const isPart = said !== '' && said.length < LONGEST_CHOICE
      const isFree = hand && !isHidden && !control && !label && !isPart && node.checkVisibility()
      if (isFree && width >= SMALLEST && height >= SMALLEST) field(node, 'clickable')
      return
    }
    if (control && !node.querySelector(FIELDS)) return
    const inner = { element: node, hand, control, label, area }
    for (const child of children) if (!isHidden || isElement(child)) visit(child, inner)
  }

  if (root) visit(root, { element: root })
  // Arrows and prompts within the frame of a field do what the field itself does.
  const boxes = new Set(
    items.flatMap(({ element }) => (element.matches(FIELDS) && boxOf(element)) || []),
  )
  const isPart = (element) => [...upFrom(element)].slice(0, 6).some((at) => boxes.has(at))
  const isOnField = (item) => item.text === '' && liesOnField(item.element)
  return items
    .filter((item) => item.role !== 'clickable' || !(isPart(item.element) || isOnField(item)))
    .filter((item, at, all) => !isUnder(item, all[at + 1]) && !isUnder(item, all[at - 1]))
}

export const wordsOf = ({ element, text }) =>
  text || (element.matches(FIELDS) ? '' : textOf(element))
