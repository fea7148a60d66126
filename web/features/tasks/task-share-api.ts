import { apiClient } from '@/web/core/api/api-client'
import { apiPath } from '@/web/core/api/api-path'
import { SharedTaskReview, TaskShareAccess, TaskShareLink } from '@/web/model/task-share'

/** A new link replaces the task's earlier one. */
export const createTaskShareLink = async (id: string, password?: string, expiresInDays = 14) =>
  apiClient.post(
    apiPath`/apply/tasks/${id}/share-link`,
    { expiresInDays, ...(password && { password }) },
    { result: TaskShareLink },
  )

export const revokeTaskShareLink = async (id: string) =>
  apiClient.post(apiPath`/apply/tasks/${id}/share-link/revoke`, {})

export const unlockPublicShare = async (token: string, password?: string) =>
  apiClient.post(apiPath`/apply/public-shares/${token}/unlock`, password ? { password } : {}, {
    silent: true,
    result: TaskShareAccess,
  })

/** What the holder of a link shows with every request after the first. */
const shown = (access: string) => ({ silent: true, headers: { 'X-Share-Access': access } })

export const getPublicShare = async (token: string, access: string) =>
  apiClient.get(
    apiPath`/apply/public-shares/${token}`,
    {},
    { ...shown(access), result: SharedTaskReview },
  )

/**
 * Reads a part of the shared review, or with a body changes it. `subPath` begins with a slash; ids
 * in it go through `apiPath`.
 */
export async function publicShareResource(
  token: string,
  access: string,
  subPath: string,
  body?: unknown,
) {
  const path = apiPath`/apply/public-shares/${token}` + subPath
  return body === undefined
    ? apiClient.get(path, {}, shown(access))
    : apiClient.post(path, body, { ...shown(access), timeout: 120_000 })
}
