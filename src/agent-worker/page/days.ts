import { z } from 'zod'
import { nextMove, readPanels, yearIn, type Move, type Panel } from './calendar'
import type { Lists } from './lists'
import type { Moment } from './moments'
import type { Place } from './places'
import type { PageScripts } from './scripts'
import type { Sharpen } from './senses'
import type { Touch } from './touch'
import { findWheels, turnsFor } from './wheels'

const MOST_TURNS = 60

/** A column of days has six at most. */
const LONGER_THAN_WEEKS = 7

/** More than a page can draw before the next look. */
const MOST_IN_ROW = 60

/** Where a calendar is, in months. */
const placeOf = ([panel]: Partial<Panel>[]) =>
  panel?.year === undefined ? undefined : panel.year * 12 + (panel.month ?? 1)

const MOST_LISTS = 8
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
  { news, click }: Lists,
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
      if (!isOpen(panels)) return 'choose' in move
      if ('choose' in move) continue
      const isTitle = move.turn.ref === before[0]?.yearTitle?.ref
      const hasChanged = viewOf(panels) !== viewOf(before)
      if (isTitle) isMute ||= !hasChanged
      else if (!hasChanged) stays += 1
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
        const place = (await turns())[at]
        if (place) await click(place)
        return place !== undefined
      }
      // A page may draw a column anew just before the click.
      if (!(await turn().catch(turn))) return false
    }
    return count > 0
  }

  return {
    /** Whether there is a calendar or a row of wheels to turn. */
    async isOpen() {
      const places = await news()
      return isOpen(readPanels(places)) || findWheels(places).length > 1
    },
    async pick(moment: Moment): Promise<boolean> {
      if (!isOpen(await look())) return onWheels(moment)
      const { hour, minute, ...day } = moment
      if (!(await onCalendar(day))) return false
      if (hour === undefined) return true
      const time = { hour, minute: minute ?? 0 }
      if (await onWheels(time, LONGER_THAN_WEEKS)) return true
      // Some show the hours only when their field is touched.
      const field = (await news()).findLast(
        ({ isField, line }) => isField && /时间|:|time/i.test(line),
      )
      if (!field) return false
      await click(field)
      return onWheels(time, LONGER_THAN_WEEKS)
    },
  }
}
