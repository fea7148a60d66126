import { placeOf } from './boxes.js'
import { captionOf, isSecret, parentOf, textOf } from './controls.js'
import { FIELDS, fieldsIn, isChoice, tidy, upFrom, usedIn } from './drawn.js'
import { formatAbove, hasFormat } from './formats.js'
import { cellOf } from './grids.js'
import { sayingsIn } from './hearing.js'
import { isDrawnList, roleOf } from './kinds.js'
import { fieldName, listName, optionsOf } from './names.js'
import { hiddenBoxOf } from './questions.js'
import { fieldAsRead, find, nameAsRead, questionAsRead } from './reading.js'
import { numberOf } from './references.js'
import { placeIn } from './rows.js'
import { isSegmented, segmentedIn } from './segments.js'
import { isPaintedSwitch, isSwitchedOn } from './switches.js'
import { isTransfer } from './transfers.js'
import { PROMPT, boxOf, isMarked, valueOf } from './values.js'

const NATIVE_VALUES = /^(date|datetime-local|month|week|time|color)$/

const DATE =
  /日期|时[间段]|年月|年份|季度|有效期|生日|出生|毕业|入学|date|time|yyyy|birth|\d{4}-\d/i

const hasOwnName = (element) =>
  (element.matches(FIELDS) && !/^(button|submit|reset)$/.test(element.type)) ||
  element.isContentEditable ||
  isSegmented(element) ||
  roleOf(element, false) === 'slider' ||
  isDrawnList(element)

/** Fonts of icons draw the mark before a word. */
const withoutIcons = (name) => name.replace(/\p{Co}/gu, '').trim()

const spokenName = (element) =>
  cellOf(element)?.name ??
  (hasOwnName(element)
    ? fieldName(element)
    : listName(element, textOf(element) || tidy(element.value)).slice(0, 40) || captionOf(element))

export const isOn = (element) => {
  // Within the label of a box it does what the box does.
  const box = element.matches('input') ? element : element.closest('label')?.control
  if (box && isChoice(box)) return box.checked
  const isChecked = hiddenBoxOf(element)?.checked || element.getAttribute('aria-checked') === 'true'
  const isPaintedOn = element.ariaChecked === null ? isSwitchedOn(element) : undefined
  return isPaintedOn ?? (isChecked || isMarked(element))
}

const isTickable = (element) =>
  element.matches(
    'input[type=checkbox], input[type=radio], [role=checkbox], [role=radio], [role=switch]',
  ) || isPaintedSwitch(element)

function kindOf(element) {
  if (element.matches('input[type=file]')) return 'file'
  if (isTickable(element)) return 'choice'
  if (element.localName === 'select') return 'select'
  if (isTransfer(element)) return 'transfer'
  if (isSegmented(element)) return 'segments'
  if (element.localName === 'input' && NATIVE_VALUES.test(element.type)) return 'native'
  if (element.isContentEditable) return 'rich'
  if (roleOf(element, false) === 'slider') return 'slider'
  if (!element.matches('input, textarea')) return 'list'
  if (/^(submit|button|reset|image)$/.test(element.type)) return 'list'
  return element.readOnly ? 'list' : 'text'
}

const TAGS = /(^|[-_ ])(input)?(tags?|chips?)(input)?([-_ ]|$)/i

/** Keeps several words, each by itself. */
const takesTags = (element) =>
  [...upFrom(element)].slice(0, 5).some((at) => TAGS.test(at.getAttribute('class') ?? ''))

const ENDS = /开始|起始|结束|截止|start|end|begin/i

const isTimely = (field) =>
  DATE.test(`${field.placeholder} ${captionOf(field)}`) || ENDS.test(field.placeholder)

/** Two dates, each with a caption of its own, are no time with a start and an end. */
const belongTogether = (first, second) =>
  captionOf(first) === captionOf(second) ||
  [first, second].every((field) => ENDS.test(`${field.placeholder} ${captionOf(field)}`))

/** What stands between a start and an end may pass for the caption of the end: "月 至". */
const LEADS_ON = /^[月日]?\s*[至到~～—–-]/

const isOfYears = (list) => optionsOf(list)?.some((text) => /^(19|20)\d\d年?$/.test(text))

/** The lists of the years where a row has some for a start and for an end: 年 月 至 年 月. */
function yearsAround(list) {
  for (const at of [...upFrom(list)].slice(1, 5)) {
    const years = usedIn(at).filter(isOfYears)
    if (years.length < 2) continue
    const isLow = at.getBoundingClientRect().height < 80
    const [first, second, ...others] = years
    const isTime = belongTogether(first, second) || LEADS_ON.test(captionOf(second))
    return isTime && isLow && others.length === 0
      ? years.map((one) => String(numberOf(one)))
      : undefined
  }
  return undefined
}

/** Two fields that share one frame, as the start and the end of a time do. */
function pairOf(element) {
  if (element.localName === 'select') return yearsAround(element)
  const isDivided = isSegmented(element)
  if (!isDivided && !element.matches('input')) return undefined
  for (const at of [...upFrom(element)].slice(1, 5)) {
    const all = isDivided ? segmentedIn(at) : fieldsIn(at)
    // A box beside them says that the time goes on.
    const fields = all.filter((field) => field.type !== 'hidden' && !isChoice(field))
    if (fields.length > 2) return undefined
    if (fields.length < 2) continue
    const [first, second] = fields
    const isRange = first.type === second.type
    const isLow = at.getBoundingClientRect().height < 80
    const isTime = (isDivided || fields.every(isTimely)) && belongTogether(first, second)
    return isRange && isLow && isTime ? fields.map((field) => String(numberOf(field))) : undefined
  }
  return undefined
}

const PARTS = ['年', '月', '日']
const IS_PART = /^(请?选择)?\s*(年|月|日|\d{1,4}(年|月|日)?)份?$/

const HAS_UNIT = / [年月日]$/

/** Fields or drawn lists for the year, the month and the day of one date: this one, and those that follow it. */
function partsFrom(element) {
  const around = [...upFrom(element)].slice(1, 6).find((at) => usedIn(at).length > 1)
  const lists = around ? usedIn(around) : []
  const isPart = (one) =>
    IS_PART.test(valueOf(one) || one.placeholder) || HAS_UNIT.test(captionOf(one))
  if (lists.length > PARTS.length || !lists.every(isPart)) return []
  return lists
    .map((one, at) => ({ ref: String(numberOf(one)), unit: PARTS[at] }))
    .slice(lists.indexOf(element))
}

const NEAR = 24
const MOST_TEXTS = 12

/** The next word before or behind a field that is written right beside it, on its own line. */
function wordBeside(field, way) {
  const own = placeOf(field)
  const walker = document.createTreeWalker(field.getRootNode(), NodeFilter.SHOW_TEXT)
  walker.currentNode = field
  const range = new Range()
  for (let texts = 0; texts < MOST_TEXTS && walker[way](); texts++) {
    const text = tidy(walker.currentNode.textContent)
    range.selectNodeContents(walker.currentNode)
    const { x, y, width, height } = range.getBoundingClientRect()
    if (!/[\p{L}\p{N}]/u.test(text) || width === 0) continue
    const gap = way === 'nextNode' ? x - own.x - own.width : own.x - x - width
    const isLevel = Math.abs(y + height / 2 - own.y - own.height / 2) < own.height / 2
    const words = text.split(' ').filter((word) => /[\p{L}\p{N}]/u.test(word))
    return isLevel && Math.abs(gap) < NEAR ? words.at(way === 'nextNode' ? 0 : -1) : ''
  }
  return ''
}

/** "期望月薪（元）", "单位：元" */
const UNIT = /(?:[（(]|单位[:：]\s*)([^）)]+)[）)]?[\s:：*]*$/

const unitIn = (said) => UNIT.exec(said ?? '')?.[1] ?? ''

/** What a page has written around a field already: a prefix, and units. */
function besideOf(field) {
  const units = [captionOf(field), field.placeholder].map(unitIn)
  return {
    before: wordBeside(field, 'previousNode'),
    units: [wordBeside(field, 'nextNode'), ...units],
  }
}

const LONGEST_HINT = 120

/** All that is written around a field alone: how a date is to look, or what a key is good for. */
function hintAround(field) {
  // The start and the end of a time share their hint.
  const isOwn = (one) =>
    one === field || (one.type === field.type && captionOf(one) === captionOf(field))
  const alone = [...upFrom(parentOf(field))].slice(0, 3).filter((at) => usedIn(at).every(isOwn))
  return alone.map(textOf).findLast((said) => said.length < LONGEST_HINT) ?? ''
}

/** What rows are called that have asked to choose something behind their own caption. */
const calledCells = new Set()

/** Rows of phones' forms that are buttons hold their caption, and behind it what was chosen. */
function headOf(element) {
  const [head, next] = element.matches(FIELDS) ? [] : sayingsIn(element)
  const name = element.classList[0]
  if (head && next && PROMPT.test(next.text)) calledCells.add(name)
  return head && calledCells.has(name) && head.text !== textOf(element) ? head.text : ''
}

/** What has gone from sight, and signs such as a star, go by what they were read as. */
const isKnownByName = (element) =>
  !element.checkVisibility() || /^[★☆✩✪⭐\p{Co}]$/u.test(textOf(element))

export function control(ref) {
  const element = find(ref)
  const kind = kindOf(element)
  const hints = [element.placeholder, captionOf(element), boxOf(element)?.getAttribute('class')]
  const hint = kind === 'text' ? hintAround(element) : ''
  const isLine = kind !== 'rich' && element.localName !== 'textarea'
  const isDate = isLine && DATE.test(hints.filter(Boolean).join(' '))
  const own = [hint, captionOf(element)].find(hasFormat)
  const isWritten = isDate && kind === 'text' && !element.placeholder
  const format = own ?? (isWritten ? formatAbove(element) : '')
  return {
    kind,
    type: element.type ?? '',
    name: (isKnownByName(element) && nameAsRead(ref)) || withoutIcons(spokenName(element)),
    /** By that its page asks for it. */
    caption: fieldAsRead(ref) || headOf(element),
    question: questionAsRead(ref),
    value: valueOf(element),
    /** How many letters it takes. */
    room: element.maxLength > 0 ? element.maxLength : null,
    isOn: isOn(element),
    isRadio: element.matches('input[type=radio], [role=radio]'),
    isSecret: element.matches(FIELDS) && isSecret(element),
    isOff: element.matches(':disabled') || element.getAttribute('aria-disabled') === 'true',
    /** A list that also takes typed words, to search by. */
    isCombined:
      element.matches('[role=combobox], [aria-autocomplete], [aria-haspopup]') ||
      Boolean(element.closest('[role=combobox]')),
    takesTags: kind === 'text' && takesTags(element),
    isDate,
    example: element.placeholder || (isDate && format) || '',
    hint,
    beside:
      element.localName === 'input' && kind !== 'slider'
        ? besideOf(element)
        : { before: '', units: [unitIn(captionOf(element))] },
    place: placeIn(element),
    parts: element.matches('input') ? partsFrom(element) : [],
    pair: /text|list|segments|native|select/.test(kind) ? pairOf(element) : undefined,
  }
}
