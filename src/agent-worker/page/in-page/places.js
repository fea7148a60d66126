import { placeOf } from './boxes.js'
import { textOf } from './controls.js'
import { FIELDS, documentIn, drawnFor, frameOf, upFrom, usedIn } from './drawn.js'
import { find } from './reading.js'
import { isMiddleIn } from './values.js'

export function topmostAt(x, y) {
  /** @type {Document | ShadowRoot} */
  let root = document
  let [left, top] = [x, y]
  for (;;) {
    const hit = root.elementFromPoint(left, top)
    if (!hit) return null
    if (hit.shadowRoot && root !== hit.shadowRoot) {
      const inner = hit.shadowRoot.elementFromPoint(left, top)
      if (!inner || inner === hit || inner.getRootNode() !== hit.shadowRoot) return hit
      root = hit.shadowRoot
      continue
    }
    const within = hit.matches('iframe, frame') && documentIn(hit)
    if (!within) return hit
    const around = hit.getBoundingClientRect()
    left -= around.x + hit.clientLeft
    top -= around.y + hit.clientTop
    root = within
  }
}

/** Near the edges of the page, where only what lies over all of it can be. */
const edges = () => [
  { x: innerWidth / 2, y: 12 },
  { x: 6, y: innerHeight / 2 },
  { x: innerWidth / 2, y: innerHeight - 12 },
]

export const hitsAtEdges = () => edges().map((spot) => ({ spot, hit: topmostAt(spot.x, spot.y) }))

const HIGHEST_FIELD = 200
const HIGHEST_ROW = 60
const SPEAKS = /[\p{L}\p{N}]/u

const CROSS = /(^|[-_ ])(close|remove|delete|clear)([-_ ]|$)/i

/** Takes out again what was chosen. */
const isCross = (path) =>
  path.slice(0, 3).some((one) => !SPEAKS.test(textOf(one)) && CROSS.test(one.getAttribute('class')))

/** Whether a click on what lies there is one on the element: on a part, its label or its cover. */
function belongsTo(hit, element) {
  const path = [...upFrom(hit)]
  const at = path.indexOf(element)
  const labels = [...(element.labels ?? [])]
  const end = at >= 0 ? at : path.findIndex((one) => labels.includes(one))
  const others = (part) =>
    part.some((one) => one !== element && one.matches('a[href], button, input, select, textarea'))
  // A link around a button of the same words is pressed with it.
  const [name, inner] = [textOf(element), path.slice(0, end)]
  if (end >= 0) return !others(inner.filter((one) => !SPEAKS.test(name) || textOf(one) !== name))
  const own = [...upFrom(element)]
  const shared = path.findIndex((one) => own.includes(one))
  if (shared < 0 || others(path.slice(0, shared)) || isCross(path.slice(0, shared))) return false
  const around = path[shared]
  const { height } = around.getBoundingClientRect()
  // Stars and the like are drawn in layers, some of which only come with the pointer.
  const isLayer =
    !SPEAKS.test(textOf(element)) &&
    !SPEAKS.test(textOf(hit)) &&
    isMiddleIn(hit.getBoundingClientRect(), element.getBoundingClientRect())
  if (isLayer && height < HIGHEST_ROW) return true
  // A field to search by may lie on the one that shows what was chosen.
  const isOn = (one) => isMiddleIn(one.getBoundingClientRect(), element.getBoundingClientRect())
  const fields = usedIn(around).filter((one) => one !== element && !isOn(one))
  // What a field is drawn in is there for it alone.
  if (element.matches(FIELDS) || element.isContentEditable) {
    return fields.length === 0 && height < HIGHEST_FIELD
  }
  // A layer that colours an option covers it, and a prompt lies under its list's empty field.
  const isAlone = !textOf(hit) && textOf(around) === textOf(element)
  if (isAlone && fields.length <= 1 && height < HIGHEST_ROW) return true
  // Clicks go through to what the element is a part of.
  const isThrough = getComputedStyle(element).pointerEvents === 'none' || !textOf(element)
  const most = isThrough ? 1 : 0
  return fields.length <= most && (isThrough || around === hit) && height < HIGHEST_ROW
}

/** Calendars that glide keep the next month beside the one in their window; a page in a frame can be moved. */
export const isAside = (element, middle) =>
  [...upFrom(element)].some((at) => {
    if (at.matches('iframe, frame, html, body')) return false
    const { left, right } = at.getBoundingClientRect()
    const isClipped = right > left && getComputedStyle(at).overflowX !== 'visible'
    return isClipped && (middle < left || middle > right)
  })

/** Whether something else lies above; what has only been scrolled up or down is not covered. */
export function isCovered(element, { x, y, width, height }) {
  const [left, top] = [x + width / 2, y + height / 2]
  if (top < 0 || top >= innerHeight) return false
  const hit = topmostAt(left, top)
  if (hit && element.contains(hit)) return false
  if (isAside(element, left)) return true
  if (!hit || hit.contains(element) || belongsTo(hit, element)) return false
  const holds = (frame) =>
    left >= frame.left && left <= frame.right && top >= frame.top && top <= frame.bottom
  return [...upFrom(element)].every(
    (at) =>
      getComputedStyle(at).overflowY === 'visible' ||
      frameOf(at) !== null ||
      holds(at.getBoundingClientRect()),
  )
}

/** A wheel that stands at its first item may tell nothing of itself, but those beside it do. */
const isBesideWheel = (window) =>
  [...(window.parentElement?.children ?? [])].some(
    (one) =>
      one.clientHeight === window.clientHeight &&
      one.firstElementChild &&
      getComputedStyle(one).overflowY === 'hidden' &&
      getComputedStyle(one.firstElementChild).transform !== 'none',
  )

/** Wheels move their items behind a window instead of scrolling. */
export function wheelOf(element) {
  let isMoved = false
  for (const at of upFrom(element)) {
    const { overflowY, transform, touchAction } = getComputedStyle(at)
    const { height } = at.getBoundingClientRect()
    if (overflowY !== 'visible' && height > 60) {
      const isWindow = /hidden|clip/.test(overflowY) && height < 600
      return isWindow && (isMoved || isBesideWheel(at)) ? at : null
    }
    // One that has not been turned yet only says that it will take the finger itself.
    isMoved ||= transform !== 'none' || touchAction === 'none'
  }
  return null
}

const SPOTS = [
  [0.5, 0.5],
  [0.2, 0.5],
  [0.05, 0.5],
  [0.8, 0.5],
  [0.5, 0.2],
  [0.5, 0.8],
  [0.1, 0.2],
  [0.95, 0.9],
]

/** Where a click on an element lands on it, or at least on what passes the click on to it. */
export function spotOn(element) {
  const drawn = drawnFor(element)
  const { x, y, width, height } = placeOf(drawn)
  /** @type {{ x: number, y: number } | null} */
  let beside = null
  for (const [right, down] of SPOTS) {
    const spot = { x: x + width * right, y: y + height * down }
    const isIn = spot.x >= 0 && spot.y >= 0 && spot.x < innerWidth && spot.y < innerHeight
    const hit = isIn && topmostAt(spot.x, spot.y)
    if (!hit || !belongsTo(hit, element)) continue
    // Between the parts of an element lies the ground that it stands on.
    if (hit === drawn || !hit.contains(drawn)) return spot
    beside ??= spot
  }
  return beside
}

/** Where to click; the page moves only when the place is not in view. */
export function aim(ref) {
  const element = find(ref)
  if (element.matches(':disabled') || element.getAttribute('aria-disabled') === 'true') {
    throw new Error('这一项现在不能操作')
  }
  const spot = spotOn(element)
  if (spot) return spot
  const drawn = drawnFor(element)
  const wheel = wheelOf(drawn)
  const place = wheel && [wheel.scrollTop, wheel.scrollLeft]
  drawn.scrollIntoView({ block: 'center', inline: 'nearest', behavior: 'instant' })
  // To scroll within a wheel would tear it from its frame.
  if (wheel) [wheel.scrollTop, wheel.scrollLeft] = place
  const { width, height } = drawn.getBoundingClientRect()
  if (width === 0 || height === 0) throw new Error('这一项现在看不见')
  // What hangs below its field in a layer of its own moves only as the field does.
  const middle = placeOf(drawn).y + height / 2
  if (middle < 0 || middle > innerHeight) scroll(middle - innerHeight / 2)
  return spotOn(element)
}

/** In words: those of the dialog or the list that lies there, if what is hit has none. */
export function whatCovers(ref) {
  const { x, y, width, height } = placeOf(drawnFor(find(ref)))
  const hit = topmostAt(x + width / 2, y + height / 2)
  for (const at of upFrom(hit)) {
    const text = textOf(at).slice(0, 30)
    if (text) return text
    if (at.matches('body, html')) break
  }
  return ''
}

/** What opens below a field near the lower edge may end up out of reach above the page. */
const ROOM = 380
const LEFT_ABOVE = 90

export function makeRoom(element) {
  const { y, height } = placeOf(drawnFor(element))
  const missing = ROOM - (innerHeight - y - height)
  if (missing > 0 && y > LEFT_ABOVE) scroll(Math.min(missing, y - LEFT_ABOVE))
}

/** Many pages keep still and have one part that moves. */
export function scroll(by) {
  const canMove = ({ scrollHeight, clientHeight }) => scrollHeight > clientHeight + 4
  const page = document.scrollingElement ?? document.documentElement
  const parts = [...document.querySelectorAll('*')].filter(
    (one) => canMove(one) && /auto|scroll/.test(getComputedStyle(one).overflowY),
  )
  const largest = parts.toSorted((one, other) => other.clientHeight - one.clientHeight)[0]
  const moving = canMove(page) || !largest ? page : largest
  moving.scrollBy({ top: by, behavior: 'instant' })
}
