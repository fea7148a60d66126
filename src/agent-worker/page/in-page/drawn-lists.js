import { hasArrow } from './arrows.js'
import { captionBefore, parentOf, textBefore, textOf } from './controls.js'
import { FIELDS, isDrawnForBox, isTyped, upFrom } from './drawn.js'
import { numberOf } from './references.js'
import { isAmongFields, isGroup } from './sheet-rows.js'
import { isPaintedSwitch } from './switches.js'
import { PROMPT, isFramed, isStarred, shownIn, withoutCaption, withoutSigns } from './values.js'

const SPEAKS = /[\p{L}\p{N}]/u
/** Several choices may take two lines. */
const HIGHEST = 100
const NARROWEST = 80
const CONTROLS = /box|radio|switch|slider|spin|file/
/** Such a thing may have an arrow, and is no list that shows its choice. */
const OTHERS =
  'button, a:not([href^=javascript], [href="#"], :not([href])), li, td, th, nav, header, [role=button], [role=option], [role=tab]'

/** What frames are called that have asked to choose something: others like them are lists, too. */
const calledLists = new Set()
/** The same of rows that hold their own caption. */
const calledCells = new Set()

/** A message may begin like a list that asks, too: 请选择民族！ Nothing happens where that is pressed. */
function isList(frame, isPressable) {
  const name = frame.classList[0]
  if (isPressable && name && PROMPT.test(textOf(frame))) calledLists.add(name)
  return calledLists.has(name) || hasArrow(frame)
}

const ADDS = /^[^\p{L}]*(添加|新增|增加|再加|add)/iu
/** An entry that can be written anew is no list, though it may say 未填写 for its name; nor is the way to a next one. */
const EDITS = /^(编辑|修改|删除|移除)$/
const isEntry = (frame) =>
  ADDS.test(textOf(frame)) ||
  [...frame.querySelectorAll('*')].some((one) => EDITS.test(textOf(one)))

const isUnderlined = (box) => {
  const { content, borderBottomWidth } = getComputedStyle(box, '::before')
  return content !== 'none' && parseFloat(borderBottomWidth) > 0
}

/** The frame in which a list that the page draws itself shows what was chosen. */
function frameAround({ element, role }, fields) {
  for (const at of [...upFrom(element)].slice(0, 8)) {
    if (isAmongFields(at)) return at
    const { width, height } = at.getBoundingClientRect()
    const isOther = at.matches(OTHERS) || isGroup(at) || fields.some((field) => at.contains(field))
    if (height > HIGHEST || isOther) return null
    const isBox = width >= NARROWEST && (isFramed(at) || isUnderlined(at)) && !isDrawnForBox(at)
    if (isBox && !isEntry(at) && isList(at, role !== '' || at.querySelector('input') !== null))
      return at
  }
  return null
}

/** What stands in one row or column with a frame and is called as that is, the first of them first. */
function runAround(frame) {
  const isOther = (one) => one.className !== frame.className && SPEAKS.test(textOf(one))
  const all = [...(parentOf(frame)?.children ?? [])]
  const at = all.indexOf(frame)
  const start = all.slice(0, at).findLastIndex(isOther) + 1
  const end = all.findIndex((one, place) => place > at && isOther(one))
  const isSame = (one) => one.className === frame.className
  return { all: all.slice(start, end < 0 ? undefined : end).filter(isSame), next: all[end] }
}

/** Of lists side by side, such as those for province and city, all have the caption of the first. */
const captionOfList = (frame) => captionBefore(runAround(frame).all[0] ?? frame)

/** Phones show each saved entry of a section as a row that leads to it, and the way to a next one below. */
function savedEntry(frame, words) {
  const { next } = runAround(frame)
  if (words.length < 2 || !next || !ADDS.test(textOf(next))) return null
  const text = words
    .map((one) => one.text)
    .filter((one) => SPEAKS.test(one))
    .join(' ')
  const entry = { id: numberOf(frame), title: captionOfList(frame), text }
  return { role: 'clickable', name: text, entry }
}

/** Rows of a phone's form look like such a frame, but hold their caption themselves, before what was chosen. */
function isCell(frame, words) {
  const beside = [frame.previousElementSibling, frame.nextElementSibling].filter(Boolean)
  const isBelow = (one) => one.getBoundingClientRect().x === frame.getBoundingClientRect().x
  const isOfMany = beside.some((one) => one.className === frame.className && isBelow(one))
  const [, ...others] = words
  const name = frame.classList[0]
  const isAsking = others.some(({ text }) => PROMPT.test(text))
  if (name && isAsking) calledCells.add(name)
  return others.length > 0 && (isOfMany || isAsking || calledCells.has(name))
}

/** Once something was chosen in such a row, it is still the list that has asked for it. */
function listInCell(frame, [{ text }, next, ...others]) {
  if (!calledCells.has(frame.classList[0])) return null
  const value = withoutSigns([next, ...others].map((one) => one.text).join(' '))
  const name = captionBefore(next.item.element) || text
  return { name, value: PROMPT.test(value) ? '' : value }
}

/** Among the rows of a phone's form that are typed in, one that opens a sheet is a field before anything is chosen. */
function sheetIn(row, [{ item, text }, ...others]) {
  const caption = [...row.children].find((one) => one.contains(item.element))
  const apart = others.filter((one) => !caption?.contains(one.item.element))
  const value = withoutSigns(apart.map((one) => one.text).join(' '))
  return {
    name: apart.length === others.length && caption ? textOf(caption) : text,
    value: PROMPT.test(value) ? '' : value,
    states: isStarred(item.element) ? ['required'] : [],
  }
}

const HEADING = 'h1, h2, h3, h4, h5, h6, [role=heading]'

/** What stands right before a frame, however deep the frame lies. */
function partBefore(frame) {
  for (const at of [...upFrom(frame)].slice(0, 4)) {
    for (let near = at.previousSibling; near; near = near.previousSibling)
      if (SPEAKS.test(textOf(near))) return near
  }
  return null
}

const BESIDE_FORM = 'nav, header, aside, footer'

/** What narrows the page, or belongs to its frame, stands outside of the form that all else is typed in. */
function isOutOfForm(frame) {
  const all = [...frame.ownerDocument.querySelectorAll(FIELDS)]
  const [first, ...others] = all.filter((one) => isTyped(one) && one.checkVisibility())
  const isWhole = others.length > 0 && others.every(({ form }) => form && form === first.form)
  return frame.closest(BESIDE_FORM) !== null || (isWhole && !first.form.contains(frame))
}

const OPERATED = 'a, button, input, select, textarea, [tabindex], [role=button]'
/** What a part that folds out more of the page says. */
const FOLDS = /^(展开|收起|更多|查看|more\b|show\b)/i

/** Menus, trees, lists of jobs and parts that fold out are drawn like that, too; none of them has a caption of its own. */
function isInMenu(frame, frames) {
  if (calledLists.has(frame.classList[0])) return false
  const { all } = runAround(frame)
  const { y, height } = frame.getBoundingClientRect()
  const isApart = (one) => Math.abs(one.getBoundingClientRect().y - y) >= height / 2
  const caption = partBefore(all[0] ?? frame)
  const isOperated =
    caption?.querySelector?.(OPERATED) || frames.some((one) => caption?.contains(one))
  const isCaption = caption && !caption.matches?.(HEADING) && !isOperated
  return all.some(isApart) || !isCaption || FOLDS.test(textOf(frame)) || isOutOfForm(frame)
}

/** A list as it is read, by the words in its frame. */
function listIn(frame, words, frames) {
  if (isAmongFields(frame)) return sheetIn(frame, words)
  const entry = savedEntry(frame, words)
  if (entry) return entry
  if (isCell(frame, words)) return listInCell(frame, words)
  if (isInMenu(frame, frames)) return null
  const name = captionOfList(frame)
  const said = () => withoutCaption(shownIn(frame, frame.getBoundingClientRect()), frame)
  return name ? { name, value: said() } : null
}

const isSign = ({ role, text }, sign) => role === 'clickable' && sign.test(text)

/** A number between a minus and a plus is set by them. */
const isCounted = (items, at) =>
  /^\d+\D{0,2}$/.test(items[at].text) &&
  isSign(items[at - 1] ?? {}, /^[-−－–]$/) &&
  isSign(items[at + 1] ?? {}, /^[+＋]$/)

export const withCounts = (items) =>
  items.map((item, at) => {
    if (!isCounted(items, at)) return item
    const { element, text: value } = item
    return {
      element,
      text: '',
      role: 'spinbutton',
      list: { name: textBefore(items[at - 1].element), value },
    }
  })

/** Reads what lies in the frame of such a list as one field, which is used by its first word. */
export function withDrawnLists(items) {
  // The knob of a switch at the end of its row is no arrow.
  const isControl = ({ element, role, text }) =>
    CONTROLS.test(role) || (role === 'clickable' && !text && isPaintedSwitch(element))
  const fields = items.filter(isControl).map(({ element }) => element)
  const frames = new Map()
  const frameOf = new Map()
  const words = items.flatMap((item) => {
    const isWord = /^(clickable)?$/.test(item.role) && SPEAKS.test(item.text)
    const frame = isWord ? frameAround(item, fields) : null
    return frame ? { item, frame, text: item.text } : []
  })
  for (const { item, frame } of words) {
    if (!frames.has(frame)) {
      const own = words.filter((one) => one.frame === frame)
      // What was chosen stands behind the caption of its row.
      const shown = isCell(frame, own) ? own[1].item : item
      frames.set(frame, {
        shown,
        element: isAmongFields(frame) ? frame : shown.element,
        list: listIn(
          frame,
          own,
          words.map((one) => one.frame),
        ),
      })
    }
    if (frames.get(frame).list) frameOf.set(item, frame)
  }
  const isPart = ({ role, element }) =>
    role === 'clickable' && [...upFrom(element)].some((at) => frames.get(at)?.list)
  return items.flatMap((item) => {
    const frame = frameOf.get(item)
    if (!frame) return isPart(item) ? [] : item
    const { shown, element, list } = frames.get(frame)
    return shown === item ? { element, text: '', role: 'combobox', list } : []
  })
}
