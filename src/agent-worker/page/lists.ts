import { z } from 'zod'
import { choicesOf, findConfirm, findOption, levelsOf, Place } from './places'
import type { PageScripts } from './scripts'
import { Spot, type Touch } from './touch'

const Places = z.array(Place)
/** Suggestions come from the site, which takes its time. */
const SUGGESTED_WITHIN = 2500
const Turn = z.object({ x: z.number(), y: z.number(), by: z.number() })
const MOST_ROLLS = 15

const textsOf = (places: Place[]) => {
  const texts = places.filter(({ text, isField }) => text && !isField).map(({ text }) => text)
  return [...new Set(texts)].slice(0, 40).join('、').slice(0, 400)
}

/** Whatever a page opens for a choice: all that has appeared since the field was touched. */
export function createLists(run: PageScripts, touch: Touch) {
  const { settle } = touch
  const news = () => run(Places, 'news')

  /** Turns the wheel that an item is on; false when it is on none, or on one that stays. */
  async function turnTo(ref: string): Promise<boolean> {
    const turn = await run(Turn.nullable(), 'turnFor', ref)
    if (!turn || Math.abs(turn.by) < 2) return false
    await touch.drag(turn, turn.by)
    await settle()
    const after = await run(Turn.nullable(), 'turnFor', ref)
    return after !== null && Math.abs(after.by) < Math.abs(turn.by) - 2
  }

  /** Wheels show a few of their items: the others are turned to, or reached by those between. */
  async function click({ ref }: Pick<Place, 'ref'>) {
    for (let rolls = 0; rolls < MOST_ROLLS; rolls++) {
      if (await touch.tryClick(ref)) return settle()
      if (await turnTo(ref)) continue
      const nearer = await run(z.string().nullable(), 'towards', ref)
      if (!nearer) break
      await touch.tryClick(nearer)
      await settle()
    }
    throw new Error(`被「${await run(z.string(), 'whatCovers', ref)}」挡住了`)
  }

  async function open(ref: string): Promise<Place[]> {
    await run(z.unknown(), 'mark', ref)
    await touch.click(ref)
    await settle()
    const places = await news()
    if (places.length > 0) return places
    // The click may have closed what was open already.
    await touch.click(ref)
    await settle()
    return news()
  }

  async function search(field: string, wanted: string): Promise<Place | undefined> {
    if (!(await run(z.boolean(), 'enter', field))) return undefined
    await touch.type(wanted)
    const start = performance.now()
    for (;;) {
      await settle()
      const option = findOption(await news(), wanted)
      if (option || performance.now() - start > SUGGESTED_WITHIN) return option
    }
  }

  async function pick(wanted: string, field?: string): Promise<Place | undefined> {
    const places = await news()
    const option = findOption(places, wanted)
    if (option) return option
    const searched = places.find(({ isField }) => isField)?.ref ?? field
    const suggested = searched && (await search(searched, wanted))
    if (suggested) return suggested
    const refs = places.map(({ ref }) => ref)
    const found = await run(z.string().nullable(), 'scan', refs, wanted)
    return found ? (await run(Places, 'all')).find(({ ref }) => ref === found) : undefined
  }

  async function pickOrFail(wanted: string, field?: string): Promise<Place> {
    const option = await pick(wanted, field)
    if (option) return option
    throw new Error(`没有「${wanted}」这个选项，现有：${textsOf(await news())}`)
  }

  /** A branch is opened by the mark before its name, where there is one. */
  async function enterLevel(option: Place) {
    const opener = await run(z.string().nullable(), 'openerOf', option.ref)
    await click(opener ? { ref: opener } : option)
  }

  return {
    news,
    open,
    click,
    /** One choice, several ones (、), or one in levels (/). `field` takes words to search by. */
    async choose(ref: string, value: string, field?: string) {
      const whole = await pick(value, levelsOf(value).length > 1 ? undefined : field)
      if (whole) return click(whole)
      const choices = choicesOf(value)
      if (choices.length > 1) {
        for (const choice of choices) {
          if ((await news()).length === 0) await open(ref)
          await click(await pickOrFail(choice, field))
        }
        return undefined
      }
      const levels = levelsOf(value)
      for (const [at, level] of levels.slice(0, -1).entries()) {
        const isOpen = findOption(await news(), levels[at + 1]!)
        if (!isOpen) await enterLevel(await pickOrFail(level))
      }
      return click(await pickOrFail(levels.at(-1) ?? value, levels.length > 1 ? undefined : field))
    },
    /** Many pickers want a last word; without it nothing is chosen. */
    async confirm() {
      const button = findConfirm(await news())
      if (button) await click(button)
    },
    async close(ref: string) {
      await run(z.unknown(), 'leave')
      await settle()
      if ((await news()).length === 0 || (await touch.clickBeside(ref))) return
      const veil = await run(Spot.nullable(), 'veilSpot')
      if (veil) await touch.clickAt(veil)
      await settle()
    },
  }
}

export type Lists = ReturnType<typeof createLists>
