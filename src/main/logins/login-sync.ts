import { createHash } from 'node:crypto'
import { z } from 'zod'
import type { Page, Partition } from '@/platform/shell'
import { type ClientState, type DesktopTask, signedInUid, type TaskTab } from '@/src/main/tasks'
import { isOwnCookie, siteOf, snapshotOf } from '@/web/model/accounts/site-login'
import type { WorkbenchReply } from '@/web/model/agents/agent-commands'
import type { ServerRequest } from '@/web/model/agents/agent-requests'
import type { Call, CallInput } from '@/web/model/calls/call'
import { callRequest } from '@/web/model/calls/call-path'
import { siteLoginCalls } from '@/web/model/calls/site-logins'
import { readAnswer } from '@/web/model/read-answer'
import type { LoginMark, LoginMarks } from './login-marks'
import { listOwn, replaceOwn, toAccount } from './site-cookies'

const WORLD = 1202
const TRIES = 2

type Pulled = 'off' | 'local' | 'unavailable' | 'current' | 'empty' | 'pulled'
type Pushed =
  | 'off'
  | 'not-used-here'
  | 'too-large'
  | 'nothing'
  | 'unchanged'
  | 'outdated'
  | 'unavailable'
  | 'pushed'
  | 'busy'

export interface LoginSyncParts {
  state: ClientState
  /** Asks the server through the workbench's page. */
  ask: (request: ServerRequest) => Promise<WorkbenchReply>
  /** Whose login that page holds at this moment. */
  currentUid: () => Promise<number | null | undefined>
  partitionOf: (task: DesktopTask) => Partition
  marks: LoginMarks
  now?: () => number
}

/** Nobody has worked on the site here since its login came from the account. */
const isAccounts = ({ usedHereAt = '', pulledAt }: LoginMark): boolean =>
  pulledAt !== undefined && usedHereAt <= pulledAt

/** All that the user has done on the site here has reached the account, or came from there. */
const isSettled = ({ usedHereAt = '', pulledAt = '', pushedAt = '' }: LoginMark): boolean =>
  usedHereAt <= pulledAt || usedHereAt <= pushedAt

/** Takes logins to recruiting sites from this computer to the account, and from there to here. */
export function createLoginSync(parts: LoginSyncParts) {
  const { state, marks, now = Date.now } = parts
  /** Local storage that came with a login and waits for the site's first page. */
  const arriving = new WeakMap<Partition, Map<string, Record<string, string>>>()

  const findSite = (address: string) => (state.preferences.syncLogins ? siteOf(address) : null)
  const time = () => new Date(now()).toISOString()

  async function ask<One extends Call & { result: z.ZodType }>(call: One, input: CallInput<One>) {
    const reply = await parts.ask(callRequest(call, input)).catch(() => ({ unavailable: true }))
    // Out of a login goes a cookie that can't be read, not the login.
    const result = 'result' in reply ? readAnswer(call.result, reply.result) : undefined
    return {
      isRejected: 'rejected' in reply,
      result: result?.data as z.output<One['result']> | undefined,
    }
  }

  async function pull(
    { ownerUid }: DesktopTask,
    partition: Partition,
    address: string,
    deadline = Infinity,
  ): Promise<Pulled> {
    const site = findSite(address)
    if (!site || ownerUid !== signedInUid(state)) return 'off'
    const { origin } = site
    const here = await listOwn(partition, site)
    const mark = marks.find(ownerUid, origin)
    if (here.length > 0 && !isAccounts(mark)) return 'local'
    const { result: status } = await ask(siteLoginCalls.status, { body: { origin } })
    if (!status) return 'unavailable'
    const { revision, cookieCount, storageCount } = status
    if (here.length > 0 && mark.pulledRevision === revision) return 'current'
    if (cookieCount + storageCount === 0) return 'empty'
    const body = { origin, revision, consent: true } as const
    const { result: login } = await ask(siteLoginCalls.read, { body })
    // The page does not wait any longer: it may have begun a login of its own.
    if (!login || now() > deadline) return 'unavailable'
    const { cookies, localStorage } = login.snapshot
    const own = cookies.filter((cookie) => isOwnCookie(cookie, site))
    await replaceOwn(partition, site, here, own, now())
    if (Object.keys(localStorage).length > 0) {
      const waiting = arriving.get(partition) ?? new Map<string, Record<string, string>>()
      arriving.set(partition, waiting.set(origin, localStorage))
    }
    marks.change(ownerUid, origin, { pulledRevision: revision, pulledAt: time() })
    return 'pulled'
  }

  async function settle(partition: Partition, page: Page): Promise<boolean> {
    const waiting = arriving.get(partition)
    const { origin = '' } = siteOf(page.url) ?? {}
    const values = waiting?.get(origin)
    if (!values) return false
    waiting?.delete(origin)
    const script = `(() => {
      let count = 0
      try {
        for (const [key, value] of Object.entries(${JSON.stringify(values)})) {
          if (localStorage.getItem(key) !== null) continue
          localStorage.setItem(key, value)
          count += 1
        }
      } catch {}
      return count
    })()`
    return Number(await page.runIsolated(WORLD, [script]).catch(() => 0)) > 0
  }

  async function push(task: DesktopTask, { view: { page } }: TaskTab): Promise<Pushed> {
    const site = findSite(page.url)
    if (!site) return 'off'
    const { origin } = site
    const { ownerUid } = task
    const pushedAt = time()
    const mark = () => marks.find(ownerUid, origin)
    if (!mark().usedHereAt && !mark().pulledAt) return 'not-used-here'
    const storage = await page
      .runIsolated(WORLD, ['Object.fromEntries(Object.entries(localStorage))'])
      .catch(() => ({}))
    const cookies = (await listOwn(parts.partitionOf(task), site)).map(toAccount)
    const snapshot = snapshotOf(cookies, (storage ?? {}) as Record<string, unknown>)
    if (!snapshot) return 'too-large'
    if (cookies.length === 0 && Object.keys(snapshot.localStorage).length === 0) return 'nothing'
    const pushed = createHash('sha256').update(JSON.stringify(snapshot)).digest('hex')
    if (pushed === mark().pushed) return 'unchanged'
    for (let left = TRIES; left > 0; left -= 1) {
      // Another account may have signed in since the agent began.
      if ((await parts.currentUid()) !== ownerUid) return 'off'
      const { result: status } = await ask(siteLoginCalls.status, { body: { origin } })
      if (!status) return 'unavailable'
      const { revision } = status
      // A login of before, run out here perhaps, must not replace a newer one of the account.
      if (isSettled(mark()) && mark().pulledRevision !== revision) return 'outdated'
      const body = { origin, revision, consent: true, snapshot } as const
      const { result: saved, isRejected } = await ask(siteLoginCalls.save, { body })
      if (saved) {
        marks.change(ownerUid, origin, { pushed, pushedAt, pulledRevision: saved.revision })
        return 'pushed'
      }
      if (!isRejected) return 'unavailable'
    }
    return 'busy'
  }

  return {
    userWasHere({ ownerUid }: DesktopTask, address: string): void {
      const site = siteOf(address)
      if (site) marks.change(ownerUid, site.origin, { usedHereAt: time() })
    },
    pull,
    settle,
    push,
  }
}
