import { z } from 'zod'
import { readPanels, type End, type Panel } from './calendar'
import { IS_MONTH, IS_YEAR, numberIn } from './date-words'
import { digitsIn, findDials, findHalf, isAfternoon, nearestOf, type Dial } from './dials'
import type { Lists } from './lists'
import type { Moment } from './moments'
import type { Place } from './places'
import type { PageScripts } from './scripts'
import type { Touch } from './touch'

const MOST_TRIES = 8
const DRAWN_LATE_MS = 300
const FOLLOWS_WITHIN = 900

const two = (number: number) => String(number).padStart(2, '0')

const middleOf = ({ x, width }: Place) => x + width / 2

/** Whether a number stands in line with the days of a calendar, as those of its neighbours do. */
function isAmongDays(place: Place, panels: Panel[]): boolean {
  return panels.some(({ cells }) => {
    const days = [...cells.values()]
    const [first, below] = [days[0]!, days[7] ?? days[0]!]
    const rows = (place.y - first.y) / (below.y - first.y)
    const isInRow = Math.abs(rows - Math.round(rows)) < 0.1
    return isInRow && days.some((day) => Math.abs(middleOf(day) - middleOf(place)) < 3)
  })
}

/** Sets the numbers of a picker: by fields, columns, wheels or arrows. */
export function createTurning(
  { news, click, turnTo, reveal, findAnywhere }: Lists,
  run: PageScripts,
  touch: Touch,
) {
  const { settle } = touch

  /** A drawn list of years or months may show only some of them: the nearest one leads on. */
  async function chooseListed(number: number): Promise<boolean> {
    const isYear = number > 12
    const isListed = ({ text, isField }: Place) =>
      !isField && (isYear ? IS_YEAR.test(text) : IS_MONTH.test(text))
    const listed = (await news()).filter(isListed)
    const nearest = nearestOf(listed, ({ text }) => text, number)
    const isIt = nearest && numberIn(nearest.text) === number
    const place = isIt
      ? nearest
      : ((await reveal(`${number}`)) ??
        (await reveal(`${number}${isYear ? '年' : '月'}`)) ??
        nearest)
    if (place?.role) await click(place)
    return Boolean(place?.role)
  }

  async function typeNumber({ ref }: Place, number: number): Promise<boolean> {
    if (!(await run(z.boolean(), 'enter', ref))) return false
    await touch.typeKeys(two(number))
    // Keys may go past a field in a frame; a text does not.
    const isTyped = (await run(z.string(), 'typedIn', ref)).includes(`${number}`)
    if (!isTyped && (await run(z.boolean(), 'enter', ref))) await touch.type(two(number))
    await run(z.unknown(), 'leaveInFrame', ref)
    return true
  }

  /** A field within the picker: a list of the browser's own, a drawn one, or a place for digits. */
  async function setField(field: Place, number: number, isList = false) {
    if (field.role === 'slider') {
      await run(z.string(), 'setNative', field.ref, String(number), true)
      return
    }
    const nearest = nearestOf(field.choices, String, number)
    if (nearest !== undefined) await run(z.string(), 'choose', field.ref, [nearest])
    else if (isList || !(await typeNumber(field, number))) {
      await click(field)
      if (!(await chooseListed(number))) await typeNumber(field, number)
    }
    await settle()
  }

  async function readDials(moment: Moment, end: End): Promise<Dial[]> {
    const places = (await news()).filter(({ isAside }) => !isAside)
    const panels = readPanels(places)
    // Times that have opened above a calendar may stand in line with its days.
    const inSight = panels.filter(({ cells }) =>
      [...cells.values()].some(({ isCovered }) => !isCovered),
    )
    const isDay = (place: Place) => isAmongDays(place, place.isCovered ? panels : inSight)
    const heads = panels.flatMap(({ yearField, monthField }) => [yearField?.ref, monthField?.ref])
    return findDials(
      places.filter((place) => (place.isField ? !heads.includes(place.ref) : !isDay(place))),
      moment,
      end,
    )
  }

  /** What the first press does tells how many are needed. */
  async function pressArrows(read: () => Promise<Dial | undefined>): Promise<boolean> {
    for (let tries = 0; tries < MOST_TRIES; tries++) {
      const { arrows, number, value = 0 } = (await read()) ?? {}
      if (!arrows || number === value) return arrows !== undefined
      const way = number! > value ? 'up' : 'down'
      await click(arrows[way])
      const next = await read()
      const step = next ? Math.abs(next.value! - value) : 0
      if (!next || step === 0) return false
      const times = Math.floor(Math.abs(number! - next.value!) / step)
      const spot = times > 0 && (await touch.findSpot(next.arrows![way].ref))
      if (spot) await touch.clickInRow(spot, times)
    }
    return false
  }

  async function findInColumn({ column, number }: Dial): Promise<Place | undefined> {
    // A year may go without its century.
    const isIt = ({ text }: Place) => [number, number % 100].includes(digitsIn(text)!)
    return column && (column.find(isIt) ?? (await findAnywhere(column, `${number}`)))
  }

  async function turnDial(read: () => Promise<Dial | undefined>): Promise<boolean> {
    const dial = await read()
    if (!dial) return false
    if (dial.arrows) return pressArrows(read)
    if (dial.field) await setField(dial.field, dial.number)
    const place = await findInColumn(dial)
    if (place) await click(place)
    return (dial.field ?? place) !== undefined
  }

  /** A wheel may turn back while another one is turned. */
  async function keepTurned(moment: Moment, end: End) {
    for (const dial of await readDials(moment, end)) {
      const place = await findInColumn(dial)
      if (place) await turnTo(place.ref)
    }
  }

  /** Wheels may be filled one after the other, each from the site. */
  async function dialAt(at: number, moment: Moment, end: End): Promise<Dial | undefined> {
    const start = performance.now()
    const asked = [moment.year, moment.month, moment.day].filter((part) => part !== undefined)
    for (;;) {
      const dials = await readDials(moment, end)
      const isWhole = dials[at] || at === 0 || at >= asked.length
      if (isWhole || performance.now() - start > FOLLOWS_WITHIN) return dials[at]
      await settle(DRAWN_LATE_MS)
    }
  }

  /** Each is read anew: a column changes with what is chosen in the one before it. */
  async function turnDials(moment: Moment, end: End): Promise<boolean> {
    let count = 0
    for (; await dialAt(count, moment, end); count++) {
      const turn = () => turnDial(async () => (await readDials(moment, end))[count])
      // A page may draw a column anew just before the click.
      if (!(await turn().catch(turn))) return false
    }
    await keepTurned(moment, end)
    const half = moment.hour === undefined ? undefined : findHalf(await news(), moment)
    const choice = half?.choices.find((one) => isAfternoon(one) === moment.hour! >= 12)
    if (half && choice) await run(z.string(), 'choose', half.ref, [choice])
    else if (half && count > 0) await click(half)
    return count > 0
  }

  return { setField, chooseListed, turnDials }
}
