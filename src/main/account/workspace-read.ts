import { z } from 'zod'
import type { Page } from '@/platform/shell'
import { sameWorkbench } from '@/src/main/workbench'

const READ_MS = 15_000
const QUERY_LENGTH = 100

/** The server's answer as it is, or why there is none. */
export const WorkspaceAnswer = z.looseObject({
  result: z.unknown().optional(),
  /** Nobody is signed in. */
  unauthenticated: z.literal(true).optional().catch(undefined),
  /** The workbench has not opened yet. */
  unavailable: z.literal(true).optional().catch(undefined),
})
export type WorkspaceAnswer = z.infer<typeof WorkspaceAnswer>

export interface ReadArguments {
  id?: unknown
  q?: unknown
}

const plainRoutes = new Map([
  ['materials', '/materials'],
  ['profiles', '/profiles'],
  ['positions', '/positions'],
  ['user', '/user/info'],
  ['events', '/positions/events'],
  ['recommendations', '/job-hall/recommendations'],
])

const isId = (id: unknown): id is number => Number.isSafeInteger(id) && Number(id) > 0

/** Null when there is nothing to read without a profile. */
export function readRoute(
  action: string,
  { id, q }: ReadArguments,
  selectedProfileId: number | null,
): string | null {
  const route = plainRoutes.get(action)
  if (route) return route
  if (action === 'jobs') {
    const isQuery = typeof q === 'string' && q !== '' && q.length <= QUERY_LENGTH
    return `/job-hall/jobs?page=1&size=12${isQuery ? `&q=${encodeURIComponent(q)}` : ''}`
  }
  if (action === 'preferences') {
    const profile = isId(id) ? id : selectedProfileId
    return profile === null ? null : `/job-hall/profiles/${profile}/preferences`
  }
  if (action === 'profile' && isId(id)) return `/profiles/${id}/structured`
  if (action === 'job' && isId(id)) return `/job-hall/jobs/${id}`
  throw new Error('不支持的工作台读取')
}

/** Only the workbench page holds the login, so it asks the server itself. */
const readScript = (route: string) => `(async () => {
  const token = localStorage.getItem('token')
  if (!token) return { unauthenticated: true }
  const answer = await fetch(${JSON.stringify(`/api${route}`)}, {
    headers: { Authorization: 'Bearer ' + token },
    signal: AbortSignal.timeout(${READ_MS}),
  })
  if (answer.status === 401) return { unauthenticated: true }
  const envelope = await answer.json()
  if (!answer.ok) throw new Error(envelope.message || '工作台读取失败')
  return envelope
})()`

export async function workspaceRead(
  page: Page | undefined,
  workbenchUrl: string,
  route: string | null,
): Promise<WorkspaceAnswer> {
  if (route === null) return { result: null }
  if (!page || page.destroyed || page.url === '' || page.url === 'about:blank') {
    return { unavailable: true }
  }
  if (!sameWorkbench(page.url, workbenchUrl)) throw new Error('工作台尚未连接')
  return WorkspaceAnswer.parse(await page.run(readScript(route)))
}
