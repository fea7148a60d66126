import { send } from '@/web/core/api/api-client'
import { apiPath } from '@/web/core/api/api-path'
import { apiOf } from '@/web/core/api/calls'
import { taskReviewCalls, taskShareCalls } from '@/web/model/calls/task-review'

const shares = apiOf(taskShareCalls)
const reviews = apiOf(taskReviewCalls)

export const createTaskShareLink = (id: string, password?: string, expiresInDays = 14) =>
  reviews.createLink({ id, body: { expiresInDays, ...(password && { password }) } })

export const revokeTaskShareLink = (id: string) => reviews.revokeLink({ id })

export const unlockPublicShare = (token: string, password?: string) =>
  shares.unlock({ token, body: password ? { password } : {} }, { silent: true })

/** What the holder of a link shows with every request after the first. */
const shown = (access: string) => ({ silent: true, headers: { 'X-Share-Access': access } })

export const getPublicShare = (token: string, access: string) =>
  shares.read({ token }, shown(access))

/**
 * Reads a part of the shared review, or with a body changes it. `subPath` begins with a slash; ids
 * in it go through `apiPath`.
 */
export const publicShareResource = (
  token: string,
  access: string,
  subPath: string,
  body?: unknown,
) =>
  send({
    ...shown(access),
    url: apiPath`/apply/public-shares/${token}` + subPath,
    ...(body === undefined ? { method: 'GET' } : { method: 'POST', data: body, timeout: 120_000 }),
  })
