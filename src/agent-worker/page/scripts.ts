import { z } from 'zod'
import pageScript from './in-page/main.js?in-page'
import type { PageLink, PageTab } from './link'

export type PageScript = keyof typeof import('./in-page/main.js').default

const WORLD = 'agent-eyes'

const FrameTree = z.object({ frameTree: z.object({ frame: z.object({ id: z.string() }) }) })
const World = z.object({ executionContextId: z.number() })
const Evaluated = z.object({
  result: z.object({ value: z.unknown().optional(), objectId: z.string().optional() }),
  exceptionDetails: z
    .object({ exception: z.object({ description: z.string().optional() }).optional() })
    .optional(),
})

const Resolved = z.object({ object: z.object({ objectId: z.string() }) })

const eyes = `(globalThis.agentPage ??= ${pageScript})`
const install = `${eyes}; 0`

const MISSING = /agentPage|Cannot find context|context was destroyed|Inspected target navigated/
const SILENT = /没有回应|已断开|target closed|No frame/i
/** A window that closes itself, as one does in which something was chosen. */
const CLOSED = /not attached|session with given id|no target|标签页已关闭|session 不属于本任务/i

/** A page that is on its way elsewhere has no scripts for a moment. */
export const isLeaving = (error: unknown) =>
  error instanceof Error && [MISSING, SILENT, CLOSED].some((one) => one.test(error.message))

/** The agent's own scripts in the page of the active tab, out of reach of the page's. */
export function createPageScripts(link: PageLink) {
  const worlds = new Map<string, number>()
  /** What the scripts of a world know already: to name a node again takes as long as a click. */
  const handed = new Map<number, Set<string>>()

  async function enter(tab: PageTab): Promise<number> {
    const { frameTree } = await tab.call(FrameTree, 'Page.getFrameTree')
    const where = { frameId: frameTree.frame.id, worldName: WORLD }
    const { executionContextId: contextId } = await tab.call(
      World,
      'Page.createIsolatedWorld',
      where,
    )
    await tab.call(Evaluated, 'Runtime.evaluate', { expression: install, contextId })
    if (!worlds.has(tab.targetId)) {
      await tab.tellGuard('lookBy', { world: WORLD, look: `${eyes}.read()` })
    }
    worlds.set(tab.targetId, contextId)
    handed.set(contextId, new Set())
    return contextId
  }

  async function evaluate(tab: PageTab, contextId: number, expression: string, byValue: boolean) {
    const params = { expression, contextId, returnByValue: byValue, awaitPromise: true }
    const { result, exceptionDetails } = await tab.call(Evaluated, 'Runtime.evaluate', params)
    if (!exceptionDetails) return result
    const [line = ''] = (exceptionDetails.exception?.description ?? '').split('\n')
    throw new Error(line.replace(/^Error: /, '') || '页面操作失败')
  }

  /** After a navigation the scripts are put into the new page first. */
  async function callOnce(script: PageScript, given: unknown[], byValue: boolean) {
    const tab = await link.openTab()
    const expression = `agentPage.${script}(...${JSON.stringify(given)})`
    const known = worlds.get(tab.targetId)
    try {
      if (known !== undefined) return await evaluate(tab, known, expression, byValue)
    } catch (error) {
      if (!(error instanceof Error) || !MISSING.test(error.message)) throw error
    }
    return evaluate(tab, await enter(tab), expression, byValue)
  }

  /** Where a window has closed itself, its opener answers: what was chosen stands there. */
  async function call(script: PageScript, given: unknown[], byValue: boolean) {
    try {
      return await callOnce(script, given, byValue)
    } catch (error) {
      if (!(error instanceof Error) || !CLOSED.test(error.message)) throw error
      return callOnce(script, given, byValue)
    }
  }

  async function run<Answer extends z.ZodType>(
    answer: Answer,
    script: PageScript,
    ...given: unknown[]
  ): Promise<z.output<Answer>> {
    return answer.parse((await call(script, given, true)).value)
  }

  /** Names what a script answers for other commands of the browser. */
  async function handle(script: PageScript, ...given: unknown[]): Promise<string> {
    const { objectId } = await call(script, given, false)
    if (objectId === undefined) throw new Error('没有找到这个元素')
    return objectId
  }

  /** Hands nodes that the browser has named to a script. */
  async function give(script: PageScript, backendNodeIds: number[]) {
    const tab = await link.openTab()
    const executionContextId = worlds.get(tab.targetId) ?? (await enter(tab))
    const seen = handed.get(executionContextId)
    const keyOf = (id: number) => `${script} ${id}`
    const resolve = (backendNodeId: number) =>
      tab
        .call(Resolved, 'DOM.resolveNode', { backendNodeId, executionContextId })
        .then(({ object }) => {
          seen?.add(keyOf(backendNodeId))
          return [{ objectId: object.objectId }]
        })
        // It may have left the page meanwhile.
        .catch(() => [])
    const fresh = backendNodeIds.filter((id) => !seen?.has(keyOf(id)))
    if (fresh.length === 0) return
    const nodes = (await Promise.all(fresh.map(resolve))).flat()
    await tab.call(z.unknown(), 'Runtime.callFunctionOn', {
      functionDeclaration: `function (...given) { agentPage.${script}(given) }`,
      executionContextId,
      arguments: nodes,
    })
  }

  return Object.assign(run, { handle, give })
}

export type PageScripts = ReturnType<typeof createPageScripts>
