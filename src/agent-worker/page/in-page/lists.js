import { placeOf } from './boxes.js'
import { textOf } from './controls.js'
import { tidy, upFrom } from './drawn.js'
import { look, wordsOf } from './look.js'
import { spotOn, wheelOf } from './places.js'
import { find } from './reading.js'
import { elements, numberOf } from './references.js'
import { plain } from './wording.js'

const PART_MS = 1000
/** A mouse that comes near the edge lets go of some wheels. */
const EDGE = 20
const MOST_STEPS = 400
/** Lists of thousands draw their next rows only this long after they were moved. */
const LATEST_ROWS_MS = 400

/** Where the years end soon, a wheel may hold a single one; what else lies in its frame says nothing. */
const isAlone = (at) =>
  [...(at.parentElement?.children ?? [])].every((one) => one === at || !textOf(one))

/** All that a list or a wheel holds, also what it has turned away. */
function rowsAround(element) {
  let item = element
  const isWhole = (at) =>
    at.children.length > 2 ||
    (getComputedStyle(at).transform !== 'none' && (at.children.length === 2 || isAlone(at)))
  while (item.parentElement && !isWhole(item.parentElement)) item = item.parentElement
  return { item, rows: [...(item.parentElement?.children ?? [])] }
}

/** Wheels may open at the top of the page, wherever that has been scrolled to. */
function bringBack(window) {
  const { y, height } = placeOf(window)
  const middle = y + height / 2
  if (middle < 0 || middle > innerHeight) {
    window.scrollIntoView({ block: 'center', behavior: 'instant' })
  }
}

/** How far a wheel has to turn to bring an item before its window. */
export function turnFor(ref) {
  const element = find(ref)
  const window = wheelOf(element)
  if (!window) return null
  bringBack(window)
  const frame = placeOf(window)
  const { item, rows } = rowsAround(element)
  const isRow = ({ offsetHeight, offsetLeft }) =>
    offsetHeight === item.offsetHeight && offsetLeft === item.offsetLeft
  // A calendar that has glided into a dialog shows its months in several columns: those are pressed.
  const isBeside = ({ offsetTop, offsetLeft }) =>
    offsetTop === item.offsetTop && offsetLeft !== item.offsetLeft
  if (rows.filter(isRow).length < Math.min(3, rows.length) || rows.some(isBeside)) return null
  // Several wheels may share one window.
  const own = placeOf(item)
  const [x, y] = [own.x + own.width / 2, frame.y + frame.height / 2]
  // Drums turn their rows away: the nearest one lies flat in the middle.
  const away = (row) => {
    const { top, height } = row.getBoundingClientRect()
    return Math.abs(top + height / 2 - y) + item.offsetHeight - height
  }
  const shown = rows.filter((row) => row.checkVisibility({ visibilityProperty: true }))
  const [middle] = shown.toSorted((one, other) => away(one) - away(other))
  const by = (rows.indexOf(middle) - rows.indexOf(item)) * item.offsetHeight
  return { x, y, by, room: (by > 0 ? innerHeight - y : y) - EDGE }
}

/** All that the wheels of some items hold, also what they have turned out of sight. */
export function rowsOnWheels(refs) {
  const held = new Set()
  for (const ref of refs) {
    const element = elements.get(Number(ref))?.deref()
    if (!element?.isConnected || !wheelOf(element)) continue
    for (const row of rowsAround(element).rows) held.add(row)
  }
  return [...held].flatMap((row) => {
    const text = tidy(row.textContent)
    return text ? { ref: String(numberOf(row)), text } : []
  })
}

/** Wheels side by side that hold the same, from left to right: each item by its text. */
export function twinWheels(refs) {
  const wheels = new Map()
  for (const { ref, text } of rowsOnWheels(refs)) {
    const around = elements.get(Number(ref))?.deref()?.parentElement
    wheels.set(around, [...(wheels.get(around) ?? []), { ref, text }])
  }
  const said = (rows) => rows.map(({ text }) => text).join('|')
  const [first, ...others] = [...wheels.values()]
  const areTwins = others.length > 0 && others.every((rows) => said(rows) === said(first))
  return areTwins ? [first, ...others] : []
}

/** The outermost item in reach of a wheel that turns towards the wanted one. */
export function towards(ref) {
  if (!wheelOf(find(ref))) return null
  const { item, rows: items } = rowsAround(find(ref))
  const place = items.indexOf(item)
  const inReach = items.filter((one) => one !== item && spotOn(one))
  const near = inReach.toSorted(
    (one, other) => Math.abs(items.indexOf(one) - place) - Math.abs(items.indexOf(other) - place),
  )
  return near.length > 0 ? String(numberOf(near[0])) : null
}

/** Whether they are next to each other, none of them among others in a list of its own. */
export function standAlone(refs) {
  const all = refs.map((ref) => find(ref))
  let around = all[0].parentElement
  while (around && !all.every((one) => around.contains(one))) around = around.parentElement
  const parts = [...(around?.children ?? [])]
  return all.every((one) => {
    const part = parts.find((other) => other.contains(one))
    const own = one.textContent || one.closest('label')?.textContent
    return part?.textContent.trim() === own?.trim()
  })
}

/** Moves the list around an element; false at its end. */
export function scrollAround(ref, by) {
  const [scroller] = scrollersAround([ref])
  if (!scroller) return false
  const before = scroller.scrollTop
  scroller.scrollTop += by
  scroller.dispatchEvent(new Event('scroll'))
  return scroller.scrollTop !== before
}

/** Brings what a list has further up or down into its middle; false when it is in sight already. */
export function showInList(ref) {
  const own = find(ref).getBoundingClientRect()
  const [scroller] = scrollersAround([ref])
  const frame = scroller?.getBoundingClientRect()
  // The first line may lie under a title that stays.
  if (!frame || (own.top > frame.top + own.height && own.bottom < frame.bottom)) return false
  return scrollAround(ref, own.top - frame.top - frame.height / 2)
}

const drawn = () =>
  new Promise((resolve) => {
    requestAnimationFrame(() => setTimeout(resolve))
    setTimeout(resolve, 60)
  })

/** Frames around a list that hold more than they show. */
function scrollersAround(refs) {
  const scrollers = new Set()
  for (const ref of refs) {
    const element = elements.get(Number(ref))?.deref()
    // To scroll a wheel would tear it from its frame.
    const wheel = element?.isConnected ? wheelOf(element) : null
    for (const at of upFrom(element)) {
      if (at === document.body || at === wheel || scrollers.has(at)) break
      const canScroll = at.scrollHeight > at.clientHeight + 4 && at.clientHeight > 40
      if (canScroll && getComputedStyle(at).overflowY !== 'visible') scrollers.add(at)
    }
  }
  return scrollers
}

const pause = (ms) => new Promise((resolve) => setTimeout(resolve, ms))

/** Answers what a list shows after each move, and in the end where it comes to rest. */
function follow(scroller) {
  let shown = ''
  let longest = 0
  async function next() {
    // Told of it now, most lists draw their next rows long before the page is painted; the browser
    // tells of a move only then, and pages out of sight are seldom painted.
    scroller.dispatchEvent(new Event('scroll'))
    await pause(0)
    const start = performance.now()
    // A busy page draws them late; to go on before that would miss them.
    for (;;) {
      const items = look(scroller)
      const now = items.map(wordsOf).join('|')
      const waited = performance.now() - start
      if (now !== shown) longest = Math.max(longest, waited)
      if (now !== shown || waited > LATEST_ROWS_MS) {
        shown = now
        return items
      }
      await drawn()
    }
  }
  /** The browser's own word of the last move may have the same rows drawn anew. */
  async function rest() {
    await drawn()
    await pause(longest)
    return look(scroller)
  }
  return { next, rest }
}

/** Goes through lists that are longer than what they show, until one shows the text. */
async function* through(scrollers, wanted) {
  const isIt = (item) => plain(wordsOf(item)) === plain(wanted)
  for (const scroller of scrollers) {
    const { next, rest } = follow(scroller)
    scroller.scrollTop = 0
    for (let steps = 0; steps < MOST_STEPS; steps++) {
      // What came at the lower edge may be gone as the list comes to rest, and is there after the next move.
      const found = (await next()).some(isIt) && (await rest()).find(isIt)
      if (found) return String(numberOf(found.element))
      const before = scroller.scrollTop
      scroller.scrollTop += Math.max(30, scroller.clientHeight - 40)
      if (scroller.scrollTop === before) {
        // The next part may still be on its way from the site.
        await pause(250)
        scroller.scrollTop += scroller.clientHeight - 40
        if (scroller.scrollTop === before) break
      }
      yield
    }
  }
  return null
}

let search = through([], '')

export function beginScan(refs, wanted) {
  search = through(scrollersAround(refs), wanted)
}

/** Searches on for a moment: a page that gives no answer for long is taken for a dead one. */
export async function scan() {
  const start = performance.now()
  for (;;) {
    const { done, value } = await search.next()
    if (done) return { isOver: true, found: value ?? null }
    if (performance.now() - start > PART_MS) return { isOver: false, found: null }
  }
}
