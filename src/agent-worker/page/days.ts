import { z } from 'zod'
import {
  isShut,
  nextMove,
  panelsFor,
  readPanels,
  type End,
  type Move,
  type Panel,
} from './calendar'
import { findColumns, findDays, findDials } from './dials'
import type { Lists } from './lists'
import { Refusal, tellsSame, typedAs, UntoldPart, type Moment } from './moments'
import type { Place } from './places'
import type { PageScripts } from './scripts'
import type { Sharpen } from './senses'
import type { Touch } from './touch'
import { createTurning } from './turning'

const MOST_TURNS = 60
const MOST_STAYS = 3
const MOST_OPENERS = 3
const DRAWN_LATE_MS = 300
const IS_TIME = /^\d{1,2}:\d{2}(:\d{2})?( ?[ap]m)?$/i

/** Where a calendar is, in months. */
const placeOf = ([panel]: Panel[]) =>
  panel?.year === undefined ? undefined : panel.year * 12 + (panel.month ?? 1)

const viewOf = (panels: Panel[]) =>
  panels.map(({ kind, year, month, cells }) => [kind, year, month, ...cells.keys()]).join()

const isSameSpot = (one: Place, other: Place) =>
  Math.abs(one.x - other.x) < 12 && Math.abs(one.y - other.y) < 12

const leadsTo = ({ year, cells, back }: Panel, moment: Moment) =>
  year === moment.year || cells.has(moment.year!) || back.length > 0

/** How often an arrow still fits into the way, by what its last press has done. */
function timesLeft(before: Panel[], now: Panel[], { year = 0, month = 1 }: Moment): number {
  const [from, to] = [placeOf(before), placeOf(now)]
  if (from === undefined || to === undefined || from === to) return 0
  return Math.floor((year * 12 + month - to) / (to - from))
}

/** What may show the time of day beside a calendar once it is pressed, the likeliest first. */
function timeOpeners(places: Place[]): Place[] {
  // A list of times offers them, and opens nothing.
  if (places.filter(({ text, isField }) => !isField && IS_TIME.test(text)).length > 2) return []
  const isTimeField = ({ isField, line }: Place) => isField && /时间|:|time/i.test(line)
  const saysTime = ({ role, isField, text }: Place) =>
    !isField && (IS_TIME.test(text) || (role !== '' && /时间|\btime\b/i.test(text)))
  const days = readPanels(places).flatMap(({ cells }) => [...cells.values()])
  const last = places.findIndex(({ ref }) => ref === days.at(-1)?.ref)
  const isIcon = ({ role, text, isField, isOff }: Place) => role && !text && !isField && !isOff
  const icon = last < 0 ? undefined : places.slice(last).find(isIcon)
  const told = [...places.filter(saysTime), ...places.filter(isTimeField)].toReversed()
  return icon ? [...told, icon] : told
}

/** Finds a moment in whatever a page has opened to choose it from. */
export function createDays(lists: Lists, run: PageScripts, touch: Touch, sharpen: Sharpen) {
  const { news, click } = lists
  const { settle } = touch
  const { setField, chooseListed, turnDials } = createTurning(lists, run, touch)
  /** What a start still lacks until its end is chosen. */
  let startTime: Moment | undefined
  /** The field that has opened the last time of day. */
  let timeField: Place | undefined
  /** A calendar whose title opens nothing may take a press on it for one beside it. */
  let isClosedByTitle = false
  const look = async () => readPanels((await news()).filter(({ isCovered }) => !isCovered))

  /** Once it is known how far an arrow goes, it is pressed as often as it fits into the way. */
  async function goOn(arrow: Place, next: Move, times: number) {
    if (times < 1 || !next || !('turn' in next) || !isSameSpot(next.turn, arrow)) return false
    const spot = await touch.findSpot(next.turn.ref)
    if (spot) await touch.clickInRow(spot, times)
    return spot !== null
  }

  /**
   * Phones' calendars show month below month, and nothing to turn them by. Those out of sight are often
   * drawn a moment later, in the place of others.
   */
  async function scrollTo(panels: Panel[], move: Move, { year = 0, month = 1 }: Moment) {
    const from = placeOf(panels)
    const [first, last] = [1, 28].map((day) => panels[0]?.cells.get(day))
    const canTurn = panels.some(({ back, forward }) => back.length + forward.length > 0)
    if (canTurn || (move && 'set' in move) || from === undefined || !first || !last) return false
    const isThere = move && 'choose' in move
    const rows = (year * 12 + month - from) * (last.y - first.y) * 1.5
    const isMoved = isThere
      ? await run(z.boolean(), 'showInList', move.choose.ref)
      : await run(z.boolean(), 'scrollAround', first.ref, rows)
    if (isMoved) await settle(DRAWN_LATE_MS)
    return isMoved
  }

  async function take(move: NonNullable<Move>) {
    if ('set' in move) await setField(move.set, move.number, move.set.role !== 'spinbutton')
    else await click('turn' in move ? move.turn : move.choose)
  }

  /** A day that was chosen already, as by what was typed, may be given up by the press. */
  async function pressDay(day: Place, findAgain: () => Promise<Place | undefined>) {
    const isMarked = (place: Place) => run(z.boolean(), 'isMarked', place.ref)
    const wasMarked = await isMarked(day)
    await click(day)
    const again = wasMarked ? await findAgain() : undefined
    if (again && !(await isMarked(again))) await click(again)
  }

  /** Goes from month to month, or by way of the years, until the day is chosen. */
  async function findDay(moment: Moment, end: End, isParted: boolean): Promise<boolean> {
    /** The title names the year but opens nothing. */
    let isMute = isClosedByTitle
    /** The year and the month are only shown in fields, and turned by arrows. */
    let isStiff = false
    let misses = 0
    const read = async () => {
      const panels = panelsFor(end, await look(), isParted)
      // A month that stays out of reach can be brought to where the first one is.
      return (misses > 1 ? panels.slice(0, 1) : panels).map((panel) => ({
        ...panel,
        ...(isMute && { yearTitle: undefined }),
        ...(isStiff && { yearField: undefined, monthField: undefined }),
      }))
    }
    const findAgain = async () => {
      const move = nextMove(await read(), moment)
      return move && 'choose' in move ? move.choose : undefined
    }
    let panels = await read()
    const seen = new Set([viewOf(panels)])
    for (let turns = 0, stays = 0; turns < MOST_TURNS && stays < MOST_STAYS; turns++) {
      if (!nextMove(panels, moment)) {
        // Drawn anew, its arrows may not be known as such yet.
        await sharpen()
        panels = await read()
      }
      const before = panels
      const move = nextMove(before, moment)
      if (!(await scrollTo(before, move, moment))) {
        // Typed into its field, it may seem to be taken.
        if (isShut(before, move)) throw new Refusal(`网页的日历不让选 ${typedAs(moment, '')}`)
        if (!move) return false
        // A busy page may have drawn it anew just now.
        const isDay = 'choose' in move && move.ends
        const isOnce = isDay && end === undefined
        const isTaken = await (isOnce ? pressDay(move.choose, findAgain) : take(move)).then(
          () => true,
          () => false,
        )
        if (isTaken && isDay) return true
        // A month that still glides into its place can't be pressed yet.
        if (!isTaken) await settle(DRAWN_LATE_MS)
        if (!isTaken) misses++
      }
      panels = await read()
      if (!panels.some(({ year }) => year)) {
        // What leaves or changes may still lie over days and titles.
        await settle(DRAWN_LATE_MS)
        panels = await read()
      }
      const hasChanged = viewOf(panels) !== viewOf(before)
      stays = seen.has(viewOf(panels)) ? stays + 1 : 0
      seen.add(viewOf(panels))
      if (!move || !('turn' in move)) {
        if (panels.length === 0) return true
        isStiff ||= move !== undefined && 'set' in move && !hasChanged
      } else if (move.turn.ref === before[0]?.yearTitle?.ref) {
        isClosedByTitle = (await news()).length === 0
        if (isClosedByTitle) return false
        isMute ||= !hasChanged
        if (hasChanged && !panels.some((one) => leadsTo(one, moment))) {
          await chooseListed(moment.year!)
          panels = await read()
        }
      } else if (
        await goOn(move.turn, nextMove(panels, moment), timesLeft(before, panels, moment))
      ) {
        panels = await read()
      }
    }
    return false
  }

  /** Wheels for an appointment offer whole days. */
  async function chooseDay({ year, month, day }: Moment): Promise<boolean> {
    const isIt = ({ text }: Place) => tellsSame(text, { year, month, day })
    const place = day === undefined ? undefined : findDays(await news()).find(isIt)
    if (place) await click(place)
    return place !== undefined
  }

  /** Whole times in a list of the browser's own. */
  async function chooseListedTime(time: Moment): Promise<boolean> {
    for (const { ref, choices } of await news()) {
      const text = choices.find((one) => IS_TIME.test(one) && tellsSame(one, time))
      if (text === undefined) continue
      await run(z.string(), 'choose', ref, [text])
      return true
    }
    return false
  }

  /** Whole times to choose from; some offer the hours first, and 14:00 leads on to 14:30. */
  async function chooseTime({ hour, minute }: Moment): Promise<boolean> {
    let isChosen = false
    for (let presses = 0; presses < 2; presses++) {
      const listed = (await news()).filter(({ text, isField }) => !isField && IS_TIME.test(text))
      const find = (at = 0) => listed.find(({ text }) => tellsSame(text, { hour, minute: at }))
      const exact = find(minute)
      const time = listed.length > 1 ? (exact ?? find()) : undefined
      if (!time) break
      await click(time)
      isChosen = exact !== undefined
    }
    return isChosen
  }

  /** A list of times may offer nothing but the next digits of what is written. */
  async function typeTime({ ref, isField, line }: Place, time: Moment): Promise<boolean> {
    if (!isField || !(await run(z.boolean(), 'enter', ref))) return false
    await touch.type(typedAs(time, line))
    await settle()
    return (await news()).some((place) => place.ref === ref && tellsSame(place.text, time))
  }

  /** The time of day beside a calendar, or behind what shows it. */
  async function setTime(time: Moment, end: End): Promise<boolean> {
    const choose = async () =>
      (await turnDials(time, end)) || (await chooseListedTime(time)) || (await chooseTime(time))
    if (await choose()) return true
    if (end === 'start') {
      // Calendars for a start and an end with their times ask for both days first.
      startTime = time
      return true
    }
    for (const opener of timeOpeners(await news()).slice(0, MOST_OPENERS)) {
      await click(opener)
      const isChosen = await choose()
      timeField = opener.isField ? opener : undefined
      const isHalf = ({ ref, text }: Place) => ref === opener.ref && /^\d{1,2}:$/.test(text)
      if (isChosen && !(await news()).some(isHalf)) return true
      if (await typeTime(opener, time)) return true
    }
    return false
  }

  /** The start may have a field of its own for its time, before the one that the end's was chosen in. */
  async function setStartTime(time: Moment) {
    const own = timeOpeners(await news()).findLast(({ isField }) => isField)
    if (!timeField || !own || own.ref === timeField.ref) return turnDials(time, 'start')
    await click(own)
    return (await turnDials(time, undefined)) || chooseTime(time)
  }

  return {
    /** Before anything is typed: a calendar of days or months asks for one. */
    async assertTold({ year, quarter, month, day }: Moment) {
      if (year === undefined || day !== undefined) return
      const kind = (await look())[0]?.kind
      if (kind === 'days') throw new UntoldPart('日')
      if (kind === 'months' && month === undefined && !quarter) throw new UntoldPart('月')
    },
    /** Whether there is a calendar, or numbers to turn. */
    async isOpen() {
      const places = await news()
      return (
        findColumns(places).length > 1 ||
        findDays(places).length > 0 ||
        findDials(places, { hour: 0, minute: 0 }).length > 1 ||
        readPanels(places).length > 0
      )
    },
    /** `isParted`: the start and the end of a time have a calendar each, though nothing tells. */
    async pick(moment: Moment, end?: End, isParted = false): Promise<boolean> {
      const { hour, minute = 0, ...day } = moment
      if (hour !== undefined && day.day === undefined) return setTime({ hour, minute }, end)
      const isCalendar = day.year !== undefined && (await look()).length > 0
      if (isCalendar ? !(await findDay(day, end, isParted)) : !(await chooseDay(day))) {
        return !isCalendar && turnDials(moment, end)
      }
      if (hour === undefined) return true
      timeField = undefined
      const isSet = await setTime({ hour, minute }, end)
      if (startTime && end === 'end') await setStartTime(startTime)
      if (end !== 'start') startTime = undefined
      return isSet
    },
  }
}

export type Days = ReturnType<typeof createDays>
