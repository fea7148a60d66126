import { setTimeout as sleep } from 'node:timers/promises'
import { evaluate, pageCall } from '@/platform/chromium/protocol'
import type { ServerParts } from '@/platform/server/parts'
import type { TaskBrowser } from './browser'
import type { BrowserOwner, BrowserOwners } from './browser-owners'
import storage from './in-page/storage.js?raw'
import { SiteMemory } from './kinds'
import { createSiteMemories } from './site-memories'

const REST_MS = 1000
const ANSWER_MS = 2000
/** More than a login needs: what is longer are a site's own copies of its pages. */
const MOST_LETTERS = 300_000
const MOST_SITES = 20

/** Keeps the logins of browsers while their owners last, whatever becomes of the browser. */
export function createBrowserMemory(
  { store }: Pick<ServerParts, 'store'>,
  owners: Pick<BrowserOwners, 'find'>,
) {
  const memories = createSiteMemories(store)

  /** A page that hangs, or is about to leave, keeps nobody waiting. */
  async function readStorage({ front }: TaskBrowser) {
    const late = sleep(ANSWER_MS, null, { ref: false })
    const read = evaluate(front.page, pageCall(storage)).catch(() => null)
    const own = SiteMemory.shape.storages.element.safeParse(await Promise.race([read, late])).data
    return own && JSON.stringify(own).length <= MOST_LETTERS ? own : undefined
  }

  async function save(task: BrowserOwner, browser: TaskBrowser): Promise<void> {
    const [cookies, own] = await Promise.all([browser.cookies(), readStorage(browser)])
    // The task may have ended meanwhile, and with it all that was kept for it.
    if (!owners.find(task.id)) return
    const others = memories.find(task.id)?.storages ?? []
    const storages = own
      ? [...others.filter(({ origin }) => origin !== own.origin), own].slice(-MOST_SITES)
      : [...others]
    memories.put(task, { cookies, storages })
  }

  return {
    save,
    /** Gives a new browser what the one before it has left, and notes what comes from now on. */
    async hand(task: BrowserOwner, browser: TaskBrowser): Promise<void> {
      const known = memories.find(task.id)
      if (known) await browser.remember(known.cookies, pageCall(storage, known.storages))
      let timer: NodeJS.Timeout | undefined
      browser.watch({
        onChanged() {
          clearTimeout(timer)
          timer = setTimeout(() => void save(task, browser).catch(() => {}), REST_MS)
          timer.unref()
        },
        onEnded: () => clearTimeout(timer),
      })
    },
    forget: (taskId: string) => memories.forget(taskId),
  }
}
