import type { Moment } from './moments'
import { plain, type Place } from './places'

const UNITS = ['year', 'month', 'day', 'hour', 'minute'] as const
const marks = { year: '年', month: '月', day: '日', hour: '时', minute: '分' }

const numberIn = (text: string) => {
  const [, digits] = /^(\d{1,4})[年月日号时点分]?$/.exec(plain(text)) ?? []
  return digits === undefined ? undefined : Number(digits)
}

/** Columns of numbers, each of them below the other: the wheels of phones, the times of calendars. */
export function findWheels(places: Place[]): Place[][] {
  const columns = new Map<number, Place[]>()
  for (const place of places) {
    if (numberIn(place.text) === undefined) continue
    const middle = Math.round((place.x + place.width / 2) / 8)
    const near = [middle, middle - 1, middle + 1].find((key) => columns.has(key)) ?? middle
    columns.set(near, [...(columns.get(near) ?? []), place])
  }
  return [...columns.values()]
    .filter((column) => column.length >= 2)
    .toSorted(([one], [other]) => one!.x - other!.x)
}

export interface WheelTurn {
  wheel: Place[]
  number: number
  /** Missing while the wheel has turned it out of sight. */
  place: Place | undefined
}

/** Which number to choose in each column for a moment; one without a day is a time of day. */
export function turnsFor(all: Place[][], moment: Moment): WheelTurn[] {
  const isTime = moment.year === undefined
  const isHours = (column: Place[]) => column.every(({ text }) => numberIn(text)! < 60)
  const wheels = isTime ? all.filter(isHours) : all
  const units = isTime ? UNITS.slice(3) : UNITS
  return wheels.flatMap((column, at) => {
    const unit = UNITS.find((one) => column[0]!.text.endsWith(marks[one])) ?? units[at]
    const wanted = unit && (moment[unit] ?? (unit === 'day' ? 1 : undefined))
    if (wanted === undefined) return []
    const place = column.find(({ text }) => numberIn(text) === wanted)
    return { wheel: column, number: wanted, place }
  })
}

export interface Spinner {
  value: number
  up: Place
  down: Place
}

const middleOf = ({ x, width }: Place) => x + width / 2

/** Numbers that stand alone between an arrow above and one below. */
export function findSpinners(places: Place[]): Spinner[] {
  const arrows = places.filter(({ role, text }) => role !== '' && !/[\p{L}\p{N}]/u.test(text))
  return places.flatMap((place) => {
    const value = numberIn(place.text)
    if (value === undefined) return []
    const beside = arrows.filter((one) => Math.abs(middleOf(one) - middleOf(place)) < 14)
    const up = beside.findLast((one) => one.y < place.y && place.y - one.y < 60)
    const down = beside.find((one) => one.y > place.y && one.y - place.y < 60)
    return up && down ? [{ value, up, down }] : []
  })
}
