import { z } from 'zod'
import { stepTexts } from '@/web/model/agents/model-texts'
import { isComplaint } from './complaints'
import type { PageScripts } from './scripts'
import { type Stir, untilAnswered, type Watch } from './stir'
import type { Touch } from './touch'
import { isLike } from './writing'

const Outcome = z.object({
  /** What the field held once it was filled in, and what it holds now. */
  was: z.string(),
  now: z.string(),
  /** Of a box or a circle. */
  isTakenBack: z.boolean(),
  /** What the page says against it, and whether it is framed in red, or the like. */
  refusal: z.string(),
  isMarked: z.boolean(),
  /** All else that was said about it. */
  messages: z.array(z.object({ text: z.string(), isOver: z.boolean() })),
})
type Outcome = z.infer<typeof Outcome>

/** Forms that check a field as it is left take back their words a moment after it is right. */
const CHECKED_WITHIN = 400

export interface Filled {
  ref: string
  value: string
  line: number
  /** What the page has said in a window of the browser's own. */
  notice?: string
}

function faultOf({ was, now, isTakenBack, ...said }: Outcome, { value, notice = '' }: Filled) {
  if (was && !now) return '填好后又被网页清空了'
  if (isTakenBack) return '选好后又被网页取消了'
  if (was && !isLike(now, was) && !isLike(now, value)) return `填好后又被网页改成了「${now}」`
  const messages = [{ text: notice, isOver: true }, ...said.messages]
  const text = said.refusal || messages.find((one) => one.text && isComplaint(one))?.text
  if (text) return `${stepTexts.refused}${text}`
  return said.isMarked ? '网页把填入的内容标为有误' : ''
}

/**
 * What was filled in may be taken back by the page a moment later, or as the next field is filled in, and
 * a site may say somewhere, if only for a moment, that it refuses what stands there.
 */
export function createReview(run: PageScripts, touch: Touch, stir: Stir) {
  let filled: Filled[] = []
  let watch: Watch | undefined

  /** A page that has gone elsewhere has taken its fields along. */
  async function findFaults(all: Filled[]) {
    const outcomes = await run(z.array(Outcome), 'outcomesOf', all).catch(() => [])
    return outcomes.flatMap((outcome, at) => {
      const fault = faultOf(outcome, all[at]!)
      return fault ? [{ ...all[at]!, fault, now: outcome.now }] : []
    })
  }

  return {
    /** Before a field is touched: what the page says by then is not about what comes. */
    async begin(ref: string) {
      // One that is on its way elsewhere can't be watched; the step itself tells of it.
      watch ??= await stir.watch().catch(() => undefined)
      await run(z.unknown(), 'beginFilling', ref, filled.length === 0).catch(() => {})
    },
    async note(one: Filled) {
      filled.push(one)
      await run(z.unknown(), 'noteFilled', one.ref).catch(() => {})
    },
    /** What is wrong with what was filled in since the last time, by the line that told of it. */
    async end() {
      const [all, watched] = [filled, watch]
      filled = []
      watch = undefined
      if (watched) await untilAnswered(watched, touch).finally(() => watched.stop())
      if (all.length === 0) return []
      if ((await findFaults(all)).length === 0) return []
      await touch.settle(CHECKED_WITHIN)
      return findFaults(all)
    },
  }
}
