import { z } from 'zod'
import { guardedStorage } from '@/web/core/guarded-storage'
import { readPath } from './dashboard-path'

export const HallAction = z.enum(['preferences', 'save-filters', 'track'])
export type HallAction = z.infer<typeof HallAction>

const HallLoginAction = z.object({
  ticket: z.string(),
  action: HallAction,
  jobId: z.number().optional(),
})

const stored = guardedStorage('hall_login_action', HallLoginAction)

/** Remembers what a guest wanted in the job hall; gives the path that the login should lead to. */
export function createHallLoginActionUrl(
  hallPath: string,
  action: HallAction,
  jobId?: number,
): string {
  const ticket = crypto.randomUUID()
  const query = readPath(hallPath).searchParams
  query.set('hallAction', action)
  query.set('seoEntry', '1')
  if (jobId !== undefined) query.set('hallJob', String(jobId))
  query.set('hallTicket', ticket)
  stored.write({ ticket, action, jobId }, null)
  return `/dashboard/jobs?${query}`
}

/** Right after a login. */
export const bindHallLoginActionOwner = (uid: number): void => stored.claim(uid)

/** The action to resume, given once, when the hall's address carries the same one. */
export function readHallLoginAction(
  query: Record<string, unknown>,
  uid: number,
): { action: HallAction; jobId?: number } | null {
  const found = stored.read(uid)
  if (!found) return null
  const { ticket, action, jobId } = found
  const sameJob = jobId === undefined || String(jobId) === query['hallJob']
  if (ticket !== query['hallTicket'] || action !== query['hallAction'] || !sameJob) return null
  stored.clear()
  return { action, jobId }
}
