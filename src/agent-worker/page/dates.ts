import { z } from 'zod'
import { createParts } from './date-parts'
import { createDays } from './days'
import type { Control, Fields } from './fields'
import type { Lists } from './lists'
import {
  assertTold,
  IS_PATTERN,
  markBetween,
  readMoment,
  segmentText,
  tellsSame,
  typedAs,
  typedWithin,
  Refusal,
  UntoldPart,
  type Moment,
} from './moments'
import { createNative } from './native-dates'
import { findOption, isOption, type Place } from './places'
import { createRanges } from './ranges'
import type { PageScripts } from './scripts'
import type { Sharpen } from './senses'
import { createSince } from './since'
import type { Touch } from './touch'

const Segments = z.array(z.object({ ref: z.string(), unit: z.string() }))
/** 毕业年份 */
const OF_YEARS = /年份[\s*:：]*$/

/** A time that is offered as a whole. */
const findListed = (offered: Place[], moment: Moment) =>
  findOption(offered.filter(isOption), typedAs(moment, ''))

/** Whatever else goes wrong may be tried in another way. */
const orElse =
  <Other>(other: Other) =>
  (error: unknown) => {
    if (error instanceof Refusal) throw error
    return other
  }

/** Fills in fields for days, times of day, and times with a start and an end. */
export function createDates(
  lists: Lists,
  fields: Fields,
  run: PageScripts,
  touch: Touch,
  sharpen: Sharpen,
) {
  const { describe, shown, shownOnce, enter } = fields
  const { settle } = touch
  const days = createDays(lists, run, touch, sharpen)

  /** A picker may take a click near its field for one on it. */
  async function close(ref: string) {
    await lists.close(ref)
    if (await days.isOpen()) {
      await touch.press('Escape')
      await settle()
    }
  }

  /** Old sites open a calendar by the icon beside its field only. */
  async function open(ref: string) {
    if ((await lists.open(ref)).length > 0) return
    const icon = await run(z.string().nullable(), 'openerIn', ref)
    if (!icon) return
    await lists.click({ ref: icon })
    await lists.opened()
  }

  const { fillSince, tickBeside } = createSince(lists, { describe, shown, shownOnce }, run, touch, {
    days,
    open,
    close,
    fillMoment,
  })

  const fillNative = createNative(run, tickBeside)

  /** What a field shows in the end; a day that nobody has told is taken back. */
  async function kept(ref: string, moment: Moment): Promise<string> {
    const now = await shownOnce((text) => tellsSame(text, moment), ref)
    const isToldDay = moment.year === undefined || moment.day !== undefined
    if (isToldDay || !tellsSame(now, moment) || !readMoment(now)?.day) return now
    await run(z.unknown(), 'clear', ref)
    await lists.close(ref)
    throw new UntoldPart('日')
  }

  /** Answers whether the field has put the digits into its own form: then it has understood them. */
  async function writeTimes(
    ref: string,
    { type, name, example, value, room }: Control,
    times: Moment[],
    write: (text: string) => Promise<void>,
  ): Promise<boolean> {
    for (const moment of times) assertTold(moment, value || example)
    const isYear = type === 'number' || OF_YEARS.test(name)
    const asked = isYear ? times.map(({ year }) => ({ year })) : times
    const writeOne = (moment: Moment) =>
      times.length > 1
        ? typedAs(moment, value || example)
        : typedWithin(moment, value || example, room)
    const text = asked.map(writeOne).join(markBetween(example))
    await write(text)
    await settle()
    const isKept = async () => {
      const now = await shown(ref)
      return times.every((moment) => tellsSame(now, moment))
    }
    const isPlain = !IS_PATTERN.test(example) || (await isKept())
    if (isPlain || !(await run(z.boolean(), 'enter', ref))) return false
    // Masked fields keep a place for each number, and take nothing but digits, from the first place on.
    for (const _ of text.match(/\d+/g) ?? []) await touch.press('ArrowLeft')
    await touch.typeKeys(text.replace(/\D/g, ''))
    await settle()
    return isKept()
  }

  /** Each number of a time into its own part; an end follows its start. */
  async function writeSegments(ref: string, times: Moment[]): Promise<string> {
    const [start] = times
    if (!start) throw new Error('这一项需要日期或时间')
    const segments = await run(Segments, 'segmentsOf', ref)
    const isHalved = segments.some(({ unit }) => unit === 'half')
    const written = new Set<string>()
    let moment = start
    for (const { ref: segment, unit } of segments) {
      if (written.has(unit)) {
        moment = times[1] ?? moment
        written.clear()
      }
      written.add(unit)
      if (unit === 'day' || unit === 'month') assertTold(moment, 'yyyy-mm-dd')
      const text = segmentText(moment, unit, isHalved)
      if (text === undefined) continue
      // Parted dates may take digits only where the mouse has been.
      if (!(await run(z.boolean(), 'enter', segment))) await touch.click(segment)
      await touch.typeKeys(text)
      await settle()
    }
    await lists.confirm()
    await close(ref)
    const isDone = (text: string) => times.every((one) => tellsSame(text, one))
    const now = await shownOnce(isDone, ref)
    if (isDone(now) || isHalved) return now
    throw new Error(`填入后显示为「${now}」`)
  }

  /** What is typed turns the calendar there at once; some fields take it only while they are open. */
  async function typeMoment(ref: string, control: Control, moment: Moment) {
    // A calendar may have taken the place of the whole page.
    const now = await describe(ref).catch(() => undefined)
    if (now?.kind !== 'text' || !(await run(z.boolean(), 'enter', ref))) return false
    return writeTimes(ref, control, [moment], (text) => touch.type(text))
  }

  const { fillParts, fillLists } = createParts(lists, fields, run, touch, close)

  /** A field that was typed into holds after a failure what it held before. */
  async function takeBack(ref: string, { kind, value }: Control) {
    if (kind !== 'text' || (await shown(ref)) === value) return
    await run(z.unknown(), 'clear', ref)
    if (value) await touch.type(value)
    await close(ref)
  }

  async function fillMoment(ref: string, control: Control, moment: Moment): Promise<string> {
    try {
      return await tryMoment(ref, control, moment)
    } catch (error) {
      await takeBack(ref, control).catch(() => {})
      throw error
    }
  }

  async function tryMoment(ref: string, control: Control, moment: Moment) {
    const offered = await lists.open(ref, control.kind !== 'text')
    // A component library parts its dates only once they are pressed.
    const { kind } = await describe(ref).catch(() => control)
    if (kind === 'segments') {
      const written = await writeSegments(ref, [moment]).catch(orElse(null))
      if (written !== null) return written
      await lists.open(ref)
    }
    await days.assertTold(moment)
    if (!findListed(offered, moment) && (await typeMoment(ref, control, moment))) {
      await lists.confirm()
      await close(ref)
      const now = await kept(ref, moment)
      if (tellsSame(now, moment)) return now
      await lists.open(ref)
    }
    return finish(ref, control, moment)
  }

  /** In what the field has opened; answers what it shows then. `part` is what is left to choose. */
  async function pickMoment(ref: string, moment: Moment, part = moment) {
    const offered = await lists.news()
    const listed = findListed(offered, part)
    if (listed && !(await days.isOpen())) await lists.click(listed)
    // What was typed may do where a calendar can't be used.
    else if (offered.length > 0 && (await days.pick(part).catch(orElse(false)))) {
      await lists.confirm()
    }
    await close(ref)
    return kept(ref, moment)
  }

  async function finish(ref: string, control: Control, moment: Moment) {
    const now = await pickMoment(ref, moment)
    if (tellsSame(now, moment)) return now
    if (control.kind === 'text') {
      await enter(ref)
      // What the field shows by now tells best how it writes.
      await writeTimes(ref, { ...control, value: now }, [moment], (text) => touch.typeKeys(text))
      await close(ref)
    }
    // Typing may have opened it again: what stands there then is only asked for, not taken.
    if (!(await days.isOpen())) await open(ref)
    const { hour, minute = 0, ...day } = moment
    // Calendars that close at their day would give it up when it is pressed again.
    const isDaySet = hour !== undefined && day.day !== undefined && tellsSame(now, day)
    const again = await pickMoment(ref, moment, isDaySet ? { hour, minute } : moment)
    if (tellsSame(again, moment)) return again
    throw new Error(`选择日期后显示为「${again}」`)
  }

  const fillRange = createRanges(
    lists,
    { describe, shown, shownOnce, enter },
    {
      days,
      open,
      close,
      fillMoment,
      typeMoment,
      typeTimes: (ref, control, times) =>
        writeTimes(ref, control, times, (text) => touch.type(text)),
    },
  )

  /** A time that has ended goes on no more: a ticked 至今 would overrule its end, or keep it shut. */
  async function untickEndless(ref: string, isRange: boolean) {
    const box = await run(z.string().nullable(), 'endlessBeside', ref, isRange)
    if (!box) return
    await lists.click({ ref: box })
    await settle()
  }

  return {
    untickEndless,
    fillNative,
    tickBeside,
    async fillSegments(ref: string, { pair }: Control, times: Moment[]) {
      await lists.begin(ref)
      if (!pair || times.length < 2) return writeSegments(ref, times)
      const written = []
      for (const [at, time] of times.entries()) written.push(await writeSegments(pair[at]!, [time]))
      return written.join(' ')
    },
    fillParts,
    fillLists,
    fillMoment,
    finish,
    fillRange,
    fillSince,
    isOpen: () => days.isOpen(),
  }
}

export type Dates = ReturnType<typeof createDates>
