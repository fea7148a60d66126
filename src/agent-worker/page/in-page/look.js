import { isIconWord, parentOf, saysStates, textOf } from './controls.js'
import {
  FIELDS,
  NATIVE,
  SMALLEST,
  childrenOf,
  documentIn,
  drawnFor,
  fieldsIn,
  hasSize,
  isChoice,
  isDrawnByLabel,
  isDrawnForBox,
  isElement,
  isFile,
  isHiddenChoice,
  isPainted,
  isSeen,
  isTouchable,
  isTypedHere,
  rootOf,
  tidy,
  upFrom,
} from './drawn.js'
import { isWholeRole, roleOf } from './kinds.js'
import { isKnob, isPartOf } from './knobs.js'
import { isSegmented } from './segments.js'
import { opensSheet } from './sheet-rows.js'
import { isPaintedSwitch } from './switches.js'
import { boxOf, isMiddleIn } from './values.js'

const NOTHING = 'script, style, noscript, template, head, option, datalist'

const LONGEST_CHOICE = 24
const FAR = 2000
/** Their frames are drawn by the browser. */
const TYPED = 'input:not([type=checkbox], [type=radio], [type=file]), select, textarea'
const PARTS = `${NATIVE}, svg, img, canvas, iframe, slot, [role], [tabindex], [contenteditable]`

const hasHand = (node) => getComputedStyle(node).cursor === 'pointer' || isTouchable(node)

/** The cell of a table is only the ground of the circle that is drawn and pressed in it. */
const holdsHand = (node) => !hasHand(node) && [...node.querySelectorAll('*')].some(hasHand)

/** Nothing is to be told apart in it: it is empty, or painted in layers, as a switch is. */
function hasNoParts(node) {
  if (node.matches('iframe, frame, slot') || rootOf(node)) return false
  if (![...childrenOf(node)].some(isElement)) return true
  if ([...childrenOf(node)].some((one) => isElement(one) && isKnob(one))) return false
  const isLayered = !node.querySelector(PARTS) && node.querySelectorAll(':empty').length <= 2
  return isLayered && isPainted(node) && !holdsHand(node)
}

/** Icons are laid over the field that they belong to. */
function liesOnField(icon) {
  const around = [...upFrom(icon)].slice(1, 4).find((at) => fieldsIn(at).length > 0)
  const [field, ...others] = around ? fieldsIn(around) : []
  if (!field || isFile(field) || others.length > 0) return false
  return isMiddleIn(icon.getBoundingClientRect(), field.getBoundingClientRect())
}

const isIcon = ({ role, text, element }) => role === 'clickable' && !text && !textOf(element)

function isBehindText(node, area) {
  const range = new Range()
  range.setStart(area, 0)
  range.setEndBefore(node)
  return tidy(range.toString()) !== ''
}

/** How many of the same stand side by side, each for itself: stars and the like. */
const rowOf = (icon) =>
  Math.max(
    ...[...upFrom(icon)].slice(0, 3).map((at) => {
      const all = [...(at.parentElement?.children ?? [])]
      return textOf(at) ? 0 : all.filter(({ className }) => className === at.className).length
    }),
  )
const isOfRow = (icon) => rowOf(icon) > 3
/** Stars whose page listens to them from afar are known by their number alone. */
const isStar = (icon) => icon.localName === 'svg' && [5, 10].includes(rowOf(icon))

/** Of icons in layers, such as a star and its golden half, the largest one counts, or the last. */
function withoutLayers(items) {
  const icons = items
    .filter(isIcon)
    .map((item) => ({ item, place: item.element.getBoundingClientRect() }))
    // What lies over the whole page belongs to none of them.
    .filter(({ place }) => place.width < innerWidth / 2 || place.height < innerHeight / 2)
  const isUnder = (own, at) =>
    icons.some(
      ({ place }, other) =>
        other !== at &&
        isMiddleIn(own, place) &&
        (own.width < place.width || (own.width === place.width && at < other)),
    )
  const under = new Set(icons.flatMap(({ item, place }, at) => (isUnder(place, at) ? item : [])))
  return items.filter((item) => !under.has(item))
}

/** The line under a knob and the number over it do nothing that the knob does not. */
function withoutRails(items) {
  const knobs = items.filter(({ role }) => role === 'slider')
  const isPart = ({ role, element }) =>
    role === 'clickable' && knobs.some((knob) => isPartOf(knob.element, element))
  return items.filter((item) => !isPart(item))
}

const USABLE = `${NATIVE}, [tabindex], [role=combobox]`

/** A drawn list may keep a field for machines out of sight; what is drawn beside it is used. */
function isStoodFor(field) {
  if (isChoice(field) || isFile(field)) return false
  const isUnseen = field.ariaHidden === 'true' || getComputedStyle(field).opacity === '0'
  const isMute = isUnseen && field.tabIndex < 0
  if (!isMute && isSeen(field)) return false
  const siblings = [...(field.parentElement?.children ?? [])].filter((one) => one !== field)
  return siblings.some(
    (one) =>
      one.checkVisibility() &&
      (one.matches(USABLE) || one.querySelector(USABLE) || (isMute && isTouchable(one))),
  )
}

/** Of two fields in one place only one takes what is typed: the other shows a hint. */
const isBehind = ({ element }, others) =>
  element.matches(TYPED) &&
  element.readOnly &&
  element.tabIndex < 0 &&
  others.some(
    ({ element: other }) =>
      other !== element &&
      other.matches('input, textarea') &&
      !other.readOnly &&
      isMiddleIn(other.getBoundingClientRect(), element.getBoundingClientRect()),
  )

/** A switch that is drawn over its hidden box, with the words for both of its states. */
function switchIn(node) {
  const [field, ...others] = node.childElementCount > 0 ? fieldsIn(node) : []
  if (!field?.matches('input[type=checkbox]') || others.length > 0) return null
  if (field.checkVisibility({ visibilityProperty: true, opacityProperty: true })) return null
  const said = textOf(node)
  return said && saysStates(said) && node.getBoundingClientRect().height < 60 ? field : null
}

/** Hidden where something else is drawn for them. */
const isDrawnOver = (field) => isChoice(field) || isFile(field) || field.type === 'range'

const holdsDrawn = (node) =>
  isDrawnByLabel(node) ||
  fieldsIn(node).some((one) => isDrawnOver(one) || (one.localName === 'input' && hasSize(node)))

/** The drawn box or circle may be a link without a word, in what answers to clicks for the real one. */
const isMarkOfBox = (link, area) =>
  Boolean(area) && area !== link && textOf(link) === '' && fieldsIn(area).some(isHiddenChoice)

const SPEAKS = /[\p{L}\p{N}]/u

const CLIPPED = /^rect\((0|1)px(, | )\1px|^inset\((50|100)%/

/** A sign drawn with the words of a hidden box is pressed with them. */
const isMarkOfWords = ({ element, text }) =>
  !SPEAKS.test(text || textOf(element)) &&
  isDrawnForBox(element) &&
  SPEAKS.test(textOf(parentOf(element)))

/** Closed menus, and links to skip by, are kept far beside the page or cut off. */
const isPutAway = (node, { position, clip, clipPath }) =>
  /absolute|fixed/.test(position) &&
  (node.getBoundingClientRect().right < -FAR || CLIPPED.test(clip) || CLIPPED.test(clipPath)) &&
  !fieldsIn(node).some(isDrawnOver) &&
  !isDrawnByLabel(node)

/** What a field has opened may begin over the field itself. */
const hangsOver = (node, { height }) =>
  node.getBoundingClientRect().height > height * 2 &&
  /absolute|fixed/.test(getComputedStyle(node).position)

const isOpen = (control) => control.ariaExpanded === 'true'

/** What a control opens may be a part of it in the document, but lies beside it. */
function hasLeft(node, control) {
  if (!control || !isOpen(control) || !hasSize(node)) return false
  return !isMiddleIn(node.getBoundingClientRect(), control.getBoundingClientRect())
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
    // With its label out of sight, too, it belongs to something that is closed.
    const isLabelled = isChoice(only) && [...only.labels].some((one) => !element.contains(one))
    const isDrawn = isFile(only) || isLabelled
    if (isDrawn && drawnFor(only).checkVisibility()) field(only, roleOf(only, false))
  }

  function visit(node, outer) {
    if (node.nodeType === Node.TEXT_NODE) {
      text(node, outer)
      return
    }
    if (!isElement(node) || node.matches(NOTHING)) return
    const around = hasLeft(node, outer.control) ? { element: node } : outer
    const style = getComputedStyle(node)
    if (style.display === 'none') {
      if (!around.control) hiddenFields(node)
      return
    }
    if (isPutAway(node, style)) return
    const role = roleOf(node, Boolean(around.control))
    const isField = node.matches(FIELDS)
    if (isField && isStoodFor(node)) return
    const drawnSwitch = around.control ? null : switchIn(node)
    if (isSegmented(node)) {
      field(node, 'textbox')
      return
    }
    if (isTypedHere(node) && hasSize(node)) {
      field(node, 'textbox')
      return
    }
    if (drawnSwitch) {
      field(drawnSwitch, 'switch')
      return
    }
    if (!isField && style.opacity === '0' && !holdsDrawn(node)) return
    const isHidden = style.visibility !== 'visible'
    const isArea = isTouchable(node) || opensSheet(node)
    const area = isArea ? node : around.area
    // A prompt over its field lets clicks through.
    const isSolid = style.pointerEvents !== 'none'
    const hand = isSolid ? style.cursor === 'pointer' || area : around.hand
    const reach = hand ? (around.reach ?? node) : undefined
    if (role === 'link' && isMarkOfBox(node, area)) return
    if (role && (!isHidden || isFile(node))) {
      field(node, role)
      if (isField || node.isContentEditable || isWholeRole(role)) return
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
      const whole = isArea ? around.area : (area ?? (isPainted(node) ? reach : undefined))
      const said = whole && !isBehindText(node, whole) ? textOf(whole) : ''
      const isPart = said !== '' && said.length < LONGEST_CHOICE && !isOfRow(node)
      const isHeld = hand || isStar(node) || isPaintedSwitch(node)
      const isFree = isHeld && !isHidden && !control && !label && !isPart && node.checkVisibility()
      if (isFree && width >= SMALLEST && height >= SMALLEST) field(node, 'clickable')
      return
    }
    if (control && !isOpen(control) && !node.querySelector(FIELDS)) return
    const inner = { element: node, hand, control, label, area, reach }
    for (const child of children) if (!isHidden || isElement(child)) visit(child, inner)
  }

  if (root) visit(root, { element: root })
  // Arrows and prompts within the frame of a field do what the field itself does; its list hangs out.
  const boxes = new Set(
    items.flatMap(({ element }) => (element.matches(FIELDS) && boxOf(element)) || []),
  )
  const isPart = (element) => {
    const path = [...upFrom(element)].slice(0, 6)
    const end = path.findIndex((at) => boxes.has(at))
    if (end < 0 || /^[-−－–+＋]$/.test(textOf(element))) return false
    const [own, whole] = [element, path[end]].map((one) => one.getBoundingClientRect())
    return isMiddleIn(own, whole) && !path.slice(0, end).some((at) => hangsOver(at, whole))
  }
  // So does what is drawn for a box out of sight.
  const drawn = new Set(
    items.flatMap(
      ({ element }) => (isChoice(element) && !isSeen(element) && drawnFor(element)) || [],
    ),
  )
  const isDrawing = (item) => isIcon(item) && [...upFrom(item.element)].some((at) => drawn.has(at))
  const isOnField = (item) =>
    isMarkOfWords(item) || (item.text === '' && (liesOnField(item.element) || isDrawing(item)))
  const shown = items
    .filter((item, at) => !isBehind(item, items.slice(Math.max(0, at - 2), at + 3)))
    .filter((item) => item.role !== 'clickable' || !(isPart(item.element) || isOnField(item)))
  return withoutLayers(withoutRails(shown))
}

export const wordsOf = ({ element, text }) =>
  text || (element.matches(FIELDS) ? '' : textOf(element))
