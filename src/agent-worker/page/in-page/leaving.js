import { placeOf } from './boxes.js'
import { documentIn, outOf, upFrom } from './drawn.js'
import { surroundings, wasThere } from './news.js'
import { hitsAtEdges, topmostAt } from './places.js'
import { elementOf } from './reading.js'

const within = (least, value, most) => Math.min(Math.max(value, least), most)

function visiblePart({ x, y, width, height }) {
  const [left, right] = [x, x + width].map((edge) => within(0, edge, innerWidth))
  const [top, bottom] = [y, y + height].map((edge) => within(0, edge, innerHeight))
  return { x: left, y: top, width: right - left, height: bottom - top }
}

/** A spot beside the field that does nothing, within the same dialog or page. */
export function emptySpot(ref) {
  for (const around of upFrom(outOf(elementOf(ref) ?? surroundings() ?? document.body))) {
    const { x, y, width, height } = visiblePart(placeOf(around))
    for (const [right, down] of [
      [0.99, 0.5],
      [0.01, 0.5],
      [0.5, 0.02],
      [0.5, 0.98],
      [0.99, 0.02],
      [0.99, 0.98],
    ]) {
      const spot = { x: x + width * right, y: y + height * down }
      const isIn = spot.x >= 0 && spot.y >= 0 && spot.x < innerWidth && spot.y < innerHeight
      const hit = isIn && topmostAt(spot.x, spot.y)
      const isQuiet =
        hit &&
        hit.contains(around) &&
        !hit.closest('label, a, button, [onclick], [tabindex]:not([tabindex="-1"])')
      if (isQuiet && getComputedStyle(hit).cursor !== 'pointer') return spot
    }
  }
  return null
}

/** The veil that a picker lays over the page closes it; what it covers is still the page. */
export function veilSpot() {
  for (const { spot, hit } of hitsAtEdges()) {
    const { width, height } = hit?.getBoundingClientRect() ?? {}
    // Pages made for phones take a part of the width.
    const isVeil = width >= innerWidth / 2 && height >= innerHeight - 20
    if (isVeil && !wasThere(hit) && /fixed|absolute/.test(getComputedStyle(hit).position)) {
      return spot
    }
  }
  return null
}

const activeWithin = (frame) =>
  frame?.matches('iframe, frame') ? documentIn(frame)?.activeElement : null

function activeElement() {
  /** @type {any} */
  let active = document.activeElement
  for (;;) {
    const inner = active?.shadowRoot?.activeElement ?? activeWithin(active)
    if (!inner) return active
    active = inner
  }
}

export function leave() {
  const active = activeElement()
  if (active !== document.body) active?.blur()
}

/** For pages that wait for a key; this one writes nothing. A real one would take a frame's focus away. */
export function tapShift() {
  const key = { key: 'Shift', code: 'ShiftLeft', keyCode: 16, bubbles: true, composed: true }
  for (const type of ['keydown', 'keyup']) {
    activeElement()?.dispatchEvent(new KeyboardEvent(type, key))
  }
}
