import { z } from 'zod'
import { splitArea } from './areas'
import type { Dates } from './dates'
import type { Control, Fields } from './fields'
import { createKeypad, keysFor } from './keypad'
import type { Lists } from './lists'
import { readMoment } from './moments'
import type { Picking } from './picking'
import { choicesOf, findOption, isOption, levelsOf, type Place } from './places'
import type { PageScripts } from './scripts'
import { isYesOrNo, type Ticks } from './ticks'
import type { Touch } from './touch'
import type { Typing } from './typing'
import type { Words } from './words'

const Ref = z.string().nullable()

interface Ways {
  dates: Dates
  ticks: Ticks
  typing: Typing
  words: Words
  picking: Picking
  count: (ref: string, value: string) => Promise<string | null>
}

/** Whatever pages draw to be pressed: only what a press brings tells what it is. */
export function createPressed(
  lists: Lists,
  fields: Fields,
  run: PageScripts,
  touch: Touch,
  { dates, ticks, typing, words, picking, count }: Ways,
) {
  const pressKeys = createKeypad(fields, touch)

  /** What the field opens, or what is pressed beside it. */
  async function openLate(ref: string): Promise<Place[]> {
    const opened = await lists.opened()
    const chooser = opened.length === 0 && (await run(Ref, 'chooserBeside', ref))
    if (!chooser) return opened
    await lists.click({ ref: chooser })
    return lists.opened()
  }

  /** A calendar may keep its own field shut, and write there what is chosen. */
  async function pickBeside(ref: string, control: Control, value: string): Promise<string | null> {
    const time = control.isDate ? readMoment(value) : undefined
    const chooser = time && (await run(Ref, 'chooserBeside', ref))
    if (!chooser) return null
    await lists.begin(ref)
    await lists.click({ ref: chooser })
    await lists.opened()
    return dates.finish(ref, control, time)
  }

  async function typeKeys(ref: string, keys: Place[], value: string): Promise<string> {
    const typed = await pressKeys(ref, keys, value)
    await lists.confirm()
    await lists.close(ref)
    return typed
  }

  async function answer(ref: string, control: Control, value: string, opened: Place[]) {
    const keys = keysFor(opened, value)
    if (keys.length > 0) return typeKeys(ref, keys, value)
    const field = await run(Ref, 'inPlaceOf', ref)
    const [first = value] = [...choicesOf(value), ...levelsOf(value)]
    const isOffered =
      findOption(opened, value) ?? findOption(opened, first) ?? splitArea(opened, value)
    if (field && !isOffered) return words.writeInPlace(ref, field, value)
    const time = findOption(opened, value) ? undefined : readMoment(value)
    if (time && (await dates.isOpen())) return dates.finish(ref, control, time)
    // A switch or a box that is only drawn: the click was the answer already.
    // Phones' sheets draw no hand over what they offer.
    const bare = opened.filter((one) => isOption({ ...one, role: 'option' }))
    const isListed = opened.filter(isOption).length > 1 || (isOffered && bare.length > 1)
    const isTick = isYesOrNo(value) && !isListed
    return isTick ? ticks.tick(ref, control, value) : picking.chooseFrom(ref, control, value)
  }

  /** Of a group the one that is called so; null where nothing is. */
  const pressNamed = async (ref: string, control: Control, value: string) =>
    (await ticks.pressStar(ref, value)) ??
    (await ticks.pressNamed(ref, control, value)) ??
    (await ticks.writeOther(ref, value))

  async function press(ref: string, control: Control, value: string): Promise<string> {
    const counted = await count(ref, value)
    if (counted !== null) return counted
    const isTick = isYesOrNo(value)
    if (isTick) await run(z.unknown(), 'noteLook', ref)
    const opened = await lists.open(ref, false)
    if (opened.length > 0 || isTick) return answer(ref, control, value, opened)
    // Fields that are read-only against browsers' own suggestions take words once they are pressed.
    const now = await fields.describe(ref).catch(() => control)
    if (now.kind === 'text') return typing.typeInto(ref, now, value)
    return answer(ref, control, value, await openLate(ref))
  }

  return { press, pressNamed, pickBeside }
}
