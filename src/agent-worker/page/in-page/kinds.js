import { parentOf } from './controls.js'
import { NATIVE } from './drawn.js'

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

export const FIELD_ROLES = /slider|spinbutton|textbox|searchbox|combobox|switch/

/** Where a text with all its forms is written; in a frame that is the whole page. */
const isEditor = (element) =>
  element.isContentEditable &&
  (element.localName === 'body' || !parentOf(element)?.isContentEditable)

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
  if (ROLES.test(role)) {
    const native = element.querySelector(NATIVE)
    const isWhole = !native || (element.ariaChecked !== null && !native.checkVisibility())
    return isWhole ? role : ''
  }
  if (localName === 'button' || localName === 'summary') return 'button'
  return element.matches('a[href]') ? 'link' : ''
}
