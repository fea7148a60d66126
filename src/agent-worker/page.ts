import { setTimeout as sleep } from 'node:timers/promises'
import { PageObservation } from '@/web/model/agent-commands'
import type { PageLink } from './page-link'
import { findAgain, readPage, shortRef, type PageNode, type PageView } from './page-snapshot'
import { inReadingOrder, readTree } from './reading-order'
import type { ToolParts } from './tools'

const LOOKS = 4
const BETWEEN_LOOKS = 600

/** The task's page as the agent last saw it, and its controls by the references of that view. */
export function createPage({ ask, signal }: Pick<ToolParts, 'ask' | 'signal'>, link: PageLink) {
  let seen: PageView | undefined
  /** The latest look, whose references still hold unless an action has come since. */
  let current: PageView | undefined
  let knowsOrder = true

  /** The page can be read without it, only less well. */
  function loseOrder(): undefined {
    signal.throwIfAborted()
    knowsOrder = false
  }

  async function look(): Promise<PageView> {
    for (let left = LOOKS; ; left--) {
      try {
        current = readPage(PageObservation.parse(await ask({ action: 'observe' })))
        return current
      } catch (error) {
        signal.throwIfAborted()
        const isMoving = error instanceof Error && error.message.startsWith('观察期间页面变化')
        if (!isMoving || left <= 1) throw error
        await sleep(BETWEEN_LOOKS, undefined, { signal })
      }
    }
  }

  return {
    get seen() {
      return seen
    },
    /** Its references are the ones that the agent names from now on. */
    async observe(): Promise<PageView> {
      if (knowsOrder) await link.open().catch(loseOrder)
      seen = await look()
      const tree = knowsOrder ? await readTree(link).catch(loseOrder) : undefined
      const ordered = tree && inReadingOrder(seen.nodes, tree)
      if (ordered) seen.ordered = ordered
      return seen
    },
    /** The control behind a reference of the last observation, with one that holds now. */
    async find(ref: string): Promise<PageNode & { ref: string }> {
      const wanted = ref.replace(/^\[|\]$/g, '')
      const node = seen?.nodes.find((one) => one.ref && shortRef(one.ref) === shortRef(wanted))
      if (!seen || !node) throw new Error(`没有 ${ref} 这个元素，请重新 observe`)
      const now = current ?? (await look())
      const found = now === seen ? node : findAgain(node, seen, now)
      if (!found?.ref) throw new Error('页面内容已经变化，请重新 observe 后再操作')
      return { ...found, ref: found.ref }
    },
    /** After anything that may have changed the page. */
    changed: () => void (current = undefined),
  }
}

export type Page = ReturnType<typeof createPage>
