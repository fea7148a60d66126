import type { Fields } from './fields'
import { plain, type Place } from './places'
import type { Touch } from './touch'

/** The keys for a text, where a page draws a keypad of its own; a calendar has numbers of two digits, too. */
export function keysFor(places: Place[], text: string): Place[] {
  const said = places.filter(({ isField }) => !isField).map((place) => plain(place.text))
  const isPad = '0123456789'.split('').every((digit) => said.includes(digit))
  if (!isPad || said.some((one) => /^\d{2,}$/.test(one))) return []
  const letters = plain(text).split('')
  const keys = letters.flatMap((letter) => places.find((one) => plain(one.text) === letter) ?? [])
  return keys.length === letters.length ? keys : []
}

export function createKeypad({ shown }: Pick<Fields, 'shown'>, touch: Touch) {
  /** Keys drawn for phones answer to a finger only, others to the mouse. */
  return async function pressKeys(ref: string, keys: Place[], text: string): Promise<string> {
    const before = await shown(ref)
    let hand: 'finger' | 'mouse' = 'finger'
    for (const [at, key] of keys.entries()) {
      const spot = await touch.findSpot(key.ref)
      if (!spot) throw await touch.whyOutOfReach(key.ref)
      await touch.tap(spot, hand)
      if (at > 0) continue
      await touch.settle()
      if ((await shown(ref)) !== before) continue
      hand = 'mouse'
      await touch.tap(spot, hand)
    }
    await touch.settle()
    const now = await shown(ref)
    if (plain(now) === plain(text)) return now
    throw new Error(`填入后显示为「${now}」`)
  }
}
