import { z } from 'zod'
import type { Page } from '@/platform/shell'
import agentHands from './in-page/agent-hands.js?in-page'

const WORLD = 'agent'
/** Everything found in a page for one action, to be let go together. */
export const ACTION_GROUP = 'vandu-action'

type Send = (method: string, params?: Record<string, unknown>) => Promise<Record<string, unknown>>

const FrameTree = z.object({ frameTree: z.object({ frame: z.object({ id: z.string() }) }) })
const World = z.object({ executionContextId: z.number() })
const Elements = z.object({
  result: z.array(
    z.object({ name: z.string(), value: z.object({ objectId: z.string().optional() }).optional() }),
  ),
})
const Described = z.object({ node: z.object({ backendNodeId: z.number() }) })
export const Handle = z.object({
  object: z.object({ objectId: z.string().optional() }).optional(),
})
export const Evaluated = z.object({
  result: z.object({ objectId: z.string().optional(), value: z.unknown().optional() }),
  exceptionDetails: z
    .object({ exception: z.object({ description: z.string().optional() }).optional() })
    .optional(),
})

export type AgentHand = keyof ReturnType<typeof import('./in-page/agent-hands.js').default>

const install = `globalThis.agentHands ??= ${agentHands}(); 0`

/** The place beside the page's own scripts where an agent's actions are checked. */
export async function enterPage(send: Send): Promise<number> {
  const { frameTree } = FrameTree.parse(await send('Page.getFrameTree'))
  const { executionContextId: contextId } = World.parse(
    await send('Page.createIsolatedWorld', { frameId: frameTree.frame.id, worldName: WORLD }),
  )
  await send('Runtime.evaluate', { expression: install, contextId })
  return contextId
}

/** The DOM nodes of the elements that one of the hands finds. */
export async function findNodes(send: Send, contextId: number, hand: AgentHand): Promise<number[]> {
  const found = Evaluated.parse(
    await send('Runtime.evaluate', {
      expression: `agentHands.${hand}()`,
      contextId,
      objectGroup: ACTION_GROUP,
    }),
  )
  const { objectId } = found.result
  const { result } = Elements.parse(
    await send('Runtime.getProperties', { objectId, ownProperties: true }),
  )
  const fields = result.flatMap(({ name, value }) =>
    /^\d+$/.test(name) && value?.objectId ? value.objectId : [],
  )
  const described = await Promise.all(
    fields.map((field) => send('DOM.describeNode', { objectId: field })),
  )
  return described.map((reply) => Described.parse(reply).node.backendNodeId)
}

/** Goes past the run's lease: what was begun in a page has to end when the run is over, too. */
export async function letGo({ destroyed, debugger: link }: Page): Promise<void> {
  if (destroyed || !link.attached) return
  await link.send('Runtime.releaseObjectGroup', { objectGroup: ACTION_GROUP }).catch(() => {})
}
