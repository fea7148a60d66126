import { z } from 'zod'
import type { Control, Fields, RowPlace } from './fields'
import type { Lists } from './lists'
import { choicesOf, isOption, levelsOf } from './places'
import type { PageScripts } from './scripts'
import type { Touch } from './touch'
import type { Words } from './words'

/** Lists that depend on another get their options from the site. */
const LOADED_WITHIN = 1200

type Fill = (ref: string, value: string) => Promise<string>

/** Answers a field out of what it opens, and reads there what has become of it. */
export function createPicking(
  lists: Lists,
  { describe, shown, toldOnce }: Fields,
  words: Words,
  run: PageScripts,
  { settle }: Touch,
  fill: Fill,
) {
  /** What is left of a value belongs to the next list of the row, which is often drawn anew first. */
  async function fillNext(
    place: RowPlace,
    now: string,
    rest: string[],
    isPart = false,
  ): Promise<string> {
    const start = performance.now()
    for (;;) {
      await settle()
      const isLate = performance.now() - start > LOADED_WITHIN
      const next = await run(z.string().nullable(), 'listAfter', place)
      // A site may ask for the province alone.
      if (!next && isPart) return now
      if (!next && isLate) throw new Error(`只选上了「${now}」，没有地方选择「${rest.join('/')}」`)
      if (!next) continue
      try {
        return `${now}/${await fill(next, rest.join('/'))}`
      } catch (error) {
        if (isLate) throw error
      }
    }
  }

  /** What was chosen has to be there once the list is closed: by its name, or as one of a number. */
  async function showsTaken(ref: string, { value: old }: Control): Promise<string> {
    const { taken } = lists
    await lists.confirm()
    await lists.close(ref)
    const told = await toldOnce(taken.tells, ref)
    const now = await shown(ref)
    if (taken.goesOn(now)) {
      throw new Error(`网页还选上了下一级，成了「${now}」，请用 / 写出每一级`)
    }
    const isCount = taken.count() > 1 && now !== old && /\d/.test(now)
    if (taken.tells(now) || taken.names(told) || isCount || taken.tellsCode(now)) return now
    const beside = (await taken.leftBeside()) || (await taken.leftMarked())
    if (taken.tells(beside)) return beside
    throw taken.whyNot(now)
  }

  async function chooseFrom(ref: string, control: Control, value: string): Promise<string> {
    // Lists that can be searched take words only while they are open.
    // To make room for a list the page may have moved.
    const { kind, place } = await describe(ref).catch(() => control)
    const field = kind === 'text' || control.isCombined ? ref : undefined
    const several = choicesOf(value)
    const rest = await lists.choose(ref, value, field).catch(async (error: unknown) => {
      // Nothing is offered where people write their own.
      if (several.length < 2 || (await lists.news()).some(isOption)) throw error
      await words.add(ref, several).catch(() => {
        throw error
      })
      return null
    })
    if (rest === null) return several.join('、')
    if (rest.length > 0) {
      // Left open it would lie over the next one.
      await lists.close(ref)
      return fillNext(place, levelsOf(value)[0]!, rest)
    }
    return showsTaken(ref, control)
  }

  return { fillNext, showsTaken, chooseFrom }
}

export type Picking = ReturnType<typeof createPicking>
