import { z } from 'zod'
import type { Opened } from './branches'
import { isOffered } from './offers'
import { findOption, type Place } from './places'
import type { PageScripts } from './scripts'
import type { Touch } from './touch'

const EXPLORED_WITHIN = 15_000
const FOLLOWED_WITHIN = 700
const Rows = z.array(z.object({ ref: z.string(), text: z.string() }))

const allTexts = (places: Place[]) => places.map(({ text }) => text).join()

/** Options that a wheel has turned away, or holds only for one item of its neighbour. */
export function createTurnedAway(
  run: PageScripts,
  { settle }: Touch,
  { news, arrived, click }: Pick<Opened, 'news' | 'arrived' | 'click'>,
) {
  /** What there is to choose, also what is turned away on a wheel. */
  async function withWheels(places: Place[]): Promise<Place[]> {
    const shown = places.filter(({ isField }) => !isField)
    const refs = shown.map(({ ref }) => ref)
    const rows = refs.length > 0 ? await run(Rows, 'rowsOnWheels', refs) : []
    const like = { ...shown[0]!, role: 'option', isOff: false }
    return rows.length > 0
      ? [...places, ...rows.map((row) => ({ ...like, ...row, line: row.text }))]
      : places
  }

  /** An option that is there to be chosen, be it turned away on its wheel. */
  async function findAnywhere(places: Place[], wanted: string): Promise<Place | undefined> {
    const all = await withWheels(places)
    const isNumber = ({ text }: Place) =>
      /^\d+\D?$/.test(text) && parseInt(text, 10) === Number(wanted)
    const same = findOption(places, wanted, true)
    return same ?? findOption(all, wanted) ?? all.slice(places.length).find(isNumber)
  }

  /** Wheels side by side: what the second one holds shows only for the item that the first one has turned to. */
  async function turnThrough(wanted: string): Promise<Place | undefined> {
    const start = performance.now()
    const refs = (await news()).filter(isOffered).map(({ ref }) => ref)
    const all = refs.length > 0 ? await run(Rows, 'rowsOnWheels', refs) : []
    const first = all[0] ? await run(Rows, 'rowsOnWheels', [all[0].ref]) : []
    if (first.length === all.length) return undefined
    for (const row of first) {
      if (performance.now() - start > EXPLORED_WITHIN) return undefined
      const before = allTexts(await withWheels(await news()))
      await click(row)
      const option = findOption(await changed(before), wanted)
      if (option) return option
    }
    return undefined
  }

  /** What wheels hold once the next one has followed its neighbour. */
  async function changed(before: string): Promise<Place[]> {
    const start = performance.now()
    for (;;) {
      const places = await withWheels(await arrived())
      if (allTexts(places) !== before || performance.now() - start > FOLLOWED_WITHIN) return places
      await settle()
    }
  }

  return { withWheels, findAnywhere, turnThrough }
}
