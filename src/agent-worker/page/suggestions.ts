import { z } from 'zod'
import { findSuggestions, isOption, type Place, plain, textsOf } from './places'
import type { PageScripts } from './scripts'
import type { Sharpen } from './senses'
import type { Touch } from './touch'

const Placed = z.object({ place: z.object({ x: z.number(), y: z.number(), width: z.number() }) })
/** Below its field, or above it where there is more room. */
const FARTHEST = 600
const LOADED_WITHIN = 6000

const ENTERS = /按?(回车|enter)键?/i
const ADDS = /添加|新增|新建|创建|create|\badd\b/i

interface Suggested {
  found: Place[]
  /** What else is offered, when nothing of it has the text. */
  others: string
}

/** What sites offer for a typed text. `arrived` answers what has appeared since the field was touched. */
export function createSuggestions(
  run: PageScripts,
  { settle }: Touch,
  sharpen: Sharpen,
  arrived: () => Promise<Place[]>,
) {
  /** What is typed may show elsewhere, too; what completes it hangs at the field. */
  async function hangingAt(ref: string, found: Place[]): Promise<Place[]> {
    const field = found.length > 0 && (await run(Placed, 'control', ref).catch(() => null))
    if (!field) return found
    const { x, y, width } = field.place
    const isNear = (one: Place) =>
      one.x < x + width && one.x + one.width > x && Math.abs(one.y - y) < FARTHEST
    return found.filter(isNear)
  }

  async function othersOf(places: Place[]) {
    if (places.length === 0) return ''
    // Options may be known by nothing but who listens to them.
    if (!places.some(isOption)) await sharpen()
    return textsOf((await arrived()).filter(isOption))
  }

  return {
    /** As soon as there is what was typed, or the site has done its part; it may take its time. */
    async suggested(
      ref: string,
      typed: string,
      within: number,
      isUnderWay = () => false,
    ): Promise<Suggested> {
      const start = performance.now()
      for (;;) {
        const isLast = !isUnderWay()
        const places = await arrived()
        const found = await hangingAt(ref, findSuggestions(places, typed))
        const isThere = found.some(({ line }) => plain(line) === plain(typed))
        const waited = performance.now() - start
        const isEnough = isLast && (found.length > 0 || waited > within)
        if (isThere || isEnough || waited > LOADED_WITHIN) {
          return { found, others: found.length > 0 ? '' : await othersOf(places) }
        }
        await settle()
      }
    },
    /** Whether a word that is typed would be kept by Enter, as no list has it. */
    async takesOwn(typed: string): Promise<boolean> {
      const isTyped = (line: string) =>
        plain(line).includes(plain(typed)) && plain(line) !== plain(typed)
      return (await arrived()).some(
        ({ line, isField }) =>
          !isField && (ENTERS.test(line) || (isTyped(line) && ADDS.test(line))),
      )
    },
  }
}
