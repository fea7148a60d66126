import type { Moment } from './moments'
import { plain, type Place } from './places'

const HAN = '〇一二三四五六七八九十'
const LATIN = ['jan', 'feb', 'mar', 'apr', 'may', 'jun', 'jul', 'aug', 'sep', 'oct', 'nov', 'dec']

function hanNumber(text: string): number {
  if (text.length === 1) return HAN.indexOf(text)
  return text.startsWith('十') ? 10 + HAN.indexOf(text[1]!) : NaN
}

/** The month that a text names; a bare number may be anything. */
function monthIn(text: string): number | undefined {
  const [, digits] = /(\d{1,2})\s*月/.exec(text) ?? []
  if (digits) return Number(digits)
  const [, han] = /([一二三四五六七八九十]{1,2})\s*月/.exec(text) ?? []
  if (han) return hanNumber(han)
  const latin = LATIN.findIndex((name) => new RegExp(`\\b${name}`, 'i').test(text))
  if (latin >= 0) return latin + 1
  const [, after] = /\d{4}\s*[-/.]\s*(\d{1,2})(?!\d)/.exec(text) ?? []
  return after ? Number(after) : undefined
}

export const yearIn = (text: string) => {
  const [year] = /(?<!\d)(1[89]|20|21)\d\d(?!\d)/.exec(text) ?? []
  return year ? Number(year) : undefined
}

const dayIn = (text: string) => {
  const [, day] = /^(\d{1,2})(日|号)?$/.exec(text) ?? []
  const number = Number(day)
  return number >= 1 && number <= 31 ? number : undefined
}

/** In months: further away than this a list of years is the shorter way. */
const MANY_TURNS = 48

export interface Panel {
  kind: 'days' | 'months' | 'years'
  year: number | undefined
  month: number | undefined
  /** What there is to choose from, by its number. */
  cells: Map<number, Place>
  /** The text that names the year, which often opens a list of them. */
  yearTitle: Place | undefined
  /** From the one that goes back furthest to the one that goes forward furthest. */
  back: Place[]
  forward: Place[]
}

const isArrow = ({ role, text, isField }: Place) =>
  role !== '' &&
  !isField &&
  !/^[-–—/·.|:]$/.test(text) &&
  (!/[\p{L}\p{N}]/u.test(text) || /^(上|下|前|后)一?个?(月|年)$|^(prev|next)/i.test(text))

const isInLine = (one: Place, other: Place) =>
  Math.abs(one.y + one.height / 2 - other.y - other.height / 2) < 16

function panelOf(kind: Panel['kind'], head: Place[], cells: Map<number, Place>): Panel {
  const titles = head.filter(({ text }) => yearIn(text) || monthIn(text))
  const told = titles.map(({ text }) => text).join(' ')
  const loose = head.find(({ text }) => /^\d{1,2}$/.test(text))
  const [first] = titles
  const middle = first ? first.x + first.width / 2 : 0
  const all = head.filter(isArrow).toSorted((one, other) => one.x - other.x)
  // Days that belong to no month may be empty, and look like arrows without a word.
  const beside = all.filter((arrow) => first && isInLine(arrow, first))
  // One alone rather closes it.
  const arrows = beside.length > 0 ? beside : all.length > 1 ? all : []
  const back = arrows.filter(({ x }) => x < middle)
  // All on one side of the title, some with a way back to today between them.
  const half = Math.floor(arrows.length / 2)
  return {
    kind,
    year: yearIn(told),
    month: monthIn(told) ?? (loose && Number(loose.text)),
    cells,
    yearTitle: head.find(({ text, role, isField }) => role && !isField && yearIn(text)),
    back: back.length > 0 ? back : arrows.slice(0, half),
    forward: (back.length > 0 ? arrows.slice(back.length) : arrows.slice(-half)).toReversed(),
  }
}

/** A month's days: what stands before its first or after its last belongs to the neighbours. */
function daysFrom(run: Place[]): Map<number, Place> {
  const cells = new Map<number, Place>()
  const isStart = ({ text }: Place, at: number) =>
    dayIn(text) === 1 && dayIn(run[at + 1]?.text ?? '') === 2
  const start = run.findIndex(isStart)
  for (const place of run.slice(Math.max(0, start))) {
    const day = dayIn(place.text)!
    if (day !== cells.size + 1) break
    cells.set(day, place)
  }
  return cells
}

/** The panels of a calendar among what a click has brought up, in reading order. */
export function readPanels(places: Place[]): Panel[] {
  const panels: Panel[] = []
  let head: Place[] = []
  let run: Place[] = []
  const close = () => {
    const days = daysFrom(run)
    if (days.size >= 28) {
      panels.push(panelOf('days', head, days))
      head = []
    } else head.push(...run)
    run = []
  }
  for (const [at, place] of places.entries()) {
    const text = plain(place.text)
    const isDay = dayIn(text) !== undefined
    // A month may be told by its number alone, which then stands by itself.
    const isAlone = run.length === 0 && dayIn(plain(places[at + 1]?.text ?? '')) === undefined
    if (isDay && !isAlone) run.push({ ...place, text })
    else if (run.length === 0) head.push(place)
    else if (yearIn(text) || monthIn(text) || (isArrow(place) && run.length >= 28)) {
      close()
      head.push(place)
    }
  }
  close()
  return panels.length > 0 ? panels : readCoarse(places)
}

/** A single column is a wheel. */
const columnsOf = (places: Place[]) =>
  new Set(places.map(({ x, width }) => Math.round((x + width / 2) / 10))).size

/** Months or years to choose from. */
function readCoarse(places: Place[]): Panel[] {
  const isMonth = ({ text }: Place) =>
    monthIn(text) !== undefined && !yearIn(text) && plain(text).length <= 4
  const months = places.filter(isMonth)
  if (months.length >= 12 && columnsOf(months) > 1) {
    return Array.from({ length: Math.floor(months.length / 12) }, (_, at) => {
      const own = months.slice(at * 12, at * 12 + 12)
      const from = at === 0 ? 0 : places.indexOf(months[at * 12 - 1]!) + 1
      const head = places.slice(from, places.indexOf(own[0]!))
      return panelOf('months', head, new Map(own.map((one) => [monthIn(one.text)!, one])))
    })
  }
  const years = places.filter(({ text }) => /^\d{4}年?$/.test(plain(text)))
  if (years.length < 9 || columnsOf(years) < 2) return []
  const cells = new Map(years.map((one) => [yearIn(one.text)!, one]))
  return [panelOf('years', places.slice(0, places.indexOf(years[0]!)), cells)]
}

export type Move = { choose: Place; ends: boolean } | { turn: Place; isLast: boolean } | undefined

/** The next click on the way to a day, a month or a year. */
export function nextMove(panels: Panel[], { year, month, day }: Moment): Move {
  const [first] = panels
  if (!first || year === undefined) return undefined
  if (first.kind === 'years') {
    const cell = first.cells.get(year)
    if (cell) return { choose: cell, ends: month === undefined }
    const isEarlier = year < Math.min(...first.cells.keys())
    return turn(isEarlier ? first.back[0] : first.forward[0])
  }
  const isThere = (panel: Panel) =>
    panel.year === year && (panel.kind === 'months' || panel.month === (month ?? 1))
  const there = panels.find(isThere)
  if (there) {
    const cell = there.cells.get((there.kind === 'months' ? month : (day ?? 1)) ?? 1)
    if (!cell) return undefined
    return { choose: cell, ends: there.kind === 'days' || day === undefined }
  }
  const ways = panels.map((panel) => {
    const away = ((panel.year ?? year) - year) * 12
    const months = panel.kind === 'months' ? away : away + (panel.month ?? 1) - (month ?? 1)
    const arrows = months > 0 ? panel.back : panel.forward
    return { panel, months: Math.abs(months), arrows }
  })
  // Two panels may turn together or each by itself, some with arrows on their outer sides only.
  const near = ways
    .filter(({ arrows, panel }) => arrows.length > 0 || panel.yearTitle)
    .toSorted((one, other) => one.months - other.months)[0]
  if (!near) return undefined
  const { panel, months, arrows } = near
  if (months > MANY_TURNS && panel.yearTitle) return turn(panel.yearTitle)
  const isFar = panel.kind === 'months' || months >= 12
  const arrow = isFar ? arrows[0] : arrows.at(-1)
  return turn(arrow, arrow === arrows[0]) ?? turn(panel.yearTitle)
}

const turn = (place: Place | undefined, isLast = true): Move => place && { turn: place, isLast }
