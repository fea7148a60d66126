import type { ServerParts } from '@/platform/server/parts'
import type { BrowserHost } from '@/platform/server/task-browsers/browser-host'
import type { BrowserOwner, BrowserOwners } from '@/platform/server/task-browsers/browser-owners'
import { createTaskBrowsers } from '@/platform/server/task-browsers/task-browsers'
import type { StoredCoachSession } from './kinds'
import type { CoachSessions } from './sessions'

const IDLE_MS = 15 * 60_000
const MOST = 6

const describe = ({ id, uid, status, browser }: StoredCoachSession): BrowserOwner => ({
  id,
  uid,
  isWorking: status === 'RUNNING',
  mayAct: status !== 'RUNNING' && browser?.mode === 'human',
  hasEnded: false,
  startUrl: browser?.activePageUrl ?? 'about:blank',
  viewUrl: browser?.viewUrl ?? null,
})

function conversationOwners(
  { coachSessions }: ServerParts['store'],
  sessions: CoachSessions,
): BrowserOwners {
  return {
    most: MOST,
    path: '/coach/sessions',
    find(id) {
      const session = coachSessions.find(id)
      return session && describe(session)
    },
    all: () => coachSessions.all().map(describe),
    assertMayHave: () => {},
    note(id, news) {
      const isGone = news.viewUrl === null
      const end = { status: 'CLOSED', mode: 'agent', reason: null } as const
      sessions.noteBrowser(id, { ...news, ...(isGone && end) })
    },
    onUserActed: () => {},
    // They go anywhere, not only to recruiting sites.
    keepsLogins: () => false,
    onUpdate: (listener) => sessions.onUpdate((session) => listener(describe(session))),
    patience: { alone: IDLE_MS, watched: IDLE_MS },
    afterwards: 'close',
    endedText: '助手的浏览器已关闭',
  }
}

/** The browsers that the assistant uses, one for each conversation that wants one. */
export const createCoachBrowsers = (
  parts: Pick<ServerParts, 'store' | 'clock' | 'log' | 'address'>,
  sessions: CoachSessions,
  host: BrowserHost,
) => createTaskBrowsers(parts, conversationOwners(parts.store, sessions), host)
