import { createHash, randomBytes, scrypt, timingSafeEqual } from 'node:crypto'
import { promisify } from 'node:util'
import { newSecret } from '@/platform/server/accounts/accounts'
import { Refusal } from '@/platform/server/http/envelope'
import type { ServerParts } from '@/platform/server/parts'
import type { StoredTask } from '@/platform/server/tasks/kinds'
import type { TaskShareLinkRequest } from '@/web/model/applications/task-share'
import { noticePushes } from '@/web/model/calls/notices'
import type { ShareLink } from './kinds'

const MINUTE = 60_000
const DAY = 24 * 60 * MINUTE
const TRIES = 5
const FIRST_CLOSING = 5 * MINUTE
const closingFor = (earlier: number) => Math.min(FIRST_CLOSING * 2 ** earlier, DAY)
const GONE = '分享链接已失效或已过期'

const trace = (secret: string) => createHash('sha256').update(secret).digest('base64url')
// Slow on purpose, so in a thread of its own.
const derive = promisify<string, string, number, Buffer>(scrypt)
const seal = async (password: string, salt: string) =>
  (await derive(password, salt, 32)).toString('base64url')

async function opens({ password }: ShareLink, given: string): Promise<boolean> {
  if (!password) return true
  const [hash, other] = [password.hash, await seal(given, password.salt)]
  return timingSafeEqual(Buffer.from(hash), Buffer.from(other))
}

/** Links that let people without an account look after an application. A task has one at most. */
export function createShareLinks({
  store,
  clock,
  address,
  events,
}: Pick<ServerParts, 'store' | 'clock' | 'address' | 'events'>) {
  const { shareLinks, shareVisits, unreadNotices } = store

  function revoke(taskId: string): void {
    for (const link of shareLinks.under(taskId)) {
      for (const visit of shareVisits.under(link.id)) shareVisits.drop(visit)
      shareLinks.drop(link)
    }
  }

  function find(token: string): ShareLink {
    const link = shareLinks.find(trace(token))
    if (!link || link.expiresAt <= clock.now()) throw new Refusal(404, GONE)
    return link
  }

  /** Milliseconds. A link that seems closed for longer than ever was only closed by a clock set back since. */
  function closedFor({ closedUntil, closings }: ShareLink): number {
    const left = closedUntil - clock.now()
    return left > closingFor(closings - 1) ? 0 : Math.max(0, left)
  }

  /**
   * Counted before the password is looked at, so that many guesses at once are not more than a few.
   * The last of them closes the link, each time for longer.
   */
  function countTry(link: ShareLink): ShareLink {
    const wait = Math.ceil(closedFor(link) / MINUTE)
    if (wait > 0) throw new Refusal(429, `密码错误次数过多，请 ${wait} 分钟后再试`)
    const wrongTries = link.wrongTries + 1
    if (wrongTries < TRIES) return shareLinks.change(link, { wrongTries })
    const closedUntil = clock.now() + closingFor(link.closings)
    return shareLinks.change(link, { wrongTries: 0, closings: link.closings + 1, closedUntil })
  }

  function warnOwner({ uid, taskId, closedUntil }: ShareLink): void {
    const { company } = store.tasks.find(taskId) ?? {}
    const minutes = Math.ceil((closedUntil - clock.now()) / MINUTE)
    const notice = unreadNotices.put({
      uid,
      title: '有人多次输错分享密码',
      content: `「${company ?? '求职申请'}」的核对页暂停 ${minutes} 分钟。如果不是你请的人，请重新生成链接。`,
      createdAt: new Date(clock.now()).toISOString(),
      taskId,
    })
    events.push(uid, noticePushes.created, notice)
  }

  return {
    async create(
      { uid, id: taskId }: StoredTask,
      { password, expiresInDays }: TaskShareLinkRequest,
    ) {
      const token = newSecret()
      const salt = randomBytes(16).toString('base64url')
      const sealed = password ? { salt, hash: await seal(password, salt) } : null
      const expiresAt = clock.now() + expiresInDays * DAY
      store.together(() => {
        revoke(taskId)
        shareLinks.put({ id: trace(token), uid, taskId, password: sealed, expiresAt })
      })
      return {
        url: `${address()}/apply-share/${token}`,
        expiresAt: new Date(expiresAt).toISOString(),
        passwordProtected: password !== undefined,
      }
    },
    revoke,
    isShared: (taskId: string) =>
      shareLinks.under(taskId).some(({ expiresAt }) => expiresAt > clock.now()),

    /** Answers what the holder shows from then on. */
    async unlock(token: string, password = ''): Promise<string> {
      const link = find(token)
      if (link.password && !password) throw new Refusal(403, '请输入访问密码')
      const tried = link.password ? countTry(link) : link
      const isRight = await opens(link, password)
      if (!isRight) {
        if (closedFor(tried) > 0) store.together(() => warnOwner(tried))
        throw new Refusal(403, '访问密码不正确')
      }
      return store.together(() => {
        // It may have been revoked meanwhile.
        const { uid, id: linkId } = find(token)
        shareLinks.change(link, { wrongTries: 0, closings: 0, closedUntil: 0 })
        const access = newSecret()
        shareVisits.put({ id: trace(access), uid, linkId })
        return access
      })
    },
    /** The task that a holder may see. */
    enter(token: string, access: string): StoredTask {
      const link = find(token)
      if (shareVisits.find(trace(access))?.linkId !== link.id) throw new Refusal(403, GONE)
      const task = store.tasks.find(link.taskId)
      if (!task) throw new Refusal(404, GONE)
      return task
    },
  }
}

export type ShareLinks = ReturnType<typeof createShareLinks>
