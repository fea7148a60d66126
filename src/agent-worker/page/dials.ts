import type { End } from './calendar'
import { IS_MONTH, IS_YEAR, numberIn } from './date-words'
import { UntoldPart, type Moment } from './moments'
import { plain, type Place } from './places'

const UNITS = ['year', 'month', 'day', 'hour', 'minute', 'second'] as const
/** What a moment doesn't tell, where a picker asks for it. */
const LEAST = { second: 0 }
const marks = {
  year: /年$/,
  month: /月$/,
  day: /[日号]$/,
  hour: /[时点]$/,
  minute: /分$/,
  second: /秒$/,
}
/** The veils over a wheel are wider. */
const WIDEST_ARROW = 80
const EMPTY = /^([-–_]{1,2}|h{1,2}|m{1,2}|s{1,2}|时|分|秒)$/i
const HALF = /^(am|pm|上午|下午)$/i
export const isAfternoon = (text: string) => /^(pm|下午)$/i.test(text.trim())

/** What sets one number of a moment: a field, a column to choose from, or two arrows. */
interface Means {
  /** What it shows now, where that is one number. */
  value?: number
  field?: Place
  column?: Place[]
  arrows?: { up: Place; down: Place }
}

export interface Dial extends Means {
  number: number
}

export function digitsIn(text: string): number | undefined {
  if (/^\d{1,4}[年月日号时点分秒]?$/.test(plain(text))) return parseInt(plain(text), 10)
  return IS_MONTH.test(text) ? numberIn(text) : undefined
}

function findFields(places: Place[]): Means[] {
  const isNumeric = ({ text, line, choices }: Place) =>
    choices.length > 0
      ? choices.filter((one) => digitsIn(one) !== undefined).length > 1
      : /^\d{1,2}$/.test(text) || EMPTY.test(line.trim())
  return places.filter((one) => one.isField && isNumeric(one)).map((field) => ({ field }))
}

/** Numbers below each other: the wheels of phones, the times of calendars. */
export function findColumns(places: Place[]): Place[][] {
  const columns = new Map<number, Place[]>()
  for (const place of places) {
    if (place.isField || digitsIn(place.text) === undefined) continue
    const middle = Math.round((place.x + place.width / 2) / 8)
    const near = [middle, middle - 1, middle + 1].find((key) => columns.has(key)) ?? middle
    columns.set(near, [...(columns.get(near) ?? []), place])
  }
  return (
    [...columns.values()]
      // There may be a single year to choose from.
      .filter((column) => column.length > 1 || IS_YEAR.test(column[0]!.text))
      .toSorted(([one], [other]) => one!.x - other!.x)
  )
}

const middleOf = ({ x, width }: Place) => x + width / 2

/** The arrows above and below what they change. */
function arrowsOf(place: Place, places: Place[]): Means['arrows'] {
  const beside = places.filter(
    (one) =>
      one.role !== '' &&
      one.width < WIDEST_ARROW &&
      !/[\p{L}\p{N}]/u.test(one.text) &&
      Math.abs(middleOf(one) - middleOf(place)) < 14,
  )
  const up = beside.findLast((one) => one.y < place.y && place.y - one.y < 60)
  const down = beside.find((one) => one.y > place.y && one.y - place.y < 60)
  return up && down && { up, down }
}

/** Numbers that stand alone between an arrow above and one below. */
function findSpinners(places: Place[]): Means[] {
  return places.flatMap((place) => {
    const value = digitsIn(place.text)
    const arrows = value === undefined ? undefined : arrowsOf(place, places)
    return arrows ? [{ value, arrows }] : []
  })
}

/** Columns that say what they are for may stand in any order. */
function unitTold({ column }: Means): (typeof UNITS)[number] | undefined {
  const said = column?.[0]?.text ?? ''
  if (IS_YEAR.test(said)) return 'year'
  return IS_MONTH.test(said) ? 'month' : UNITS.find((name) => marks[name].test(said))
}

/** What a picker sets the numbers of a moment by; one without a day is a time of day. */
export function findDials(places: Place[], moment: Moment, end?: End): Dial[] {
  const isTime = moment.year === undefined
  const isOfTime = ({ text }: Place) => (digitsIn(text) ?? 0) < 60
  const fields = findFields(places)
  const columns = findColumns(isTime ? places.filter(isOfTime) : places)
  const spinners = findSpinners(places)
  const areSpinners = isTime || spinners.some(({ value }) => value! > 99)
  const all =
    [fields, areSpinners ? spinners : []].find(({ length }) => length > 1) ??
    columns.map((column) => ({ column }))
  // Both ends of a time may stand side by side.
  const half = isTime && end && all.length > 3 ? all.length / 2 : all.length
  const means = end === 'end' ? all.slice(-half) : all.slice(0, half)
  const isHalved = findHalves(places).length > 0
  const told = means.map(unitTold)
  const left = (isTime ? UNITS.slice(3) : UNITS).filter((unit) => !told.includes(unit))
  return means.flatMap((one: Means, at) => {
    const unit = told[at] ?? left.shift()
    const wanted = unit && { ...LEAST, ...moment }[unit]
    if (wanted === undefined && !isTime && unit === 'month') throw new UntoldPart('月')
    if (wanted === undefined && !isTime && unit === 'day') throw new UntoldPart('日')
    if (wanted === undefined) return []
    return [{ ...one, number: unit === 'hour' && isHalved ? wanted % 12 || 12 : wanted }]
  })
}

/** Where hours go up to twelve only, the half of the day stands beside them. */
const findHalves = (places: Place[]) => places.filter(({ text }) => HALF.test(text.trim()))

/** What brings the wanted half of the day: itself, or what changes the other one. */
export function findHalf(places: Place[], { hour = 0 }: Moment): Place | undefined {
  const halves = findHalves(places)
  const wanted = halves.find(({ text }) => isAfternoon(text) === hour >= 12)
  const [only] = halves
  if (!only || (wanted && halves.length === 1)) return undefined
  return wanted ?? arrowsOf(only, places)?.up ?? only
}

/** Of all that is offered, what tells the number that comes nearest. */
export function nearestOf<Item>(offered: Item[], textOf: (one: Item) => string, number: number) {
  const away = (one: Item) => Math.abs((numberIn(textOf(one)) ?? Infinity) - number)
  const [nearest] = offered.toSorted((one, other) => away(one) - away(other))
  return nearest !== undefined && away(nearest) < Infinity ? nearest : undefined
}

const IS_DAY = /^(\d{4}[-/.年])?\d{1,2}[-/.月]\d{1,2}日?( ?(周|星期).)?$/

/** Days that are offered as a whole, one below the other. */
export function findDays(places: Place[]): Place[] {
  const listed = places.filter(({ text, isField }) => !isField && IS_DAY.test(text))
  return listed.length > 1 ? listed : []
}
