import { mkdtempSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Session } from '@/platform/chromium/protocol'
import type { TargetInfo } from '@/platform/chromium/protocol-events'
import { runChromium } from '@/platform/chromium/run-chromium'

const CLOSES_WITHIN = 500

/** Hears of the pages in its profile. */
export interface PageOwner {
  /** A new page does nothing until it is told to run, so that it can be prepared. */
  onPage: (page: Session, info: TargetInfo) => void
  onPageGone: (targetId: string) => void
  /** Chromium has ended by itself. */
  onEnded: () => void
}

/** A running Chromium. Each profile in it has pages, logins and storage of its own. */
export interface Chromium {
  root: Session
  /** Another line to a page; whoever asked for it hangs up. */
  attach: (targetId: string) => Promise<Session>
  /** Answers the id of the profile. */
  addProfile: (owner: PageOwner) => Promise<string>
  dropProfile: (id: string) => Promise<void>
  ended: Promise<void>
  end: () => Promise<void>
}

export type LaunchChromium = (program: string, args?: string[]) => Promise<Chromium>

export const startChromium: LaunchChromium = async (program, args = []) => {
  const dataDir = mkdtempSync(join(tmpdir(), 'lanzhou-browsers-'))
  const {
    process: child,
    connection,
    kill,
  } = runChromium({
    program,
    dataDir,
    isThrowaway: true,
    headless: true,
    // A page that comes back out of it answers nothing for a moment.
    without: ['BackForwardCache'],
    args: ['--mute-audio', ...args],
  })
  const { root } = connection
  const owners = new Map<string, PageOwner>()
  const ownerOf = ({ browserContextId = '' }: TargetInfo) => owners.get(browserContextId)

  const ended = new Promise<void>((resolve) => {
    child.once('exit', () => resolve())
    child.once('error', () => resolve())
  })
  const cleared = ended.then(() => {
    for (const owner of owners.values()) owner.onEnded()
    owners.clear()
    // Its helpers may outlive it for a moment, and write.
    kill()
    return rm(dataDir, { recursive: true, force: true, maxRetries: 5 }).catch(() => {})
  })

  root.on('Target.attachedToTarget', ({ sessionId, targetInfo, waitingForDebugger }) => {
    const page = connection.session(sessionId)
    if (page && waitingForDebugger) ownerOf(targetInfo)?.onPage(page, targetInfo)
  })
  root.on('Target.targetDestroyed', ({ targetId }) => {
    for (const owner of owners.values()) owner.onPageGone(targetId)
  })
  await root.send('Target.setDiscoverTargets', { discover: true })
  await root.send('Target.setAutoAttach', {
    autoAttach: true,
    waitForDebuggerOnStart: true,
    flatten: true,
    filter: [{ type: 'page' }],
  })

  async function closePages(profile: string): Promise<void> {
    const { targetInfos } = await root.send('Target.getTargets')
    for (const { targetId, browserContextId } of targetInfos as TargetInfo[]) {
      if (browserContextId === profile) root.tell('Target.closeTarget', { targetId })
    }
  }

  return {
    root,
    attach: (targetId) => connection.attach(targetId),
    async addProfile(owner) {
      const { browserContextId } = await root.send('Target.createBrowserContext')
      owners.set(browserContextId as string, owner)
      root.tell('Browser.setDownloadBehavior', { behavior: 'deny', browserContextId })
      return browserContextId as string
    },
    async dropProfile(browserContextId) {
      if (!owners.delete(browserContextId)) return
      // Chromium forgets to close a page that is just leaving for another one, and then never answers.
      const again = setInterval(() => closePages(browserContextId).catch(() => {}), CLOSES_WITHIN)
      await root.send('Target.disposeBrowserContext', { browserContextId }).catch(() => {})
      clearInterval(again)
    },
    ended,
    async end() {
      owners.clear()
      kill()
      await cleared
    },
  }
}
