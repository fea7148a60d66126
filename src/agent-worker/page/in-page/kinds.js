import { parentOf, textOf } from './controls.js'
import { NATIVE, isChoice, isDrawnByLabel, isSeen } from './drawn.js'
import { isKnob } from './knobs.js'
import { opensSheet } from './sheet-rows.js'

const ROLES =
  /^(textbox|searchbox|combobox|button|link|checkbox|radio|switch|spinbutton|slider|tab|menuitem|menuitemradio|menuitemcheckbox|option)$/

export const INPUTS = {
  checkbox: 'checkbox',
  radio: 'radio',
  file: 'file',
  range: 'slider',
  number: 'spinbutton',
  search: 'searchbox',
  submit: 'button',
  button: 'button',
  reset: 'button',
  image: 'button',
}

/** What such a thing holds is a part of it: a box shows whether it is chosen. */
export const isOptionRole = (role) => /option|menuitem/.test(role)
export const isWholeRole = (role) => isOptionRole(role) || /checkbox|radio/.test(role)

export const FIELD_ROLES = /slider|spinbutton|textbox|searchbox|combobox|switch/

/** Where a text with all its forms is written; in a frame that is the whole page. */
const isEditor = (element) =>
  element.isContentEditable &&
  (element.localName === 'body' || !parentOf(element)?.isContentEditable)

/** A button that opens something, and is called after words beside it, shows what was chosen. */
function isCaptioned(element) {
  if (!element.matches('button[aria-haspopup][aria-labelledby]') || !textOf(element)) return false
  const [first = ''] = element.getAttribute('aria-labelledby').split(/\s+/)
  const caption = element.getRootNode().getElementById?.(first)
  return Boolean(caption) && !element.contains(caption) && textOf(caption) !== ''
}

/** A button may stand for a list of the browser's own, out of sight beside it. */
function showsList(element) {
  const beside = element.localName === 'button' ? [...(parentOf(element)?.children ?? [])] : []
  const [list, ...others] = beside.filter(({ localName }) => localName === 'select')
  if (!list || others.length > 0) return false
  if (isSeen(list) && list.checkVisibility({ opacityProperty: true })) return false
  return textOf(element) === [...list.selectedOptions].map(({ text }) => text.trim()).join()
}

/** A list drawn as a button shows what was chosen; an arrow beside a field shows nothing. */
export const isDrawnList = (element) =>
  showsList(element) ||
  (element.matches('button[aria-haspopup]') && isDrawnByLabel(element)) ||
  isCaptioned(element) ||
  (element.matches('[role=combobox]:not(input), button[aria-haspopup=listbox]') &&
    textOf(element) !== '' &&
    !isShownList(element))

/** Wheels call themselves sliders, though their values can be read and chosen one by one. */
const isWheel = (element) =>
  element.matches('[role=slider][aria-orientation=vertical]') && textOf(element).includes(' ')

const HIGHEST_LIST = 120

/** A list that stands open may call itself one to be opened. */
const isShownList = (element) =>
  element.matches('[role=combobox]:not(input)') &&
  !element.querySelector(NATIVE) &&
  (element.getBoundingClientRect().height > HIGHEST_LIST ||
    (element.ariaExpanded === null && element.querySelector('[role=option]') !== null))

/** A menu's column may call itself one of its options. */
function isColumn({ role, children: [first, ...others] }) {
  const isAlike = (one) => one.localName === 'li' && one.classList[0] === first.classList[0]
  return isOptionRole(role) && others.length > 0 && others.every(isAlike)
}

export function roleOf(element, isWithin) {
  const { localName } = element
  if (localName === 'input') {
    if (element.getAttribute('role') === 'switch') return 'switch'
    if (element.getAttribute('role') === 'combobox') return 'combobox'
    return INPUTS[element.type] ?? 'textbox'
  }
  if (localName === 'textarea') return 'textbox'
  if (localName === 'select') return 'combobox'
  const role = element.getAttribute('role')
  if (isEditor(element)) return 'textbox'
  if (isWithin) return ''
  if (ROLES.test(role) && !isWheel(element) && !isShownList(element) && !isColumn(element)) {
    const [native, ...others] = element.querySelectorAll(NATIVE)
    const isMark = isOptionRole(role) && others.length === 0 && native && isChoice(native)
    const isWhole = !native || isMark || (element.ariaChecked !== null && !isSeen(native))
    return isWhole ? role : ''
  }
  if (isDrawnList(element)) return 'combobox'
  if (isKnob(element)) return 'slider'
  if (localName === 'button' || localName === 'summary') return 'button'
  return element.matches('a[href]') && !opensSheet(element) ? 'link' : ''
}
