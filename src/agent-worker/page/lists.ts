import { createChoosing } from './choosing'
import { createOffers } from './offers'
import { createOpenings } from './openings'
import { findButton, type Place } from './places'
import type { PageScripts } from './scripts'
import type { Sharpen } from './senses'
import { createSuggestions } from './suggestions'
import { createTaken } from './taken'
import type { Touch } from './touch'

const LEADS_ON = /^(下一步|继续|next)$/i
const IS_START = /^(开始|起始|start)/i
const IS_END = /^(结束|截止|end)/i

/** Whatever a page opens for a choice: all that has appeared since the field was touched. */
export function createLists(run: PageScripts, touch: Touch, sharpen: Sharpen) {
  const taken = createTaken(run)
  const openings = createOpenings(run, touch, sharpen, taken.forget)
  const { news, arrived, click, isOnWheel } = openings
  const { findAnywhere, scan, take, choose } = createChoosing(run, touch, sharpen, openings, taken)

  return {
    ...openings,
    taken,
    take,
    choose,
    findAnywhere,
    ...createSuggestions(run, touch, sharpen, arrived),
    offered: createOffers(run, news),
    /** What a list has further up or down is moved into view. */
    reveal: async (wanted: string): Promise<Place | undefined> => {
      const found = await scan(await news(), wanted)
      return found ? (await news()).find(({ ref }) => ref === found) : undefined
    },
    /** Nothing happens to what is on no wheel. */
    turnTo: async (ref: string) => (await isOnWheel(ref)) && openings.turnTo(ref),
    /** A picker with a tab for each end may still show the other one. */
    async turnToStart() {
      const tabs = (await news()).filter(({ role }) => role === 'tab')
      const start = findButton(tabs, IS_START)
      if (start) await click(start)
    },
    /** Phones' pickers ask for the start first, and show the end behind a button or a tab. */
    async turnToEnd() {
      const places = await news()
      const tabs = places.filter(({ role, isField }) => role !== '' && !isField)
      const next = findButton(places, LEADS_ON) ?? findButton(tabs, IS_END)
      if (next) await click(next)
    },
  }
}

export type Lists = ReturnType<typeof createLists>
