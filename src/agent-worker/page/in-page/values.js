import {
  captionOf,
  hasCaption,
  isIconWord,
  isSecret,
  listFrameOf,
  parentOf,
  textOf,
} from './controls.js'
import {
  FIELDS,
  childrenOf,
  isChoice,
  isDrawnByLabel,
  isElement,
  isFile,
  isPainted,
  isTypedHere,
  tidy,
  upFrom,
  usedIn,
} from './drawn.js'
import { isDrawnList } from './kinds.js'
import { isKnob } from './knobs.js'
import { levelOf } from './levels.js'
import { filesIn } from './pictures.js'
import { numberOf } from './references.js'
import { isSegmented } from './segments.js'
import { tagsBeside } from './tags.js'
import { REMOVES } from './wording.js'

const MARKED =
  /(?<![-_ ](un|not?|non))(^|[-_ ])(is-)?(active|checked|selected|sel|current|cur|chosen|picked|on)($|[-_ ])/i

/** What stands in a field only as long as nothing has been chosen. */
export const PROMPT =
  /^[-—\s]*(?!.*(上传|文件|附件|图片))(请|选择|输入|点击|可多选|(最多|至多|未|待|去|必)可?(选|填|设置|完善)|(please )?(select|choose|enter)\b|如[:：]|例如)/i

/** Component libraries draw the frame beside the field, over the whole box. */
function isFrameOf(part, box) {
  const [own, whole] = [part.getBoundingClientRect(), box.getBoundingClientRect()]
  const isWhole = Math.abs(own.width - whole.width) < 3 && Math.abs(own.height - whole.height) < 3
  return isWhole && isPainted(part) && !part.querySelector('*')
}

export const isFramed = (box) =>
  isPainted(box) || [...box.children].some((one) => isFrameOf(one, box))

/** Lists of several choices write them over a field that stays empty, in a layer of its own. */
function isOverlaid(box, field) {
  if (!field.readOnly || field.value !== '' || !isPainted(field)) return false
  const own = field.getBoundingClientRect()
  const { width, height } = box.getBoundingClientRect()
  const isOver = (one) =>
    !one.contains(field) && textOf(one) !== '' && isMiddleIn(one.getBoundingClientRect(), own)
  const isSame = Math.abs(width - own.width) < 4 && Math.abs(height - own.height) < 8
  return isSame && [...box.children].some(isOver)
}

/** The frame drawn around a field, which often shows what was chosen beside the field itself. */
export function boxOf(field) {
  const own = field.getBoundingClientRect()
  const frame = listFrameOf(field)
  if (frame && frame.getBoundingClientRect().height <= Math.max(60, own.height * 3)) return frame
  for (const at of upFrom(parentOf(field))) {
    const { height } = at.getBoundingClientRect()
    const isRow = usedIn(at).length > 1 || height > Math.max(60, own.height * 3)
    // The lines of a table are no frame of a field: a cell may hold its hint, too.
    if (isRow || at.matches('td, th')) return null
    if (isFramed(at) || isOverlaid(at, field)) return at
    if (hasCaption(at)) return null
  }
  return null
}

/** What can be read in a node; within a frame, without what opens beside it. */
export function shownIn(node, frame) {
  if (node.nodeType === Node.TEXT_NODE) return tidy(node.data)
  if (!isElement(node) || isIconWord(node)) return ''
  const hasBox = getComputedStyle(node).display !== 'contents'
  if (hasBox && !node.checkVisibility({ opacityProperty: true, visibilityProperty: true }))
    return ''
  const own = node.getBoundingClientRect()
  if (frame && own.width > 0 && !isMiddleIn(own, frame)) return ''
  // For machines that read aloud.
  if (own.width === 1 && own.height === 1) return ''
  return tidy([...childrenOf(node)].map((one) => shownIn(one, frame)).join(' '))
}

export const isMiddleIn = (own, whole) => {
  const [x, y] = [own.x + own.width / 2 - whole.x, own.y + own.height / 2 - whole.y]
  return x >= 0 && y >= 0 && x <= whole.width && y <= whole.height
}

/** What is drawn behind a value, such as an arrow or a tick, is no part of it. */
export const withoutSigns = (said) =>
  said.replace(/(\s[^\p{L}\p{N}]+|[\p{So}\p{Co}›»❯﹀])$/u, '').trim()

/** Rows of phones' forms carry their caption within themselves; it is no value, and neither is a prompt. */
export function withoutCaption(said, element) {
  // A label that stands for a list holds both.
  const caption = isDrawnByLabel(element) ? '' : captionOf(element)
  const rest = caption ? said.split(caption).findLast((part) => part.trim() !== '') : said
  return !rest || PROMPT.test(rest.trim()) ? '' : withoutSigns(rest)
}

/** How much of a colour there is to be seen on paper. */
function strengthOf(colour) {
  const [red, green, blue, alpha = 1] = (colour.match(/[\d.]+/g) ?? [0, 0, 0, 0]).map(Number)
  const [least, most] = [Math.min(red, green, blue), Math.max(red, green, blue)]
  return alpha * (4 * (most - least) + 255 - most)
}

const PALE = 0.7

/** A prompt in whatever words is paler than what one types in its place. */
function isPrompt(box, field) {
  const inkOf = (one) => strengthOf(getComputedStyle(one).color)
  const isWritten = (one) => [...one.childNodes].some(({ data = '' }) => SPEAKS.test(data))
  const parts = [...box.querySelectorAll('*')].filter((one) => isWritten(one) && textOf(one) !== '')
  return parts.length > 0 && parts.every((one) => inkOf(one) < PALE * inkOf(field))
}

const prompts = new WeakMap()

/** What a list has said before anything was chosen there. */
export function promptOf(field) {
  const box = field.matches('[role=combobox]') && boxOf(field)
  if (box && isPrompt(box, field)) prompts.set(field, shownIn(box))
  return prompts.get(field) ?? ''
}

/** What was entered before may stand beside its field, each with a sign that takes it out again. */
function entriesBeside(field, box) {
  const isSign = (one) =>
    REMOVES.test(textOf(one)) || (textOf(one) === '' && one.matches('svg, i, img, button'))
  const around = [...box.querySelectorAll('*')].filter(isSign).map(parentOf)
  const entries = around.filter((one) => one !== box && textOf(one) && !one.contains(field))
  const isCross = /^[×✕✖✗╳]\s*|\s*[×✕✖✗╳]$/g
  return [...new Set(entries)].map((one) => tidy(shownIn(one).replace(isCross, '')))
}

/** The first option of a list, such as 年, only says what to choose. */
export const isUnchosen = (element) =>
  element.localName === 'select' && !element.multiple && element.value === ''

export function valueOf(element) {
  if (isSecret(element)) return element.value || element.textContent ? '[密码]' : ''
  if (element.localName === 'select') {
    return [...element.selectedOptions].map(({ text }) => tidy(text)).join('、')
  }
  if (isFile(element)) return filesIn(element)
  if (isChoice(element)) return ''
  if (!element.matches(FIELDS)) {
    if (isSegmented(element)) return /\d/.test(textOf(element)) ? textOf(element) : ''
    if (element.isContentEditable) return tidy(element.innerText)
    if (isDrawnList(element)) {
      return withoutCaption(shownIn(element, element.getBoundingClientRect()), element)
    }
    if (isTypedHere(element)) return textOf(element)
    if (isKnob(element)) return String(levelOf(element) ?? '')
    return element.getAttribute('aria-valuetext') ?? element.getAttribute('aria-valuenow') ?? ''
  }
  if (element.value) return element.value
  const box = boxOf(element)
  const isList =
    element.readOnly ||
    element.matches('[role=combobox], [type=search]') ||
    box?.querySelector('[class*=tag], [class*=chip], [class*=selected]')
  // Over others lie hints, units and counts.
  const entries = box ? entriesBeside(element, box).join('、') : ''
  const shown = entries || (box && isList && !isPrompt(box, element) ? shownIn(box) : '')
  const around = parentOf(element)
  const isBeside = !shown && element.matches('[role=combobox]') && !isPrompt(around, element)
  const beside = isBeside ? textOf(around) : ''
  const tags = tagsBeside(element).map(({ text }) => text)
  return withoutCaption(shown || beside, element) || tags.join('、')
}

/** How something looked before it was pressed, by its number; some pages tell it by nothing but colours. */
const looksBefore = new Map()

const SPEAKS = /[\p{L}\p{N}]/u
const LOOK = ['backgroundColor', 'borderTopColor', 'color', 'fontWeight', 'boxShadow']

/** All that is drawn for the same words, such as the circle before them. */
function wholeOf(element) {
  const text = textOf(element)
  const others = [...upFrom(element)].slice(0, 5)
  const end = text ? others.findIndex((one) => textOf(one) !== text) : 1
  return others.at((end < 0 ? others.length : end) - 1) ?? element
}

/** Its class, the picture that it shows, or the word that an icon is drawn by. */
const drawingOf = (element) =>
  [
    element
      .getAttribute('class')
      ?.replace(/\S*(focus|hover)\S*/g, '')
      .trim(),
    element.getAttribute('d') ?? element.getAttribute('src') ?? element.getAttribute('fill'),
    isIconWord(element) && element.textContent,
  ].join(' ')

function lookOf(element) {
  const around = [...upFrom(element)].slice(0, 3)
  const whole = wholeOf(element)
  const styles = around.flatMap((one) => LOOK.map((name) => getComputedStyle(one)[name]))
  const inside = [...around, ...whole.querySelectorAll('*')].map(drawingOf)
  const marks = ['::before', '::after'].map((one) => getComputedStyle(element, one).content)
  return [...styles, ...inside, ...coversOf(element), ...marks, textOf(element)].join()
}

/** Stars are often gilded by a second row, laid over the first as far as was chosen. */
function coversOf(element) {
  const row = SPEAKS.test(textOf(element)) ? undefined : [...upFrom(element)][3]
  const isRow = row && row.getBoundingClientRect().height < 60
  return isRow ? [...row.querySelectorAll('[style]')].map((one) => one.getAttribute('style')) : []
}

/** How much colour a thing has: what is on is more vivid, or darker, than what is off. */
export function vividnessOf(element) {
  // A star may be a sign of a font.
  const isSign = textOf(element) !== '' && !SPEAKS.test(textOf(element))
  const colours = [element, ...element.querySelectorAll('*')].map((one) => {
    const { backgroundColor, color, fill } = getComputedStyle(one)
    return one.matches('svg *') ? fill : isSign ? color : backgroundColor
  })
  return colours.reduce((sum, colour) => sum + strengthOf(colour), 0)
}

export function noteLook(element) {
  const number = numberOf(element)
  if (looksBefore.has(number) || isMarked(element)) return
  const [look, vividness, said] = [lookOf(element), vividnessOf(element), textOf(element)]
  looksBefore.set(number, { look, vividness, said, wasOn: false })
}

const isCalledOn = (one) =>
  MARKED.test(one.getAttribute('class') ?? '') || one.ariaSelected === 'true'

/** The class often tells which one is chosen, on any of the layers that are drawn for its words. */
function hasMark(element) {
  const text = textOf(element)
  const isLayer = (one) => isCalledOn(one) && textOf(one) === text
  if (text && [...element.querySelectorAll('*')].some(isLayer)) return true
  for (const at of upFrom(element)) {
    if (textOf(at) !== text) return false
    if (isCalledOn(at)) return true
  }
  return false
}

/** Whether something is chosen: by its mark, or else by how it looked before it was pressed. */
export function isMarked(element) {
  if (hasMark(element)) return true
  const before = looksBefore.get(numberOf(element))
  const isChanged = before !== undefined && before.look !== lookOf(element)
  // What has lost its colour or its mark had been on; the pointer colours things, too.
  if (isChanged && !element.matches(':hover')) {
    const isShorter = textOf(element).length < before.said.length
    before.wasOn = isShorter || vividnessOf(element) < before.vividness
  }
  return before !== undefined && isChanged !== before.wasOn
}

/** Whether what is drawn for a box alone is called so. */
export const isDrawnOn = (box) =>
  [...upFrom(box)]
    .slice(0, 4)
    .filter((at) => usedIn(at).length <= 1)
    .some((at) => MARKED.test(at.getAttribute('class') ?? ''))

const BOXES = 'input[type=checkbox], input[type=radio], [aria-checked]:not([role=treeitem])'

const ROWS = 'tr, [role=row]'

/** In a table the only box of a row is for all of it. */
function boxOfRow(element) {
  const [only, ...others] = element.closest(ROWS)?.querySelectorAll(BOXES) ?? []
  return others.length === 0 ? only : undefined
}

/** The box that an option is ticked by. */
export const tickBoxOf = (element) =>
  element.closest(BOXES) ?? element.querySelector(BOXES) ?? boxOfRow(element)

/** How the box of an option stands; null where it has none, or its list has closed. */
export function isTicked(element) {
  const box = tickBoxOf(element)
  if (!box || !element.checkVisibility()) return null
  return isChoice(box) ? box.checked : box.ariaChecked === 'true'
}

const STAR = /^"\s*[*＊✱]\s*"$/
const MOST_PARTS = 40
const MOST_AROUND = 7

/** Many sites say by nothing but a star of their style what they can't do without. */
export function isStarred(field) {
  const isOther = (one) => one !== field && !(isChoice(one) && isChoice(field))
  const isStar = (one) =>
    ['::before', '::after'].some((side) => STAR.test(getComputedStyle(one, side).content))
  for (const at of [...upFrom(parentOf(field))].slice(0, MOST_AROUND)) {
    if (usedIn(at).some(isOther)) return false
    if ([at, ...at.querySelectorAll('*')].slice(0, MOST_PARTS).some(isStar)) return true
  }
  return false
}

/** How long a text is to be, where its field says so only as long as it is empty. */
function lengthFor(element) {
  const said = /(\d+)\s*[-~—–至到]\s*(\d+)\s*个?字/.exec(element.getAttribute('placeholder') ?? '')
  return said && `${said[1]}-${said[2]}字`
}

/** What the browser itself insists on, which nobody sees before they have typed something else. */
const TAKES = { date: '日期', month: '年月', url: '网址' }
/** What the page would have the browser fill in of its visitor's own. */
const OWN = { name: '本人姓名', email: '本人邮箱', tel: '本人手机号' }

/** By the browser itself, as the form is sent. */
const wouldBeRefused = (element) =>
  element.matches('input') &&
  element.value !== '' &&
  element.form?.noValidate === false &&
  !element.validity.valid

/** A button that waits for an answer takes no other press; most show it by a sign that turns. */
const isBusy = (element) =>
  element.matches('button, [role=button]') &&
  (element.ariaBusy === 'true' ||
    /(^|[-_ ])loading($|[-_ ])/i.test(element.getAttribute('class') ?? ''))

export function statesOf(element, role) {
  const says = (name) => element.getAttribute(`aria-${name}`) === 'true'
  const isOn = isChoice(element) ? element.checked : says('checked') || says('pressed')
  return [
    (element.matches(':disabled') || says('disabled') || isBusy(element)) && 'disabled',
    (element.required || says('required') || (element.matches(FIELDS) && isStarred(element))) &&
      'required',
    isOn && 'checked',
    (says('selected') || (role === 'clickable' && isMarked(element))) && 'selected',
    says('expanded') && 'expanded',
    wouldBeRefused(element) && 'invalid',
    lengthFor(element),
    role === 'textbox' && (OWN[element.autocomplete] ?? TAKES[element.type]),
  ].filter(Boolean)
}
