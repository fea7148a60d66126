import { z } from 'zod'
import { SECRET_IS_USERS } from '@/platform/page-controls/users-part.js'
import type { Fields } from './fields'
import type { Lists } from './lists'
import { isOption, plain } from './places'
import type { PageScripts } from './scripts'
import type { Stir } from './stir'
import type { Touch } from './touch'
import { isLike } from './writing'

/** Whatever happens sooner is seen anyway. */
const SOON_MS = 100

/** Fields that keep what is typed into them. */
export function createWords(
  lists: Lists,
  { describe, shown, shownOnce, toldOnce, enter }: Fields,
  run: PageScripts,
  touch: Touch,
  { clocksOf }: Stir,
) {
  const { settle } = touch

  /** Fields that keep each word as soon as Enter is pressed, and are empty again then. */
  async function add(ref: string, words: string[]) {
    for (const word of words) {
      await enter(ref)
      await touch.type(word)
      await touch.enter()
      await settle()
      const isLeft = (await run(z.string(), 'typedIn', ref)) !== ''
      const isThere = (text: string) => plain(text).includes(plain(word))
      const isKept =
        (await lists.news()).some(({ text }) => isThere(text)) ||
        isThere(await toldOnce(isThere, ref))
      if (isLeft || !isKept) throw new Error(`「${word}」没有加上`)
    }
    await run(z.unknown(), 'noteWords', ref, words)
    await lists.close(ref)
    return words.join('、')
  }

  /** On pages that are edited in place a text turns into a field at a click, and back when that is left. */
  async function writeInPlace(ref: string, field: string, text: string) {
    if ((await describe(field)).isSecret) throw new Error(SECRET_IS_USERS)
    await enter(field)
    await touch.type(text)
    await settle()
    const { found } = await lists.suggested(field, text, 0)
    const [option, ...others] = found.filter(isOption)
    // A list that is searched this way takes what is pressed, and forgets the word.
    if (option && others.length === 0) await lists.take(option, text)
    else await lists.confirm()
    await lists.close(ref)
    const now = await shown(ref)
    if (!plain(now).includes(plain(text))) throw new Error(`填入后显示为「${now}」`)
    return now
  }

  /** Fields that take nothing but an entry of the site's forget a text only a while after they were left. */
  async function leave(ref: string) {
    const left = await clocksOf(() => run(z.unknown(), 'leave'))
    await lists.close(ref)
    if (left !== null && left > SOON_MS) await settle(left)
  }

  /** What was typed has to be there still once the field is left; if not, key by key. */
  async function keep(ref: string, isRich: boolean, text: string) {
    await leave(ref)
    const isDone = (now: string) => isLike(now, text)
    const now = await shownOnce(isDone, ref)
    if (isDone(now)) return now
    await enter(ref)
    if (isRich) await run(z.unknown(), 'write', ref, text)
    else await touch.typeKeys(text)
    await leave(ref)
    const again = await shownOnce(isDone, ref)
    if (isDone(again)) return again
    throw new Error(`填入后显示为「${again}」`)
  }

  return { add, writeInPlace, keep }
}

export type Words = ReturnType<typeof createWords>
