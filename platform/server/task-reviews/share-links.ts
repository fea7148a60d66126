import { createHash, randomBytes, scryptSync, timingSafeEqual } from 'node:crypto'
import { newSecret } from '@/platform/server/accounts/accounts'
import { Refusal } from '@/platform/server/http/envelope'
import type { ServerParts } from '@/platform/server/parts'
import type { StoredTask } from '@/platform/server/tasks/kinds'
import type { TaskShareLinkRequest } from '@/web/model/task-share'
import type { ShareLink } from './kinds'

const DAY = 86_400_000
const GONE = '分享链接已失效或已过期'

const trace = (secret: string) => createHash('sha256').update(secret).digest('base64url')
const seal = (password: string, salt: string) =>
  scryptSync(password, salt, 32).toString('base64url')

function opens({ password }: ShareLink, given: string): boolean {
  if (!password) return true
  const [hash, other] = [password.hash, seal(given, password.salt)].map((text) => Buffer.from(text))
  return timingSafeEqual(hash!, other!)
}

/** Links that let people without an account look after an application. A task has one at most. */
export function createShareLinks({
  store,
  clock,
  address,
}: Pick<ServerParts, 'store' | 'clock' | 'address'>) {
  const { shareLinks, shareVisits } = store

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

  return {
    create({ uid, id: taskId }: StoredTask, { password, expiresInDays }: TaskShareLinkRequest) {
      revoke(taskId)
      const token = newSecret()
      const salt = randomBytes(16).toString('base64url')
      const expiresAt = clock.now() + expiresInDays * DAY
      shareLinks.put({
        id: trace(token),
        uid,
        taskId,
        password: password ? { salt, hash: seal(password, salt) } : null,
        expiresAt,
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
    unlock(token: string, password = ''): string {
      const link = find(token)
      if (!opens(link, password)) {
        throw new Refusal(403, password ? '访问密码不正确' : '请输入访问密码')
      }
      const access = newSecret()
      shareVisits.put({ id: trace(access), uid: link.uid, linkId: link.id })
      return access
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
