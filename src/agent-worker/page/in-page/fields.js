import { FIELDS, fieldsIn, frameOf, isChoice, tidy } from './drawn.js'
import { find } from './reading.js'
import { valueOf } from './values.js'
import { plain } from './wording.js'

/** A list may keep the field to search by within itself. */
const typedInto = (element) =>
  element.matches(FIELDS) || element.isContentEditable
    ? element
    : (fieldsIn(element).find((one) => !isChoice(one)) ?? element)

export function enter(ref) {
  const element = typedInto(find(ref))
  if (element.readOnly) return false
  const { top, bottom } = element.getBoundingClientRect()
  const { innerHeight: height } = element.ownerDocument.defaultView
  if (top < 60 || bottom > height - 60) {
    element.scrollIntoView({ block: 'center', behavior: 'instant' })
  }
  if (frameOf(element)) element.ownerDocument.defaultView.focus()
  element.focus({ preventScroll: true })
  if (element.matches('input, textarea')) element.select()
  else {
    const range = element.ownerDocument.createRange()
    range.selectNodeContents(element)
    const selection = element.ownerDocument.getSelection()
    selection.removeAllRanges()
    selection.addRange(range)
  }
  return element.getRootNode().activeElement === element
}

export function isEntered(ref) {
  const element = find(ref)
  return element.contains(element.getRootNode().activeElement)
}

/** Old calendars stand in a frame, and take a year only once its field is left; others close then. */
export function leaveInFrame(ref) {
  const element = find(ref)
  if (frameOf(element)) element.blur()
}

/** As if nothing had been typed. */
export function clear(ref) {
  if (enter(ref)) find(ref).ownerDocument.execCommand('delete')
}

export const selectAll = (ref) => find(ref).ownerDocument.execCommand('selectAll')

const pause = () => new Promise((resolve) => setTimeout(resolve, 20))

/** Answers whether the page has done it in its own way. */
const isTakenOver = (element, inputType, data) =>
  !element.dispatchEvent(
    new InputEvent('beforeinput', {
      inputType,
      data,
      bubbles: true,
      cancelable: true,
      composed: true,
    }),
  )

/**
 * Editors that draw a document of their own lose what is written into their page without a word to them.
 * Answers whether this is one, and has taken the text.
 */
export async function dictate(ref, text) {
  const element = find(ref)
  for (const [at, line] of text.split('\n').entries()) {
    if (at > 0) isTakenOver(element, 'insertParagraph', null)
    await pause()
    if (line && !isTakenOver(element, 'insertText', line)) return false
    await pause()
  }
  return true
}

/** For texts that the keyboard does not reach, as those of an editor within a frame. */
export function write(ref, text) {
  const { ownerDocument } = find(ref)
  return ownerDocument.execCommand('insertText', false, text)
}

function tell(element) {
  element.dispatchEvent(new Event('input', { bubbles: true, composed: true }))
  element.dispatchEvent(new Event('change', { bubbles: true }))
}

/** Within a picker the keyboard stays where it is: the picker may close without it. */
export function setNative(ref, value, isWithin = false) {
  const element = find(ref)
  const before = element.value
  if (!isWithin) element.focus({ preventScroll: true })
  element.value = value
  const { rangeUnderflow, rangeOverflow } = element.validity
  if (rangeUnderflow || rangeOverflow) {
    element.value = before
    throw new Error(`网页只接受 ${element.min || '…'} 至 ${element.max || '…'}`)
  }
  tell(element)
  if (!isWithin) element.blur()
  return element.value
}

/** Chooses by the texts that the page shows, or by the values behind them. */
export function choose(ref, wanted) {
  const element = find(ref)
  const offered = [...element.options].filter((option) => !option.matches(':disabled'))
  const pick = (one) =>
    offered.find((option) => plain(option.text) === plain(one)) ??
    offered.find(({ text }) => /^\d{1,2}$/.test(one) && parseInt(text, 10) === Number(one)) ??
    offered.find((option) => option.value === one)
  const chosen = wanted.map(pick)
  if (chosen.includes(undefined)) {
    const texts = offered.map(({ text }) => tidy(text)).filter(Boolean)
    throw new Error(`没有这个选项，可选：${texts.slice(0, 60).join('、')}`)
  }
  element.focus({ preventScroll: true })
  for (const option of element.options) option.selected = chosen.includes(option)
  tell(element)
  element.blur()
  return valueOf(element)
}
