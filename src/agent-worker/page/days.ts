import { z } from 'zod'
import { nextMove, readPanels, yearIn, type Move, type Panel } from './calendar'
import type { Lists } from './lists'
import type { Moment } from './moments'
import type { Place } from './places'
import type { PageScripts } from './scripts'
import type { Sharpen } from './senses'
import type { Touch } from './touch'
import { findSpinners, findWheels, turnsFor } from './wheels'

const MOST_TURNS = 60

/** A column of days has six at most. */
const LONGER_THAN_WEEKS = 7

/** More than a page can draw before the next look. */
const MOST_IN_ROW = 60

/** Where a calendar is, in months. */
const placeOf = ([panel]: Partial<Panel>[]) =>
  panel?.year === undefined ? undefined : panel.year * 12 + (panel.month ?? 1)

const MOST_LISTS = 8
const DRAWN_LATE_MS = 300
const IS_TIME = /^\d{1,2}:\d{2}(:\d{2})?( ?[ap]m)?$/i
const IS_YEAR = /^\d{4}\s*年?$/

const viewOf = (panels: Panel[]) =>
  panels.map(({ kind, year, month, cells }) => [kind, year, month, ...cells.keys()]).join()

const isSameSpot = (one: Place, other: Place) =>
  Math.abs(one.x - other.x) < 12 && Math.abs(one.y - other.y) < 12

/** How often an arrow still fits into the way, by what its last press has done. */
function timesLeft(before: Panel[], now: Panel[], { year = 0, month = 1 }: Moment): number {
  const [from, to] = [placeOf(before), placeOf(now)]
  if (from === undefined || to === undefined || from === to) return 0
  const times = Math.floor((year * 12 + month - to) / (to - from))
  return Math.min(Math.max(times, 0), MOST_IN_ROW)
}

const isOpen = (panels: Panel[]) => panels.length > 0

/** Finds a day in whatever calendar a page has opened. */
export function createDays(
  { news, click, reveal, findAnywhere }: Lists,
  run: PageScripts,
  touch: Touch,
  sharpen: Sharpen,
) {
  const look = async () => readPanels((await news()).filter(({ isCovered }) => !isCovered))

  /** Some calendars have native lists for the year and the month, and are drawn anew after each. */
  async function setLists({ year, month }: Moment): Promise<Partial<Panel>> {
    const set = async (value: string) => {
      const lists = (await news()).filter(({ isField, role }) => isField && role === 'combobox')
      for (const { ref } of lists) {
        const isSet = await run(z.string(), 'choose', ref, value).catch(() => undefined)
        if (isSet !== undefined) return true
      }
      return false
    }
    const isYear = year !== undefined && (await set(String(year)))
    const isMonth = isYear && month !== undefined && (await set(String(month)))
    return { ...(isYear && { year }), ...(isMonth && { month }) }
  }

  /**
   * Once it is known how far an arrow goes, it is pressed as often as it fits into the way. Others
   * beyond it would come under the pointer when the title gets shorter.
   */
  async function goOn(arrow: Place, next: Move, times: number) {
    if (times < 2 || !next || !('turn' in next) || !next.isLast) return
    if (!isSameSpot(next.turn, arrow)) return
    const spot = await touch.findSpot(next.turn.ref)
    if (spot) await touch.clickInRow(spot, times)
  }

  /** A list of years may offer only some at a time: the nearest one leads on. */
  async function setYear({ year }: Moment) {
    if (year === undefined) return
    const away = ({ text }: Place) => Math.abs(yearIn(text)! - year)
    for (let tries = 0; tries < MOST_LISTS; tries++) {
      const places = await news()
      const [title, ...others] = places.filter((one) => one.isField && yearIn(one.text))
      if (!title || others.length > 0 || away(title) === 0) return
      const years = places.filter(({ text, isField }) => !isField && IS_YEAR.test(text))
      const [nearest] = years.toSorted((one, other) => away(one) - away(other))
      // Near the end of the list more years may come, and take the place of those before.
      if (nearest && away(nearest) < away(title)) await click(nearest).catch(() => {})
      else {
        await click(title)
        if (nearest) return
      }
    }
  }

  /** What the title has opened may be a list of years, longer than what it shows. */
  async function chooseYear(panels: Panel[], { year }: Moment) {
    const isThere = (one: Panel) => one.year === year || one.cells.has(year!) || one.back.length > 0
    if (year === undefined || panels.some(isThere)) return
    const isIt = ({ text, isField }: Place) =>
      !isField && IS_YEAR.test(text) && yearIn(text) === year
    const listed = (await news()).find(isIt)
    const place = listed ?? (await reveal(`${year}`)) ?? (await reveal(`${year}年`))
    if (place?.role) await click(place)
  }

  /** Some calendars show month below month, and nothing to turn them by. */
  async function scrollMonths(panels: Panel[], { year = 0, month = 1 }: Moment): Promise<boolean> {
    const from = placeOf(panels)
    const [first, last] = [1, 28].map((day) => panels[0]?.cells.get(day))
    if (from === undefined || !first || !last || panels[0]?.kind !== 'days') return false
    const months = year * 12 + month - from
    const isMoved = await run(
      z.boolean(),
      'scrollAround',
      first.ref,
      months * (last.y - first.y) * 1.5,
    )
    // Months out of sight are often drawn a moment later, in the place of others.
    await touch.settle(DRAWN_LATE_MS)
    return isMoved
  }

  async function onCalendar(moment: Moment): Promise<boolean> {
    await setYear(moment)
    const listed = await setLists(moment)
    /** Some titles name the year but open nothing. */
    let isMute = false
    const read = async () =>
      (await look()).map((panel) => ({
        ...panel,
        ...listed,
        ...(isMute && { yearTitle: undefined }),
      }))
    let panels = await read()
    let stays = 0
    let misses = 0
    for (let turns = 0; turns < MOST_TURNS && stays < 2; turns++) {
      let move = nextMove(panels, moment)
      if (!move) {
        // Drawn anew, its arrows may not be known as such yet.
        await sharpen()
        panels = await read()
        move = nextMove(panels, moment)
      }
      const isBare = panels.every(({ back, forward }) => back.length + forward.length === 0)
      const isThere = move !== undefined && 'choose' in move
      if (isBare && !isThere && (await scrollMonths(panels, moment))) {
        panels = await read()
        continue
      }
      if (!move) return false
      try {
        await click('turn' in move ? move.turn : move.choose)
      } catch (error) {
        // A busy page may have drawn it anew just now.
        if (misses++ > 1) throw error
        panels = await read()
        continue
      }
      if ('choose' in move && move.ends) return true
      const before = panels
      panels = await read()
      if (!isOpen(panels) && 'turn' in move) {
        await chooseYear(panels, moment)
        panels = await read()
      }
      if (!isOpen(panels)) return 'choose' in move
      if ('choose' in move) continue
      const isTitle = move.turn.ref === before[0]?.yearTitle?.ref
      const hasChanged = viewOf(panels) !== viewOf(before)
      if (isTitle) {
        isMute ||= !hasChanged
        if (hasChanged) await chooseYear(panels, moment)
      } else if (!hasChanged) stays += 1
      else await goOn(move.turn, nextMove(panels, moment), timesLeft(before, panels, moment))
      panels = await read()
    }
    return false
  }

  /** A column changes with what is chosen in the one before it, so each is read anew. */
  async function onWheels(moment: Moment, least = 2): Promise<boolean> {
    const turns = async () => {
      const wheels = findWheels(await news()).filter(({ length }) => length >= least)
      return turnsFor(wheels, moment)
    }
    const count = (await turns()).length
    for (let at = 0; at < count; at++) {
      const turn = async () => {
        const next = (await turns())[at]
        const place = next && (next.place ?? (await findAnywhere(next.wheel, `${next.number}`)))
        if (place) await click(place)
        return place !== undefined
      }
      // A page may draw a column anew just before the click.
      if (!(await turn().catch(turn))) return false
    }
    return count > 0
  }

  /** A number between two arrows: what the first press does tells how many are needed. */
  async function turnNumber(at: number, wanted: number): Promise<boolean> {
    const read = async () => findSpinners(await news())[at]
    for (let tries = 0; tries < MOST_LISTS; tries++) {
      const now = await read()
      if (!now || now.value === wanted) return now !== undefined
      const isUp = wanted > now.value
      await click(isUp ? now.up : now.down)
      const next = await read()
      const step = next ? Math.abs(next.value - now.value) : 0
      if (!next || step === 0) return false
      const times = Math.floor(Math.abs(wanted - next.value) / step)
      const spot = times > 0 && (await touch.findSpot((isUp ? next.up : next.down).ref))
      if (spot) await touch.clickInRow(spot, Math.min(times, MOST_IN_ROW))
    }
    return false
  }

  async function onSpinners({ hour = 0, minute = 0 }: Moment): Promise<boolean> {
    if (findSpinners(await news()).length < 2) return false
    return (await turnNumber(0, hour)) && (await turnNumber(1, minute))
  }

  /** Native lists for the hours and the minutes. */
  async function inLists({ hour, minute }: Moment): Promise<boolean> {
    const lists = async () =>
      (await news()).filter(({ isField, role }) => isField && role === 'combobox').slice(-2)
    if ((await lists()).length < 2) return false
    for (const [at, part] of [hour, minute].entries()) {
      const list = (await lists())[at]
      if (list) await run(z.string(), 'choose', list.ref, String(part).padStart(2, '0'))
      await touch.settle()
    }
    return true
  }

  /** The time of day beside a calendar: in columns, between arrows, or behind what shows it. */
  async function setTime(time: Moment): Promise<boolean> {
    const isSet = async () =>
      (await onWheels(time, LONGER_THAN_WEEKS)) || (await onSpinners(time)) || inLists(time)
    if (await isSet()) return true
    const title = (await news()).findLast(
      ({ isField, role, line, text }) =>
        (isField && /时间|:|time/i.test(line)) || (role !== '' && IS_TIME.test(text)),
    )
    if (!title) return false
    await click(title)
    return isSet()
  }

  return {
    /** Whether there is a calendar or a row of wheels to turn. */
    async isOpen() {
      const places = await news()
      const isTime = findWheels(places).length > 1 || findSpinners(places).length > 1
      return isTime || isOpen(readPanels(places))
    },
    async pick(moment: Moment): Promise<boolean> {
      if (!isOpen(await look())) {
        return (await onWheels(moment)) || (moment.year === undefined && onSpinners(moment))
      }
      const { hour, minute, ...day } = moment
      if (!(await onCalendar(day))) return false
      if (hour === undefined) return true
      return setTime({ hour, minute: minute ?? 0 })
    },
  }
}
