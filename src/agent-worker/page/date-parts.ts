import { z } from 'zod'
import type { Control, Fields } from './fields'
import type { Lists } from './lists'
import { partOf, readMoment, UntoldPart, type Moment } from './moments'
import { findOption, noneCalled, textsOf, type Place } from './places'
import type { PageScripts } from './scripts'
import type { Touch } from './touch'

type Parts = Control['parts']
const Parts = z.array(z.object({ ref: z.string(), unit: z.string() }))

/** Fills in dates whose numbers have a field or a drawn list each. */
export function createParts(
  lists: Lists,
  { describe, shown, shownOnce, enter }: Fields,
  run: PageScripts,
  touch: Touch,
  close: (ref: string) => Promise<void>,
) {
  async function choosePart(ref: string, unit: string, number: string): Promise<string> {
    const ways = [number, number.padStart(2, '0')].flatMap((one) => [one, `${one}${unit}`])
    const offered = await lists.open(ref)
    const option =
      offered.find(({ text }: Place) => ways.includes(text)) ??
      (await lists.reveal(number)) ??
      (await lists.reveal(`${number}${unit}`))
    if (!option) throw noneCalled(`${number}${unit}`, textsOf(offered))
    await lists.click(option)
    await close(ref)
    const isIt = (text: string) => parseInt(text, 10) === Number(number)
    const now = await shownOnce(isIt, ref)
    if (!isIt(now)) throw new Error(`选择后显示为「${now}」`)
    return now
  }

  async function typePart(ref: string, number: string): Promise<string> {
    await enter(ref)
    await touch.type(number)
    await lists.close(ref)
    return shown(ref)
  }

  function assertTold(parts: Parts, moment: Moment, of?: string) {
    const untold = parts.find(({ unit }) => partOf(moment, unit) === undefined)
    if (untold) throw new UntoldPart(untold.unit, of)
  }

  async function fillParts(parts: Parts, moment: Moment): Promise<string> {
    // A year alone may be meant for its own field.
    if (moment.month !== undefined) assertTold(parts, moment)
    const shownAs = []
    for (const { ref, unit } of parts) {
      const number = partOf(moment, unit)
      if (number === undefined) break
      const isText = (await describe(ref)).kind === 'text'
      shownAs.push(await (isText ? typePart(ref, number) : choosePart(ref, unit, number)))
    }
    return shownAs.join(/\d$/.test(shownAs[0] ?? '') ? '-' : '')
  }

  /** The lists for the end of a time follow those for its start. */
  async function partsAfter(parts: Parts): Promise<Parts> {
    const { place } = await describe(parts.at(-1)!.ref)
    const next = await run(z.string().nullable(), 'listAfter', place)
    return next ? run(Parts, 'datePartsFrom', next) : []
  }

  /** A time that goes on has a word for it among the years of its end. */
  async function chooseWord([first]: Parts, word: string): Promise<string> {
    const offered = await lists.open(first!.ref)
    const option = findOption(offered, word)
    if (!option) throw noneCalled(word, textsOf(offered))
    await lists.click(option)
    await close(first!.ref)
    return shown(first!.ref)
  }

  /** Drawn lists side by side, for a day or for a start and an end; null where there are none. */
  async function fillLists(ref: string, [start = '', end]: string[]): Promise<string | null> {
    const parts = await run(Parts, 'datePartsFrom', ref)
    const after = parts.length > 0 && end ? await partsAfter(parts) : []
    if (parts.length === 0 || (end && after.length === 0)) return null
    const until = end ? readMoment(end) : undefined
    const from = readMoment(start)!
    if (end) assertTold(parts, from)
    if (until) assertTold(after, until, '结束时间')
    const now = await fillParts(parts, from)
    if (!end) return now
    return `${now} 至 ${await (until ? fillParts(after, until) : chooseWord(after, end))}`
  }

  return { fillParts, fillLists }
}
