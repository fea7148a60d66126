import { z } from 'zod'
import noteClocks from './in-page/clocks.js?in-page'
import type { PageLink, PageTab } from './link'
import type { Touch } from './touch'

const Ok = z.unknown()
const Noted = z.object({ result: z.object({ objectId: z.string() }) })
const Left = z.object({ result: z.object({ value: z.number().nullable() }) })
const Request = z.object({ requestId: z.string(), type: z.string().default('') })

const ASKS = /^(XHR|Fetch|Script)$/
const REQUESTS = /^Network\.(requestWillBeSent|loading(Finished|Failed))$/
/** From a clock to the request that it brings, and from an answer to what is drawn of it. */
const FOLLOWS_WITHIN = 100
const NAMES_ONLY = { maxTotalBufferSize: 0, maxResourceBufferSize: 0 }
/** A site that is asked whether it takes a value answers by then. */
const ANSWERED_WITHIN = 2500
const BETWEEN_LOOKS = 60

/** Answers for how many milliseconds the clocks still run that the page has set until then. */
async function noteIn(tab: PageTab): Promise<() => Promise<number | null>> {
  const { result } = await tab.call(Noted, 'Runtime.evaluate', { expression: `${noteClocks}()` })
  const params = {
    objectId: result.objectId,
    functionDeclaration: 'function () { return this() }',
    returnByValue: true,
  }
  // The page may have gone elsewhere.
  return () =>
    tab.call(Left, 'Runtime.callFunctionOn', params).then(
      (left) => left.result.value,
      () => null,
    )
}

/** What is asked of a site from here on. `hear` answers how to hear no more of it. */
function noteRequests(tab: PageTab, hear: (tab: PageTab) => () => void) {
  const asked = new Set<string>()
  let hasAsked = false
  /** Until when a request belongs to what was done; it is still being done until `expect`. */
  let until = Infinity
  const follow = (ms: number) => {
    until = Math.max(until, performance.now() + ms + FOLLOWS_WITHIN)
  }
  const stop = tab.listen((method, params) => {
    if (!REQUESTS.test(method)) return
    const { requestId, type } = Request.parse(params)
    const isNew = method === 'Network.requestWillBeSent'
    if (isNew && ASKS.test(type) && (asked.size > 0 || performance.now() < until)) {
      hasAsked = true
      asked.add(requestId)
    }
    if (!isNew && asked.delete(requestId)) follow(0)
  })
  const hearNoMore = hear(tab)
  return {
    /** All was done, and clocks run on for so long. */
    expect(left: number | null) {
      until = 0
      if (left !== null || hasAsked) follow(left ?? 0)
    },
    isUnderWay: () => asked.size > 0 || performance.now() < until,
    stop() {
      stop()
      hearNoMore()
    },
  }
}

/**
 * What the agent's hands set off in the page: most sites look for what was typed once no other key has
 * come for a while, and draw what they have found. Where neither a clock nor a request begins, nothing
 * will come.
 */
export function createStir(link: PageLink) {
  let hearing = 0
  /** One field is typed in while all of them are watched, perhaps in a window of its own. */
  function hear(tab: PageTab) {
    hearing += 1
    tab.call(Ok, 'Network.enable', NAMES_ONLY).catch(() => {})
    return () => {
      hearing -= 1
      if (hearing === 0) tab.call(Ok, 'Network.disable').catch(() => {})
    }
  }

  async function watch() {
    const tab = await link.openTab()
    const endClocks = await noteIn(tab)
    const requests = noteRequests(tab, hear)
    let left: Promise<number | null> | undefined
    const end = () => (left ??= endClocks())
    return {
      /** All was done: answers whether the page is still busy with it. */
      async hasDone() {
        requests.expect(await end())
        return requests.isUnderWay
      },
      async stop() {
        requests.stop()
        await end()
      },
    }
  }

  return {
    /** From here on, until it is stopped. */
    watch,
    /** `work` says when all was typed, and is told then whether the page is still busy with it. */
    async during<Result>(
      work: (hasTyped: () => Promise<() => boolean>) => Promise<Result>,
    ): Promise<Result> {
      const watched = await watch()
      try {
        return await work(() => watched.hasDone())
      } finally {
        await watched.stop()
      }
    },
    /** For how many milliseconds the clocks still run that an act has set; null when it has set none. */
    clocksOf: async (act: () => Promise<unknown>): Promise<number | null> => {
      const end = await noteIn(await link.openTab())
      const [outcome] = await Promise.allSettled([act()])
      const left = await end()
      if (outcome.status === 'rejected') throw outcome.reason
      return left
    },
  }
}

export type Stir = ReturnType<typeof createStir>
export type Watch = Awaited<ReturnType<Stir['watch']>>

/** A site may ask its server about what was done, or think about it for a moment. */
export async function untilAnswered(watched: Watch, { settle }: Pick<Touch, 'settle'>) {
  const start = performance.now()
  const isUnderWay = await watched.hasDone()
  while (isUnderWay() && performance.now() - start < ANSWERED_WITHIN) await settle(BETWEEN_LOOKS)
  await settle()
}
