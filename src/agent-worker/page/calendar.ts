import { monthIn, numberIn, quarterIn, yearIn, IS_YEAR } from './date-words'
import { quarterOf, UntoldPart, type Moment } from './moments'
import { plain, type Place } from './places'

/** Below a day may stand its feast, or that a time begins there: "1元旦", "15开始". */
const IS_DAY = /^(\d{1,2})(?![年月时点分秒天个])\p{Script=Han}{0,4}$/u

const dayIn = (text: string) => {
  const [, day] = IS_DAY.exec(text) ?? []
  const number = Number(day)
  return number >= 1 && number <= 31 ? number : undefined
}

const isMonthList = (choices: string[]) =>
  choices.length === 12 && choices.every((one, at) => numberIn(one) === at + 1)

/** In months: further away than this a list of years is the shorter way. */
const MANY_TURNS = 48

export type End = 'start' | 'end' | undefined

export interface Panel {
  kind: 'days' | 'months' | 'quarters' | 'years'
  year: number | undefined
  month: number | undefined
  /** Where the start and the end of a time have a calendar each. */
  isFor: End
  /** What there is to choose from, by its number. */
  cells: Map<number, Place>
  /** The text that names the year, which often opens a list of them. */
  yearTitle: Place | undefined
  /** Fields that tell them, and take others. */
  yearField: Place | undefined
  monthField: Place | undefined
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

const isAbove = ({ x, width }: Place, cells: Map<number, Place>) => {
  const places = [...cells.values()]
  const middle = x + width / 2
  return places.some((one) => one.x <= middle) && places.some((one) => one.x + one.width >= middle)
}

function endIn(head: Place[]): End {
  const says = (word: RegExp) => head.some(({ text, isField }) => !isField && word.test(text))
  const [isStart, isEnd] = [says(/^(开始|起始|start)/i), says(/^(结束|截止|end)/i)]
  if (isStart === isEnd) return undefined
  return isStart ? 'start' : 'end'
}

/** To a decade, a year and a month back and forward, with a way back to today. */
const MOST_ARROWS = 8

/** Arrows to both sides of a title turn what it says. */
function arrowsAround(title: Place | undefined, row: Place[]): Place[] {
  const at = title ? row.indexOf(title) : -1
  const around = [row[at - 1], row[at + 1]].filter((one) => one && isArrow(one))
  return at > 0 && around.length === 2 ? (around as Place[]) : []
}

function arrowsOf(head: Place[], titles: Place[]): Pick<Panel, 'back' | 'forward'> {
  const [first] = titles
  const all = head.filter(isArrow).toSorted((one, other) => one.x - other.x)
  // Days that belong to no month may be empty, and look like arrows without a word.
  const beside = all.filter((arrow) => first && isInLine(arrow, first))
  const row = [...beside, ...titles].toSorted((one, other) => one.x - other.x)
  const [years, months] = [yearIn, monthIn].map((read) =>
    arrowsAround(
      titles.find(({ text }) => read(text)),
      row,
    ),
  )
  if (years?.[0] && months?.[0] && years[0] !== months[0]) {
    return { back: [years[0], months[0]], forward: [years[1]!, months[1]!] }
  }
  // One alone rather closes it, and many are days of a month that isn't drawn yet.
  const areSome = all.length > 1 && all.length <= MOST_ARROWS
  const arrows = beside.length > 0 ? beside : areSome ? all : []
  const back = arrows.filter(({ x }) => first && x < first.x + first.width / 2)
  // All on one side of the title, some with a way back to today between them.
  const half = Math.floor(arrows.length / 2)
  return {
    back: back.length > 0 ? back : arrows.slice(0, half),
    forward: (back.length > 0 ? arrows.slice(back.length) : arrows.slice(-half)).toReversed(),
  }
}

/** A day that is told above a calendar is the chosen one, and says nothing of what is shown. */
const IS_CHOSEN = /\d{4}\s*[-/.年]\s*\d{1,2}\s*[-/.月]\s*\d{1,2}/

function panelOf(kind: Panel['kind'], above: Place[], cells: Map<number, Place>): Panel {
  const head = above.filter(({ text, isField }) => isField || !IS_CHOSEN.test(text))
  const fields = head.filter(({ isField }) => isField)
  const yearField = fields.findLast(({ text }) => IS_YEAR.test(text))
  const monthField = fields.findLast(
    ({ text, choices }) => !yearIn(text) && (monthIn(text) || isMonthList(choices)),
  )
  const named = head.filter(
    (one) => (!one.isField || one === yearField) && (yearIn(one.text) || monthIn(one.text)),
  )
  // Months and years may be offered above the days whose title has opened them.
  const titles = kind === 'days' ? named : named.filter((one) => isInLine(one, named.at(-1)!))
  // Above all may stand the month that was chosen, and two months side by side.
  const near = titles.filter((one) => isAbove(one, cells))
  const said = (read: (text: string) => number | undefined) =>
    near.map(({ text }) => read(text)).findLast((number) => number !== undefined) ??
    titles.map(({ text }) => read(text)).find((number) => number !== undefined)
  const loose = head.find(({ text }) => /^\d{1,2}$/.test(text))
  return {
    kind,
    year: said(yearIn),
    month: monthField
      ? numberIn(monthField.text)
      : (said(monthIn) ?? (loose && Number(loose.text))),
    cells,
    yearTitle: titles.find(({ text, role, isField }) => role && !isField && yearIn(text)),
    yearField,
    monthField,
    isFor: endIn(head),
    ...arrowsOf(head, titles),
  }
}

/** The months in a row of numbers: what stands before or after their days belongs to the neighbours. */
function monthsIn(run: Place[]): Map<number, Place>[] {
  const months = [new Map<number, Place>()]
  for (const place of run) {
    const day = dayIn(place.text)!
    if (day !== months.at(-1)!.size + 1) months.push(new Map())
    if (day === months.at(-1)!.size + 1) months.at(-1)!.set(day, place)
  }
  // In a single column they are a wheel.
  return months.filter((days) => days.size >= 28 && columnsOf([...days.values()]) > 1)
}

/** The next number may come behind the feast or the old name of a day. */
const isBeforeDay = ([next, second]: Place[]) => {
  const isNamed = /^\p{Script=Han}{2,4}$/u.test(next?.text ?? '')
  return dayIn(plain((isNamed ? second : next)?.text ?? '')) !== undefined
}

/** The panels of a calendar among what a click has brought up, in reading order. */
export function readPanels(places: Place[]): Panel[] {
  const panels: Panel[] = []
  let head: Place[] = []
  let run: Place[] = []
  const close = () => {
    const months = monthsIn(run)
    if (months.length === 0) head.push(...run)
    for (const days of months) {
      panels.push(panelOf('days', head, days))
      head = []
    }
    run = []
  }
  for (const [at, place] of places.entries()) {
    const text = plain(place.text)
    const isDay = !place.isField && dayIn(text) !== undefined
    // A month may be told by its number alone, which then stands by itself.
    const isAlone = run.length === 0 && !isBeforeDay(places.slice(at + 1, at + 3))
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

/** Two that turn each by itself are for the start and for the end; others show what comes next. */
export function panelsFor(end: End, panels: Panel[], isParted = false): Panel[] {
  if (!end) return panels
  const own = panels.filter(({ isFor }) => !isFor || isFor === end)
  const [first, second] = own
  if (!first || !second || own.length > 2) return own
  const placeOf = ({ year = 0, month = 1 }: Panel) =>
    year * (first.kind === 'days' ? 12 : 1) + month
  const canPart = own.every(({ back, forward }) => back.length > 0 && forward.length > 0)
  const isApart = isParted || placeOf(second) !== placeOf(first) + 1
  return canPart && isApart ? [end === 'start' ? first : second] : own
}

/** A single column is a wheel. */
const columnsOf = (places: Place[]) =>
  places
    .map(({ x, width }) => x + width / 2)
    .toSorted((one, other) => one - other)
    .filter((middle, at, all) => at === 0 || middle - all[at - 1]! > 8).length

/** Months or years to choose from: numbers that follow each other, in more than one column. */
function readCoarse(places: Place[]): Panel[] {
  const told = places.flatMap((place, at) => {
    const isTitle = place.isField || yearAndMonth(place.text)
    const number = isTitle ? undefined : (quarterIn(place.text) ?? numberIn(place.text))
    return number === undefined ? [] : [{ place, number, at }]
  })
  const panels: Panel[] = []
  let from = 0
  for (let start = 0, end = 1; start < told.length; start = end++) {
    while (told[end]?.number === told[end - 1]!.number + 1) end++
    const run = told.slice(start, end)
    const [first] = run
    const isYears = first!.number > 1000 && run.length >= 9
    const isMonths = first!.number === 1 && run.length === 12
    const isQuarters = run.length === 4 && run.every(({ place }) => quarterIn(place.text))
    if (!(isYears || isMonths || isQuarters) || columnsOf(run.map(({ place }) => place)) < 2)
      continue
    const cells = new Map(run.map(({ place, number }) => [number, place]))
    const kind = isYears ? 'years' : isMonths ? 'months' : 'quarters'
    panels.push(panelOf(kind, places.slice(from, first!.at), cells))
    from = run.at(-1)!.at + 1
  }
  return panels
}

const yearAndMonth = (text: string) => yearIn(text) !== undefined && monthIn(text) !== undefined

export type Move =
  | { choose: Place; ends: boolean }
  | { turn: Place }
  | { set: Place; number: number }
  | undefined

const ASKED = { days: '日', months: '月', quarters: '季度', years: '年' }

/** The next click on the way to a day, a month, a quarter or a year. */
export function nextMove(panels: Panel[], moment: Moment): Move {
  const { year, month, day } = moment
  const [first] = panels
  if (!first || year === undefined) return undefined
  if (first.kind === 'years') {
    const cell = first.cells.get(year)
    if (cell) return { choose: cell, ends: month === undefined && !moment.quarter }
    const isEarlier = year < Math.min(...first.cells.keys())
    return turn(isEarlier ? first.back[0] : first.forward[0])
  }
  const isThere = (panel: Panel) =>
    panel.year === year && (panel.kind !== 'days' || panel.month === (month ?? 1))
  const there = panels.find(isThere)
  if (there) {
    const wanted = { quarters: quarterOf(moment), months: month, days: day, years: year }[
      there.kind
    ]
    if (wanted === undefined) throw new UntoldPart(ASKED[there.kind])
    const cell = there.cells.get(wanted)
    if (!cell) return undefined
    return { choose: cell, ends: there.kind !== 'months' || day === undefined }
  }
  const ways = panels.map((panel) => {
    const away = ((panel.year ?? year) - year) * 12
    const months = panel.kind !== 'days' ? away : away + (panel.month ?? 1) - (month ?? 1)
    const arrows = months > 0 ? panel.back : panel.forward
    return { panel, months: Math.abs(months), arrows }
  })
  // Two panels may turn together or each by itself, some with arrows on their outer sides only.
  const near = ways
    .filter(({ arrows, panel }) => arrows.length > 0 || panel.yearTitle || panel.yearField)
    .toSorted((one, other) => one.months - other.months)[0]
  if (!near) return undefined
  const { panel, months, arrows } = near
  if (panel.yearField && panel.year !== year) return { set: panel.yearField, number: year }
  if (panel.monthField && month) return { set: panel.monthField, number: month }
  if (months > MANY_TURNS && panel.yearTitle) return turn(panel.yearTitle)
  const isFar = panel.kind !== 'days' || months >= 12
  const arrow = isFar ? arrows[0] : arrows.at(-1)
  return turn(arrow ?? panel.yearTitle)
}

const turn = (place: Place | undefined): Move => place && { turn: place }

/** Days that a site doesn't take are grey, and so is the last way to their month, or it is gone. */
export function isShut(panels: Panel[], move: Move): boolean {
  const [canGoBack, canGoOn] = [
    panels.some(({ back }) => back.length > 0),
    panels.some(({ forward }) => forward.length > 0),
  ]
  if (!move) return panels[0]?.kind === 'days' && canGoBack !== canGoOn
  if ('choose' in move) return move.ends && move.choose.isOff
  if (!('turn' in move)) return false
  const ways = panels.flatMap(({ back, forward }) => [back, forward])
  return ways.find((way) => way.includes(move.turn))?.every(({ isOff }) => isOff) ?? false
}
