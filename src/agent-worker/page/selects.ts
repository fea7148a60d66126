import { z } from 'zod'
import { splitArea } from './areas'
import { digitsIn } from './dials'
import type { Control, RowPlace } from './fields'
import { findMeant, splitLevels, splitSums } from './meaning'
import { blameEnd, partOf, readMoment, splitRange, UntoldPart } from './moments'
import { choicesOf, findOption, holds, levelsOf, type Place, plain } from './places'
import type { PageScripts } from './scripts'
import type { Touch } from './touch'

/** Lists that depend on another get their options from the site. */
const LOADED_WITHIN = 1200
const Texts = z.array(z.string())
const UNITS = ['年', '月', '日', '时', '分']

/** What is chosen, and what is left for the lists beside it. */
interface Choice {
  texts: string[]
  rest: string
  /** The list has only a part of what was said, and may have been asked for no more. */
  isPart?: boolean
}

const toPlace = (text: string) => ({ text, role: 'option', isField: false, isOff: false }) as Place

export function nameIn(offered: string[], wanted: string): string | undefined {
  return findOption(offered.map(toPlace), wanted)?.text ?? findMeant(offered, wanted)
}

/** The one option that a longer text names: 合肥市 of 安徽省合肥市包河区. */
function findWithin(offered: string[], wanted: string): Choice | undefined {
  const text = plain(wanted)
  const isNamed = (one: string) => plain(one).length > 1 && holds(text, plain(one))
  const [only, ...others] = offered.filter(isNamed)
  if (only === undefined || others.length > 0) return undefined
  const rest = text.slice(text.indexOf(plain(only)) + plain(only).length)
  return { texts: [only], rest, isPart: true }
}

function choiceOf(offered: string[], value: string): Choice | undefined {
  const whole = nameIn(offered, value)
  if (whole !== undefined) return { texts: [whole], rest: '' }
  const [first = '', ...rest] = levelsOf(value)
  const level = rest.length > 0 ? nameIn(offered, first) : undefined
  if (level !== undefined) return { texts: [level], rest: rest.join('/') }
  const [from, to] = splitSums(value) ?? []
  const least = from && findOption(offered.map(toPlace), from)?.text
  if (least) return { texts: [least], rest: to! }
  const places = offered.map(toPlace)
  const [start, left] = splitArea(places, value) ?? splitLevels(places, value) ?? []
  if (start !== undefined) return { texts: [start], rest: left!, isPart: true }
  return findWithin(offered, value)
}

/** 2027届 and 九月 tell a number of a date, 2027年上半年 tells more than that. */
const numberIn = (text: string) =>
  digitsIn(text) ?? (/^\d+[^\d季半]*$/.test(text) ? parseInt(text, 10) : NaN)

/** Which number of a date a list has: its caption says it, or its numbers do. */
function unitOf(name: string, offered: string[]): string {
  const [, said = ''] = / ([年月日时分])$/.exec(name) ?? []
  const numbers = offered.map(numberIn).filter((number) => !isNaN(number))
  const most = Math.max(...numbers)
  if (said || numbers.length < offered.length - 1) return said
  if (most > 1900 && most < 2100) return '年'
  return most === 12 ? '月' : most > 27 && most < 32 ? '日' : ''
}

/** What may follow in the row of a date: its next number, or the others where it is told as 九月 18, 2004. */
function unitsAfter(done: string[]): string[] {
  const next = UNITS[UNITS.indexOf(done.at(-1)!) + 1]!
  if (done[0] === '日' && done.length === 1) return [next, '月']
  return done[0] !== '年' && done.includes('月') && done.includes('日') ? [next, '年'] : [next]
}

/** Lists of the browser's own. */
export function createSelects(
  run: PageScripts,
  { settle }: Touch,
  describe: (ref: string) => Promise<Control>,
  fillNext: (place: RowPlace, now: string, rest: string[], isPart?: boolean) => Promise<string>,
  tickBeside: (ref: string, word: string) => Promise<string | null>,
) {
  const offeredBy = (ref: string) => run(Texts, 'optionsOf', ref)
  const take = (ref: string, texts: string[]) => run(z.string(), 'choose', ref, texts)

  /** Options may still be on their way. */
  async function choose(
    ref: string,
    value: string,
    find: (offered: string[]) => Choice | undefined,
  ) {
    const start = performance.now()
    for (;;) {
      const choice = find(await offeredBy(ref))
      if (choice) return { now: await take(ref, choice.texts), ...choice }
      const now = await take(ref, [value]).catch((error: Error) => error)
      if (typeof now === 'string') return { now, rest: '' }
      if (performance.now() - start > LOADED_WITHIN) throw now
      await settle()
    }
  }

  /** What a row of lists asks for beyond the year has to be told before the year is changed. */
  async function assertTold(ref: string, value: string) {
    const moment = readMoment(value)
    let control = await describe(ref)
    const units = [unitOf(control.name, await offeredBy(ref))]
    if (!moment || !units[0]) return
    while (partOf(moment, units.at(-1)!)) {
      const next = await run(z.string().nullable(), 'listAfter', control.place)
      if (!next) return
      control = await describe(next)
      const unit = control.kind === 'select' ? unitOf(control.name, await offeredBy(next)) : ''
      if (!unitsAfter(units).includes(unit)) return
      units.push(unit)
    }
    if (units.length > 1) throw new UntoldPart(units.at(-1)!)
  }

  /** A date has a list for each of its numbers. */
  async function chooseDate(
    ref: string,
    { name, place }: Control,
    value: string,
    before: string[],
  ) {
    const moment = readMoment(value)
    const unit = unitOf(name, await offeredBy(ref))
    const part = moment && partOf(moment, unit)
    if (!part) return null
    const { now } = await choose(ref, part, (offered) => {
      const one = offered.find((text) => numberIn(text) === Number(part))
      return one === undefined ? undefined : { texts: [one], rest: '' }
    })
    await settle()
    const done = [...before, unit]
    const units = unitsAfter(done).filter((one) => partOf(moment, one))
    const next = units.length > 0 && (await run(z.string().nullable(), 'listAfter', place))
    if (!next) return now
    const control = await describe(next)
    const isOfDate =
      control.kind === 'select' && units.includes(unitOf(control.name, await offeredBy(next)))
    return isOfDate ? `${now}-${await select(next, control, value, done)}` : now
  }

  async function select(
    ref: string,
    control: Control,
    value: string,
    before: string[] = [],
  ): Promise<string> {
    const date = await chooseDate(ref, control, value, before)
    if (date !== null) return date
    if (control.type === 'select-multiple') {
      const find = (offered: string[]) => {
        const texts = choicesOf(value).map((one) => nameIn(offered, one))
        return texts.includes(undefined) ? undefined : { texts: texts as string[], rest: '' }
      }
      return (await choose(ref, value, find)).now
    }
    const find = (offered: string[]) => choiceOf(offered, value)
    const { now, rest, isPart } = { isPart: false, ...(await choose(ref, value, find)) }
    return rest ? fillNext(control.place, now, levelsOf(rest), isPart) : now
  }

  async function selectEnd(ref: string, value: string) {
    const word = readMoment(value) ? null : await tickBeside(ref, value)
    return word ?? select(ref, await describe(ref), value)
  }

  /** A start and an end have lists of their own. */
  async function selectRange([first, second]: [string, string], [start, end]: [string, string]) {
    await assertTold(first, start)
    await assertTold(second, end).catch(blameEnd)
    const now = await select(first, await describe(first), start)
    const until = await selectEnd(second, end).catch((error: Error) => {
      throw new Error(`只选上了开始「${now}」，结束没有选上：${error.message}`, { cause: error })
    })
    return `${now} 至 ${until}`
  }

  return async (ref: string, control: Control, value: string) => {
    const range = splitRange(value)
    const offered = range ? await offeredBy(ref) : []
    const isWhole = !unitOf(control.name, offered) || nameIn(offered, value) !== undefined
    // A year alone may be meant for its own list.
    if (!range && readMoment(value)?.month !== undefined) await assertTold(ref, value)
    if (!range || isWhole) return select(ref, control, value)
    if (control.pair) return selectRange(control.pair, range)
    throw new Error('这里只能选一个日期，给出的是一段时间：请把开始和结束分别填写')
  }
}
