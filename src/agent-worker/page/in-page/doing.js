import { captionOf } from './controls.js'
import { isChoice, isElement } from './drawn.js'

/** The control that is filled in, the one before it, and whether it has got an answer yet. */
let current = { ref: '', isAnswered: false, presses: 0 }
let last = current
/** What the pointer or the keyboard came to last. */
let touched = /** @type {Element | null} */ (null)
/** All that was pressed since the first of them. */
let pressed = /** @type {Element[]} */ ([])
/** Boxes and circles by what they were left as, and for which control. */
const ticked = new Map()
let pressedAt = 0

export function beginAt(ref, isFirst) {
  if (current.isAnswered) last = current
  current = { ref: String(ref), isAnswered: false, presses: 0 }
  if (isFirst) pressed = []
}

/** A button is pressed once: what the page says from then on is its answer. */
export function beginPressAt(ref) {
  beginAt(ref, true)
  current.isAnswered = true
}

/** The control that was answered last: what a page has to say now is about that one. */
export const answeredRef = () => (current.isAnswered ? current : last).ref

/** What the hands have come to, but not answered yet. */
export const entered = () => (current.isAnswered || !touched?.isConnected ? null : touched)

/** On the ground between its parts nothing is chosen. */
export const wasPressedIn = (part) => pressed.some((one) => one !== part && part.contains(one))

export const ticksFor = (ref) =>
  [...ticked].flatMap(([element, one]) => (one.ref === String(ref) ? { element, ...one } : []))

/** Whether the same question was answered anew since: another circle of its own. */
export const isReplaced = (circle) =>
  circle.type === 'radio' &&
  [...ticked.keys()].some((one) => one !== circle && one.name === circle.name && one.checked)

function noteAnswer({ target }) {
  current.isAnswered = true
  if (isElement(target) && isChoice(target))
    ticked.set(target, { ref: current.ref, isOn: target.checked, said: captionOf(target) })
}

const noteTouch = ({ target }) => (touched = isElement(target) ? target : touched)

/** The first press opens a list, the next one chooses; a component's own root hears of it, too. */
function notePress({ target, timeStamp }) {
  if (isElement(target)) pressed.push(target)
  if (timeStamp !== pressedAt) current.presses += 1
  pressedAt = timeStamp
  current.isAnswered ||= current.presses > 1
}

export function followIn(root) {
  for (const type of ['input', 'change']) root.addEventListener(type, noteAnswer, true)
  for (const type of ['pointerover', 'focusin']) root.addEventListener(type, noteTouch, true)
  root.addEventListener('pointerup', notePress, true)
}
