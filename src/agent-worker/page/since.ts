import { z } from 'zod'
import type { Days } from './days'
import type { Control, Fields } from './fields'
import type { Lists } from './lists'
import { splitRange, tellsSame, type Moment } from './moments'
import { findOption, Place } from './places'
import type { PageScripts } from './scripts'
import type { Touch } from './touch'

const NEAR = 30

interface Picking {
  days: Days
  open: (ref: string) => Promise<void>
  close: (ref: string) => Promise<void>
  fillMoment: (ref: string, control: Control, moment: Moment) => Promise<string>
}

/** Fills in times that have begun and still go on: 2026.07-至今. */
export function createSince(
  lists: Lists,
  { describe, shown, shownOnce }: Pick<Fields, 'describe' | 'shown' | 'shownOnce'>,
  run: PageScripts,
  touch: Touch,
  { days, open, close, fillMoment }: Picking,
) {
  /** The word for a time that goes on: in what is open, beside the fields, or where the end is chosen. */
  async function findWord(ref: string, word: string): Promise<Place | undefined> {
    const listed = findOption(await lists.news(), word)
    if (listed) return listed
    const { place } = await describe(ref)
    const isBeside = (one: Place) => Math.abs(one.y - place.y) < NEAR
    const beside = (await run(z.array(Place), 'all')).filter(isBeside)
    return findOption(beside, word) ?? findOption(await lists.open(ref), word)
  }

  const isOn = (ref: string) =>
    describe(ref).then(
      (box) => box.isOn,
      () => false,
    )

  /** 长期 and 至今 may be a box beside the field; null where there is none. */
  async function tickBeside(ref: string, word: string): Promise<string | null> {
    const { place } = await describe(ref)
    const isBeside = (one: Place) => one.ref !== ref && Math.abs(one.y - place.y) < NEAR
    const option = findOption((await run(z.array(Place), 'all')).filter(isBeside), word)
    if (!option) return null
    if (!(await isOn(option.ref))) {
      await run(z.unknown(), 'noteLook', option.ref)
      await lists.click(option)
      await touch.rest()
    }
    if (!(await isOn(option.ref))) throw new Error(`「${option.text}」点击后没有选上`)
    return option.text
  }

  /** A time that goes on has a word in place of its end; null where only words are wanted. */
  async function fillSince(ref: string, control: Control, start: Moment, word: string) {
    const [first, second] = control.pair ?? [ref]
    await open(first)
    if (await days.isOpen()) await days.pick(start, 'start')
    else if (!second) return null
    else await fillMoment(first, await describe(first), start)
    if (!second) await lists.turnToEnd()
    const option = await findWord(second ?? first, word)
    if (!option) {
      await close(first)
      throw new Error(`没有地方选择「${word}」`)
    }
    if (!(await isOn(option.ref))) {
      await run(z.unknown(), 'noteLook', option.ref)
      await lists.click(option)
    }
    await lists.confirm()
    await close(second ?? first)
    await touch.rest()
    const isStart = (text: string) => tellsSame(splitRange(text)?.[0] ?? text, start)
    const now = await shownOnce(isStart, first)
    const end = await shown(second ?? first)
    if (isStart(now) && (end.includes(word) || (await isOn(option.ref))))
      return second ? `${now} ${word}` : now
    throw new Error(`选择「${word}」后显示为「${second ? `${now} ${end}` : now}」`)
  }

  return { fillSince, tickBeside }
}
