import { readAnnouncement } from '@/platform/server/announcements/read-announcement'
import type { ServerParts } from '@/platform/server/parts'
import { isInvented } from '@/platform/server/task-browsers/first-page'
import type { LinkRoute } from '@/web/model/applications/link-route'
import { createTurns } from '@/web/model/in-turn'
import { lookOnceFilled, type OpenedPage } from './opened-page'
import { type FoundRoute, isDecided, routeOfPage, unread } from './route-of-page'
import { applicationSite, recognitionId, sampleRouteOf } from './sample-routes'

const SIZE = { width: 1280, height: 1600 }
const ARRIVED_WITHIN = 20_000
const READ_WITHIN = 60_000
/** A list of twenty links opens no twenty pages at once. */
const LANES = 3
const MOST_KEPT = 500

interface Reading {
  url: string
  found: FoundRoute | null
  /** Ends when the page is read, or could not be. */
  done: Promise<FoundRoute>
}

/** Finds out what pasted links lead to, by opening them. */
export function createLinkReader(
  parts: Pick<ServerParts, 'clock' | 'state' | 'browsers' | 'realModel' | 'log'>,
) {
  const { clock, state, browsers, log } = parts
  const readings = new Map<string, Reading>()
  const inTurn = createTurns()
  let lane = 0

  const isSample = (url: string) => isInvented(url)

  /** The page as somebody sees it who opens the link. */
  function openPage(url: string): Promise<OpenedPage> {
    return browsers.borrow(SIZE, async ({ front }) => {
      const arrived = front.nextDocument(ARRIVED_WITHIN)
      const { errorText } = await front.page.send('Page.navigate', { url })
      if (typeof errorText === 'string') throw new Error(errorText)
      await arrived
      return lookOnceFilled(front.page, isDecided)
    })
  }

  async function readPage(url: string) {
    const page = await openPage(url)
    const said = await readAnnouncement(parts, `${page.title}\n${page.text}`)
    return { found: routeOfPage(page, said), strangers: page.strangers }
  }

  async function readRoute(url: string): Promise<FoundRoute> {
    // Whoever cannot look leaves it to the agent.
    if (!browsers.exist) return { ...unread, method: 'web', applyUrl: url }
    try {
      const { found, strangers } = await readPage(url)
      if (found.method !== 'failed') return found
      // Some pages only frame one of another site, which says by which way it is applied to.
      for (const address of strangers) {
        const within = await readPage(address).catch(() => null)
        if (within && within.found.method !== 'failed') return within.found
      }
      return found
    } catch (error) {
      log(`The link ${url} could not be read: ${String(error)}`)
      return { ...unread, method: 'failed', reason: '这个网页打不开，请检查链接' }
    }
  }

  function begin(url: string, id: string): Reading {
    const tooLate = new Promise<FoundRoute>((resolve) => {
      const late = { ...unread, method: 'failed' as const, reason: '这个网页一直没有打开' }
      setTimeout(() => resolve(late), READ_WITHIN).unref()
    })
    const read = inTurn(String(lane++ % LANES), () => Promise.race([readRoute(url), tooLate]))
    const reading: Reading = { url, found: null, done: read }
    void read.then((found) => (reading.found = found))
    readings.set(id, reading)
    const [oldest] = readings.keys()
    if (oldest && readings.size > MOST_KEPT) readings.delete(oldest)
    return reading
  }

  /** Of two questions about one link the second finds the first one's reading. */
  const find = (url: string, id?: string) =>
    readings.get(id ?? '') ??
    [...readings.values()].findLast((one) => one.url === url && one.found?.method !== 'failed')

  return {
    openPage,
    /** What has been found out by now. */
    look(url: string, taskId = recognitionId(url, clock.now())): LinkRoute {
      if (isSample(url)) return sampleRouteOf(url, taskId, clock.now(), applicationSite(state))
      const { found } = find(url, taskId) ?? begin(url, taskId)
      return { ...(found ?? unread), url, taskId, state: found ? 'resolved' : 'resolving' }
    },
    /** The same in the end. */
    async read(url: string, taskId = recognitionId(url, clock.now())): Promise<LinkRoute> {
      if (isSample(url)) return sampleRouteOf(url, taskId, Infinity, applicationSite(state))
      const found = await (find(url, taskId) ?? begin(url, taskId)).done
      return { ...found, url, taskId, state: 'resolved' }
    },
    /** Employer and job, where a link was read that leads there. */
    namesOf(applyUrl: string) {
      const known = [...readings.values()].findLast(
        ({ url, found }) => url === applyUrl || found?.applyUrl === applyUrl,
      )
      return { employer: known?.found?.employer ?? '', job: known?.found?.jobTitles[0] ?? '' }
    },
  }
}

export type LinkReader = ReturnType<typeof createLinkReader>
