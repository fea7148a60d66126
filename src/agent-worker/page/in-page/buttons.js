import { parentOf, textOf } from './controls.js'
import { hasSize, upFrom, usedIn } from './drawn.js'
import { find } from './reading.js'
import { numberOf } from './references.js'

const HIGHEST_FRAME = 70
const CLEARS = /clear|close|remove|清/i
const ICONS = 'button, svg, i, span'
export const FIELD_BUTTONS = 'input[type=button], input[type=submit], input[type=reset]'
const BUTTONS = `button, [role=button], ${FIELD_BUTTONS}`

/** The icon in the frame of a field that opens what a click on the field itself does not. */
export function openerIn(ref) {
  const field = find(ref)
  const isIcon = (one) =>
    one !== field &&
    !one.textContent.trim() &&
    !one.querySelector(ICONS) &&
    hasSize(one) &&
    one.checkVisibility({ opacityProperty: true, visibilityProperty: true }) &&
    !CLEARS.test([one, one.parentElement].map((at) => at.getAttribute('class')).join())
  for (const at of [...upFrom(parentOf(field))].slice(0, 5)) {
    if (at.getBoundingClientRect().height > HIGHEST_FRAME) break
    const icon = [...at.querySelectorAll(ICONS)].findLast(isIcon)
    if (icon) return String(numberOf(icon))
  }
  return null
}

const EMPTIES = /清|删|重置|clear|reset/i
const isPointedAt = (one) => getComputedStyle(one).cursor === 'pointer'

/** Fields that nobody types in may be filled in by the only button beside them, which opens what to choose from. */
export function chooserBeside(ref) {
  const field = find(ref)
  if (!field.matches('input:is([readonly], :disabled), textarea[readonly]')) return null
  for (const at of [...upFrom(parentOf(field))].slice(0, 3)) {
    if (usedIn(at).filter((one) => !one.matches(BUTTONS)).length > 1) return null
    const all = [...at.querySelectorAll(`${BUTTONS}, a, img, svg`)].filter(
      (one) => one.checkVisibility() && !EMPTIES.test(one.textContent || one.value),
    )
    const buttons = all.filter((one) => !one.matches('img, svg') || isPointedAt(one))
    if (buttons.length > 0) return buttons.length === 1 ? String(numberOf(buttons[0])) : null
  }
  return null
}

const isSign = (one) =>
  one.matches('button, [role=button]') &&
  hasSize(one) &&
  textOf(one) === '' &&
  !CLEARS.test(`${one.className} ${one.ariaLabel} ${one.title}`)

/** The magnifying glass or the like, behind the field for what it looks for. */
export function searcherBeside(ref) {
  for (const at of [...upFrom(find(ref))].slice(0, 3)) {
    for (let next = at.nextElementSibling; next; next = next.nextElementSibling) {
      if (usedIn(next).length > 0) return null
      const icon = [next, ...next.querySelectorAll('*')].find(isSign)
      if (icon) return String(numberOf(icon))
    }
  }
  return null
}
