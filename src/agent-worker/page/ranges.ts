import type { Days } from './days'
import type { Control, Fields } from './fields'
import type { Lists } from './lists'
import { blameEnd, tellsHow, tellsRange, tellsSame, type Moment } from './moments'
import { findOption, plain, type Place } from './places'

interface Picking {
  days: Days
  open: (ref: string) => Promise<void>
  close: (ref: string) => Promise<void>
  fillMoment: (ref: string, control: Control, moment: Moment) => Promise<string>
  typeMoment: (ref: string, control: Control, moment: Moment) => Promise<boolean>
  typeTimes: (ref: string, control: Control, times: Moment[]) => Promise<boolean>
}

/** Fills in times with a start and an end. */
export function createRanges(
  lists: Lists,
  { describe, shown, shownOnce, enter }: Pick<Fields, 'describe' | 'shown' | 'shownOnce' | 'enter'>,
  { days, open, close, fillMoment, typeMoment, typeTimes }: Picking,
) {
  /** Two fields that have nothing in common but their frame. */
  async function fillEach(refs: string[], times: Moment[]) {
    for (const [at, ref] of refs.entries()) await fillMoment(ref, await describe(ref), times[at]!)
  }

  async function typeWhole(ref: string, control: Control, times: Moment[]) {
    await lists.open(ref)
    await enter(ref)
    await typeTimes(ref, control, times)
    await lists.confirm()
    await close(ref)
  }

  /** Calendars of days with their times may want their last word after each end. */
  async function goToEnd(second: string | undefined, asksTwice: boolean) {
    if (asksTwice) await lists.confirm(1)
    if (!second || (await days.isOpen())) return
    await lists.confirm()
    await lists.open(second)
  }

  /** Ends with a time of day are set sooner by the keyboard, where that is taken. */
  async function typeEnds([first, second]: [string, string], [start, end]: [Moment, Moment]) {
    await open(first)
    if (!(await days.isOpen())) return
    await typeMoment(first, await describe(first), start)
    await goToEnd(second, true)
    await typeMoment(second, await describe(second), end)
    await lists.confirm(1)
    await close(first)
  }

  /** Answers whether there was a calendar to choose the start in. */
  async function pickEnds(
    [first, second]: string[],
    control: Control,
    [start, end]: [Moment, Moment],
    isAgain: boolean,
  ) {
    const hasTimes = start.hour !== undefined
    const canType = second !== undefined && !isAgain && !hasTimes
    if (canType) await typeMoment(first!, control, start)
    if (!second) await lists.turnToStart()
    if (!(await days.pick(start, 'start', isAgain))) return false
    await goToEnd(second, hasTimes)
    if (canType) await typeMoment(second, control, end)
    if (!second) await lists.turnToEnd()
    if (await days.pick(end, 'end', isAgain).catch(blameEnd)) await lists.confirm()
    return true
  }

  /** An appointment may be offered as a whole: 3月5日 14:00-15:00. */
  async function choose(ref: string, option: Place) {
    await lists.click(option)
    await lists.confirm()
    await close(ref)
    const now = await shownOnce((text) => plain(text).includes(plain(option.text)), ref)
    if (!plain(now).includes(plain(option.text))) throw new Error(`选择后显示为「${now}」`)
    return now
  }

  /** Answers what the fields show then; nothing where they take no text, or ask for days alone. */
  async function write(
    [first, second]: [string, string?],
    control: Control,
    times: [Moment, Moment],
  ) {
    const refs = second ? [first, second] : [first]
    const show = () => shownOnce((text) => tellsRange(text, ...times), ...refs)
    if (control.kind !== 'text') return ''
    if (!second && !tellsHow(control.example)) return ''
    if (!second) await typeWhole(first, control, times)
    if (!second) return show()
    if (times[0].hour === undefined) return ''
    await typeEnds([first, second], times)
    const now = await show()
    if (tellsRange(now, ...times) || !tellsSame(await shown(second), times[1])) return now
    // A start behind the old end is refused until the end has changed.
    await typeEnds([first, second], times)
    return show()
  }

  /** Both ends of a time that share one calendar, or have one each; null where only words are wanted. */
  return async (ref: string, control: Control, times: [Moment, Moment], said: string) => {
    const [start, end] = times
    const refs = control.pair ?? [ref]
    const [first, second] = refs
    const isDone = (text: string) => tellsRange(text, start, end)
    const isPlain = !second && control.kind === 'text' && !tellsHow(control.example)
    let now = await write([first, second], control, times)
    // Where a time was chosen before, the first click may have moved its end.
    for (let tries = 0; tries < 2 && !isDone(now); tries++) {
      await open(first)
      if (isPlain && (await lists.news()).length === 0) return null
      const listed = findOption(await lists.news(), said, true)
      if (listed) return choose(first, listed)
      if (second && !(await days.isOpen())) {
        await fillEach(refs, times)
        return shownOnce(isDone, ...refs)
      }
      await days.assertTold(start)
      await days.assertTold(end).catch(blameEnd)
      const hasCalendar = await pickEnds(refs, control, times, tries > 0)
      if (!hasCalendar && tries > 0) throw new Error('没有找到可以选择日期的日历')
      await close(first)
      if (hasCalendar) now = await shownOnce(isDone, ...refs)
    }
    if (!isDone(now)) throw new Error(`选择日期后显示为「${now}」`)
    return now
  }
}
