import { z } from 'zod'
import { nextMove, readPanels, type Panel } from './calendar'
import type { Lists } from './lists'
import type { Moment } from './moments'
import type { PageScripts } from './scripts'
import type { Sharpen } from './senses'
import { findWheels, turnsFor } from './wheels'

const MOST_TURNS = 60

/** A column of days has six at most. */
const LONGER_THAN_WEEKS = 7

const isOpen = (panels: Panel[]) => panels.length > 0

/** Finds a day in whatever calendar a page has opened. */
export function createDays({ news, click }: Lists, run: PageScripts, sharpen: Sharpen) {
  const look = async () => readPanels(await news())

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

  async function onCalendar(moment: Moment): Promise<boolean> {
    /** Titles that name the year but open nothing. */
    const mute = new Set<string>()
    const listed = await setLists(moment)
    const read = async () => (await look()).map((panel) => ({ ...panel, ...listed }))
    let panels = await read()
    for (let turns = 0; turns < MOST_TURNS; turns++) {
      const usable = () =>
        panels.map((panel) =>
          mute.has(panel.yearTitle?.ref ?? '') ? { ...panel, yearTitle: undefined } : panel,
        )
      let move = nextMove(usable(), moment)
      if (!move) {
        // Drawn anew, its arrows may not be known as such yet.
        await sharpen()
        panels = await read()
        move = nextMove(usable(), moment)
      }
      if (!move) return false
      await click('turn' in move ? move.turn : move.choose)
      if ('choose' in move && move.ends) return true
      const before = panels
      panels = await read()
      if (!isOpen(panels)) return 'choose' in move
      const isSame = panels[0]?.kind === before[0]?.kind && panels[0]?.year === before[0]?.year
      if ('turn' in move && isSame && move.turn.ref === before[0]?.yearTitle?.ref)
        mute.add(move.turn.ref)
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
      const place = (await turns())[at]
      if (!place) return false
      await click(place)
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
      return hour === undefined || onWheels({ hour, minute: minute ?? 0 }, LONGER_THAN_WEEKS)
    },
  }
}

export type Days = ReturnType<typeof createDays>
