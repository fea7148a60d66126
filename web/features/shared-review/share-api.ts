import { apiOf } from '@/web/core/api/calls'
import { taskReviewCalls, taskShareCalls } from '@/web/model/calls/task-review'

/** For the owner of a task. */
export const taskReviewApi = apiOf(taskReviewCalls)

export const createTaskShareLink = (id: string, password?: string, expiresInDays = 14) =>
  taskReviewApi.createLink({ id, body: { expiresInDays, ...(password && { password }) } })

export const revokeTaskShareLink = (id: string) => taskReviewApi.revokeLink({ id, body: {} })

/** For whoever holds its link; every call but unlocking shows the access token. */
export const taskShareApi = apiOf(taskShareCalls)

export const unlockPublicShare = (token: string, password?: string) =>
  taskShareApi.unlock({ token, body: password ? { password } : {} }, { silent: true })

export const shown = (access: string) => ({
  silent: true,
  ...(access && { headers: { 'X-Share-Access': access } }),
})
