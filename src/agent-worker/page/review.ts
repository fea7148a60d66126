import { z } from 'zod'
import type { PageScripts } from './scripts'
import type { Touch } from './touch'

const Outcomes = z.array(z.object({ isEmpty: z.boolean(), refusal: z.string() }))
/** Forms that check a field as it is left take back their words a moment after it is right. */
const CHECKED_WITHIN = 400

export interface Filled {
  ref: string
  value: string
  line: number
}

/**
 * What was filled in may be taken back by the page a moment later, or as the next field is filled in, and
 * a site may say beside a field that it refuses what stands there.
 */
export function createReview(run: PageScripts, touch: Touch) {
  let filled: Filled[] = []

  /** A page that has gone elsewhere has taken its fields along. */
  async function findFaults(all: Filled[]) {
    const outcomes = await run(Outcomes, 'outcomesOf', all).catch(() => [])
    return outcomes.flatMap(({ isEmpty, refusal }, at) => {
      const fault = isEmpty
        ? '填好后又被网页清空了'
        : refusal && `网页不接受填入的内容，提示：${refusal}`
      return fault ? [{ ...all[at]!, fault }] : []
    })
  }

  return {
    /** Before a field is touched: what the page says by then is not about what comes. */
    async begin() {
      if (filled.length === 0) await run(z.unknown(), 'noteWarnings').catch(() => {})
    },
    async note(one: Filled) {
      filled.push(one)
      await run(z.unknown(), 'noteFilled', one.ref).catch(() => {})
    },
    /** What is wrong with what was filled in since the last time, by the line that told of it. */
    async end() {
      const all = filled
      filled = []
      if (all.length === 0) return []
      await touch.settle()
      if ((await findFaults(all)).length === 0) return []
      await touch.settle(CHECKED_WITHIN)
      return findFaults(all)
    },
  }
}
