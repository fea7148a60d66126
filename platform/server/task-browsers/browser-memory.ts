import { setTimeout as sleep } from 'node:timers/promises'
import { evaluate, pageCall } from '@/platform/chromium/protocol'
import type { ServerParts } from '@/platform/server/parts'
import { createSiteLogins } from '@/platform/server/site-logins/site-logins'
import { AccountCookie, isOwnCookie, siteOf, snapshotOf } from '@/web/model/accounts/site-login'
import type { TaskBrowser } from './browser'
import type { BrowserOwner, BrowserOwners } from './browser-owners'
import storage from './in-page/storage.js?in-page'
import { SiteMemory } from './kinds'
import { createSiteMemories } from './site-memories'

const REST_MS = 1000
const ANSWER_MS = 2000
/** More than a login needs: what is longer are a site's own copies of its pages. */
const MOST_LETTERS = 300_000
const MOST_SITES = 20

/** What the browser has; only its own list of cookies leaves out what is not set. */
const toAccount = (cookie: Record<string, unknown>) => AccountCookie.safeParse(cookie).data ?? []

/**
 * Keeps the logins of browsers while their owners last, whatever becomes of the browser. Where a
 * user has been at work, the site's login becomes the account's: the next browser begins with it.
 */
export function createBrowserMemory(
  { store }: Pick<ServerParts, 'store'>,
  owners: Pick<BrowserOwners, 'find' | 'keepsLogins'>,
) {
  const memories = createSiteMemories(store)
  const logins = createSiteLogins(store)
  /** Browsers in which a user has done something. */
  const used = new WeakSet<TaskBrowser>()
  /** The browser that each owner's memory is of. */
  const holders = new Map<string, TaskBrowser>()
  /** What is saved once its browser has come to rest. */
  const unsaved = new Map<TaskBrowser, () => Promise<void>>()

  /** What the account's logins make of a browser that is new to all sites. */
  function memoryOfAccount(uid: number): SiteMemory | undefined {
    const known = logins.of(uid).slice(-MOST_SITES)
    if (known.length === 0) return undefined
    return {
      cookies: known.flatMap(({ snapshot }) => snapshot.cookies),
      storages: known.map(({ origin, snapshot }) => ({
        origin,
        local: snapshot.localStorage,
        session: {},
      })),
      revisions: Object.fromEntries(known.map(({ origin, revision }) => [origin, revision])),
    }
  }

  /** Answers whether the account has one then. What was saved elsewhere since stays: it is the newer one. */
  function saveForAccount(uid: number, { cookies, storages, revisions }: SiteMemory): boolean {
    const page = storages.at(-1)
    const site = page && siteOf(page.origin)
    if (!site) return false
    const own = cookies.flatMap(toAccount).filter((cookie) => isOwnCookie(cookie, site))
    const snapshot = snapshotOf(own, page.local)
    const isNews = JSON.stringify(snapshot) !== JSON.stringify(logins.read(uid, site.origin))
    if (!snapshot || own.length === 0) return false
    if (!isNews) return true
    const revision = logins.save(uid, site.origin, revisions[site.origin] ?? 0, snapshot)
    if (revision !== null) revisions[site.origin] = revision
    return true
  }

  /** A page that hangs, or is about to leave, keeps nobody waiting. */
  async function readStorage({ front }: TaskBrowser) {
    const late = sleep(ANSWER_MS, null, { ref: false })
    const read = evaluate(front.page, pageCall(storage)).catch(() => null)
    const own = SiteMemory.shape.storages.element.safeParse(await Promise.race([read, late])).data
    return own && JSON.stringify(own).length <= MOST_LETTERS ? own : undefined
  }

  /** Answers whether the account has a login to the site in front from here. */
  async function save(task: BrowserOwner, browser: TaskBrowser): Promise<boolean> {
    const [cookies, own] = await Promise.all([browser.cookies(), readStorage(browser)])
    // The task may have ended meanwhile, or begun anew, and with it all that was kept for it.
    const owner = owners.find(task.id)
    if (!owner || owner.hasEnded || holders.get(task.id) !== browser) return false
    const { storages: others = [], revisions = {} } = memories.find(task.id) ?? {}
    const storages = own
      ? [...others.filter(({ origin }) => origin !== own.origin), own].slice(-MOST_SITES)
      : [...others]
    const memory = { cookies, storages, revisions }
    const isUsers = own !== undefined && used.has(browser) && owners.keepsLogins(task.uid)
    const isKept = isUsers && saveForAccount(task.uid, memory)
    memories.put(task, memory)
    return isKept
  }

  return {
    save,
    /** The site in front has let the user in, whoever has typed what it asked for. */
    async keepLogin(task: BrowserOwner, browser: TaskBrowser): Promise<boolean> {
      used.add(browser)
      return save(task, browser)
    },
    /** Gives a new browser what the one before it has left, and notes what comes from now on. */
    async hand(task: BrowserOwner, browser: TaskBrowser): Promise<void> {
      holders.set(task.id, browser)
      const known = memories.find(task.id) ?? memoryOfAccount(task.uid)
      if (known) {
        memories.put(task, known)
        await browser.remember(known.cookies, pageCall(storage, known.storages))
      }
      let timer: NodeJS.Timeout | undefined
      async function saveNow() {
        clearTimeout(timer)
        unsaved.delete(browser)
        await save(task, browser).catch(() => {})
      }
      browser.watch({
        onChanged() {
          clearTimeout(timer)
          unsaved.set(browser, saveNow)
          timer = setTimeout(() => void saveNow(), REST_MS)
          timer.unref()
        },
        onAct({ actor }) {
          if (actor === 'user') used.add(browser)
        },
        onEnded() {
          clearTimeout(timer)
          unsaved.delete(browser)
        },
      })
    },
    /** Before all browsers end: whoever has logged in a moment ago stays logged in. */
    async saveRest(): Promise<void> {
      const late = sleep(ANSWER_MS, undefined, { ref: false })
      await Promise.race([late, Promise.all([...unsaved.values()].map((saveNow) => saveNow()))])
    },
    /** What its browser still tells as it closes is forgotten with the rest. */
    forget(taskId: string): void {
      holders.delete(taskId)
      memories.forget(taskId)
    },
  }
}
