import { placeOf } from './boxes.js'
import { answeredRef, entered, wasPressedIn } from './doing.js'
import { isElement, tidy, upFrom, usedIn } from './drawn.js'
import { elementAt } from './references.js'

/** Longer ones are no message about a field. */
const LONGEST = 80
/** Its title, and itself. */
const MOST_PARTS = 2
const NEAR = 40
const AWAY = 2000
const SPEAKS = /\p{L}{2}/u
const NO_WORDS = 'option, script, style, noscript, template, title'
const PRESSED = 'label, button, a[href], [role=option], [role=tab], [role=menuitem]'

const ownText = (element) =>
  tidy(
    [...element.childNodes]
      .map((one) => (one.nodeType === Node.TEXT_NODE ? one.data : ''))
      .join(' '),
  )

/** What each element of a part says by itself, and not as the name of something to press. */
export const sayingsIn = (part) =>
  [part, ...part.querySelectorAll('*')].flatMap((element) => {
    const text = isElement(element) ? ownText(element) : ''
    return SPEAKS.test(text) && !element.matches(NO_WORDS) ? { element, text } : []
  })

export const isPressed = ({ element }) => element.closest(PRESSED) !== null

export function gapBetween(one, other) {
  const across = Math.max(one.x - other.x - other.width, other.x - one.x - one.width, 0)
  const down = Math.max(one.y - other.y - other.height, other.y - one.y - one.height, 0)
  return Math.hypot(across, down)
}

/** Messages may be gone before anybody looks for them. */
let heard = []
/** What comes with the pointer, or as a field is entered, says how to fill it in. */
const hints = new WeakMap()
/** Nothing that is filled in takes longer; what its user does with the page later says nothing of it. */
const HEARS_FOR = 60_000
let hearsUntil = 0
const changed = new Set()
let timer = 0

/** `isFirst`: what was said of others before is known by now. */
export function hearFor(ref, isFirst) {
  hearsUntil = performance.now() + HEARS_FOR
  heard = isFirst ? [] : heard.filter((one) => one.ref !== String(ref))
}

/** Whether a part over the page is there for a message alone; lists have more to say, forms ask, and are pressed. */
const isMessage = (layer) =>
  usedIn(layer).length === 0 &&
  sayingsIn(layer).filter((one) => !isPressed(one)).length <= MOST_PARTS &&
  !wasPressedIn(layer)

/** What stays there is for screen readers; a list that opens is only measured there. */
const isBesidePage = (element) => element.getBoundingClientRect().right < -AWAY

/** All that was said, once the last of it has been listened to; beside a field it counts as long as it stands there. */
export function allHeard() {
  listen()
  const isThere = ({ element }) => element.isConnected && element.checkVisibility()
  return heard
    .filter(({ element }) => !isBesidePage(element))
    .filter(({ layer, ...one }) => (layer ? isMessage(layer) : isThere(one)))
}

const isLayer = (at) => /fixed|absolute|sticky/.test(getComputedStyle(at).position)

/** The whole part of the page that lies over the rest with a text, and not with the field itself. */
function layerOf(element, field) {
  const around = [...upFrom(element)]
  const end = around.findIndex((at) => at.localName === 'body' || at.contains(field))
  return around.slice(0, end).findLast(isLayer) ?? null
}

const isNear = (element, field) =>
  Boolean(field?.isConnected) && gapBetween(placeOf(element), placeOf(field)) < NEAR

/** A list that opens is measured far out of sight before it hangs at its field. */
const isBeingPlaced = (element) => {
  const { x, y } = element.getBoundingClientRect()
  return Math.min(x, y) < -AWAY
}

/** Screen readers are told in a part of one pixel what everybody else sees, such as how many entries a list has found. */
const isOnlyRead = (element) =>
  [...upFrom(element)].slice(0, 3).some((at) => {
    const { width, height } = at.getBoundingClientRect()
    return Math.max(width, height) <= 1
  })

function listenTo({ element, text }) {
  const isShown = element.checkVisibility({ visibilityProperty: true }) && !isOnlyRead(element)
  const isQuiet = getComputedStyle(element).cursor === 'pointer' || isPressed({ element })
  const isKnown =
    hints.get(element) === text || heard.some((one) => one.element === element && one.text === text)
  if (!isShown || isQuiet || isKnown) return
  if (isNear(element, entered()) || (entered() && isBeingPlaced(element))) {
    hints.set(element, text)
    return
  }
  const ref = answeredRef()
  const field = elementAt(ref)
  const layer = field ? layerOf(element, field) : null
  if (layer && !isMessage(layer)) return
  // What a list has to offer hangs at its field.
  heard.push({ element, text, ref, layer, isOver: layer !== null && !isNear(layer, field) })
}

function listen() {
  clearTimeout(timer)
  timer = 0
  const parts = [...changed].filter((one) => one?.isConnected && one.textContent.length <= LONGEST)
  changed.clear()
  const said = parts.flatMap(sayingsIn)
  const all = new Map(said.map((one) => [one.element, one]))
  for (const one of all.values()) listenTo(one)
}

/** What changes on the page while something is filled in. */
export function hear(records) {
  if (performance.now() > hearsUntil) return
  for (const { type, target, addedNodes } of records) {
    const nodes = type === 'childList' ? addedNodes : [target]
    for (const node of nodes) changed.add(isElement(node) ? node : node.parentElement)
  }
  if (changed.size > 0) timer ||= window.setTimeout(listen)
}
