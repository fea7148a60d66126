import { z } from 'zod'
import type { PageLink } from './link'
import type { PageScript, PageScripts } from './scripts'

const Listeners = z.object({
  listeners: z.array(z.object({ type: z.string(), backendNodeId: z.number().optional() })),
})
const Members = z.object({
  result: z.array(
    z.object({ name: z.string(), value: z.object({ objectId: z.string().optional() }).optional() }),
  ),
})
const Described = z.object({
  node: z.object({
    backendNodeId: z.number(),
    shadowRoots: z.array(z.object({ backendNodeId: z.number() })).default([]),
  }),
})

const Resolved = z.object({ object: z.object({ objectId: z.string() }) })

const CLICKS = /^(click|mousedown|mouseup|pointerdown|pointerup|touchstart|touchend)$/
const MOST_ROOTS = 60
/** Long lists listen at their frame. */
const MOST_NODES = 1500

/** What only the browser can tell a script of a page: who listens to clicks, and sealed roots. */
export function createSenses(link: PageLink, run: PageScripts) {
  /** One handle for each member of what a script answers. */
  async function members(script: PageScript): Promise<string[]> {
    const tab = await link.openTab()
    const params = { objectId: await run.handle(script), ownProperties: true }
    const { result } = await tab.call(Members, 'Runtime.getProperties', params)
    return result
      .flatMap(({ name, value }) => (/^\d+$/.test(name) && value?.objectId ? value.objectId : []))
      .slice(0, MOST_ROOTS)
  }

  async function findListeners() {
    const tab = await link.openTab()
    /** Listeners show themselves only in the world of the scripts that they belong to. */
    async function listenersOf(root: string) {
      const { node } = await tab.call(Described, 'DOM.describeNode', { objectId: root })
      const { backendNodeId } = node
      const { object } = await tab.call(Resolved, 'DOM.resolveNode', { backendNodeId })
      // Asked for all roots at once (`pierce`), the process of the page ends.
      const params = { objectId: object.objectId, depth: -1 }
      return tab.call(Listeners, 'DOMDebugger.getEventListeners', params)
    }
    const found = await Promise.all((await members('roots')).map(listenersOf))
    const nodes = found
      .flatMap(({ listeners }) => listeners)
      .filter(({ type }) => CLICKS.test(type))
      .flatMap(({ backendNodeId }) => backendNodeId ?? [])
    await run.give('listen', [...new Set(nodes)].slice(0, MOST_NODES))
  }

  async function openRoots() {
    const tab = await link.openTab()
    const hosts = await members('sealed')
    const described = await Promise.all(
      hosts.map((objectId) =>
        tab.call(Described, 'DOM.describeNode', { objectId, depth: 1, pierce: true }),
      ),
    )
    const roots = described.flatMap(({ node }) => node.shadowRoots.map((one) => one.backendNodeId))
    if (roots.length > 0) await run.give('unseal', roots)
  }

  return async function sharpen() {
    await openRoots().catch(() => {})
    await findListeners().catch(() => {})
  }
}

export type Sharpen = ReturnType<typeof createSenses>
