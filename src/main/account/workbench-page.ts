import { z } from 'zod'
import type { Page } from '@/platform/shell'
import { sameWorkbench } from '@/src/main/workbench'
import type { WorkbenchReply } from '@/web/model/agents/agent-commands'
import type { ServerRequest } from '@/web/model/agents/agent-requests'
import { createFlights } from '@/web/model/single-flight'
import { Envelope, failureOf, hasSucceeded, isOk } from './envelope'

/** The pages of the workbench tell computers apart by the same id. */
const identityScript = `(() => {
  let deviceId = localStorage.getItem('device_id')
  if (!deviceId) localStorage.setItem('device_id', (deviceId = crypto.randomUUID()))
  return { deviceId, token: localStorage.getItem('token') }
})()`

const PageIdentity = z.object({ deviceId: z.string(), token: z.string().nullable() })
export type PageIdentity = z.infer<typeof PageIdentity>

const READ_MS = 15_000
const WRITE_MS = 20_000
const CALL_MS = 60_000

const NOT_CONNECTED = '工作台尚未连接'

/** The server's answer as it is, or why there is none. */
export type WorkspaceAnswer = Envelope & {
  /** Nobody is signed in. */
  unauthenticated?: true
  /** The workbench has not opened yet. */
  unavailable?: true
}

/**
 * Null without a login; status 0 when the server could not be reached, or something else answered
 * in its place: taken for an empty answer, that would sign the user out.
 */
const PageAnswer = z
  .object({ status: z.number(), envelope: z.unknown() })
  .transform(({ status, envelope }) => ({
    status: isOk(status) && envelope === null ? 0 : status,
    envelope: Envelope.parse(envelope),
  }))
  .nullable()

/**
 * Only the workbench page holds the login, so it asks the server itself. As its own reads, these are tried
 * three times in all: where every few fail, an application that needs ten would never begin.
 */
const requestScript = ({ method, route, body }: ServerRequest, within: number) => `(async () => {
  const token = localStorage.getItem('token')
  if (!token) return null
  const signal = AbortSignal.timeout(${within})
  const send = async () => {
    try {
      const answer = await fetch(${JSON.stringify(`/api${route}`)}, {
        method: ${JSON.stringify(method)},
        headers: { Authorization: 'Bearer ' + token, 'Content-Type': 'application/json' },
        body: ${body === undefined ? 'undefined' : JSON.stringify(JSON.stringify(body))},
        signal,
      })
      return { status: answer.status, envelope: await answer.json().catch(() => null) }
    } catch {
      return { status: 0, envelope: null }
    }
  }
  for (let left = ${method === 'GET' ? 2 : 0}; ; left -= 1) {
    const answer = await send()
    if (left === 0 || signal.aborted || ![0, 502, 503, 504].includes(answer.status)) return answer
    await new Promise((done) => setTimeout(done, 500))
  }
})()`

export interface WorkbenchPageParts {
  page: () => Page | undefined
  workbenchUrl: string
}

/** Requests that the workbench page sends with the login it holds. */
export function createWorkbenchPage(parts: WorkbenchPageParts) {
  /** Null while the page is blank. No script runs in a page that is not the workbench. */
  function openPage(): Page | null {
    const page = parts.page()
    if (!page || page.destroyed || page.url === '' || page.url === 'about:blank') return null
    if (!sameWorkbench(page.url, parts.workbenchUrl)) throw new Error(NOT_CONNECTED)
    return page
  }

  async function ask(request: ServerRequest, within: number) {
    const page = openPage()
    if (!page) throw new Error(NOT_CONNECTED)
    return PageAnswer.parse(await page.run(requestScript(request, within)))
  }

  async function readToken(): Promise<string | null> {
    try {
      const token = await openPage()?.run(`localStorage.getItem('token')`)
      return typeof token === 'string' && token ? token : null
    } catch {
      return null
    }
  }

  async function readIdentity(): Promise<PageIdentity | null> {
    const page = openPage()
    return page && PageIdentity.parse(await page.run(identityScript))
  }

  const readings = createFlights()

  return {
    /** The login at this moment. It is never kept; requests that begin together read it once. */
    token: () => readings('token', readToken),

    /** Of whoever uses the workbench; null while there is none. */
    identity: () => readings('identity', readIdentity),

    async read(route: string): Promise<WorkspaceAnswer> {
      if (!openPage()) return { unavailable: true }
      const answer = await ask({ method: 'GET', route }, READ_MS)
      if (!answer || answer.status === 401) return { unauthenticated: true }
      // What is only read may come without a code.
      if (!hasSucceeded(answer.status, { code: 0, ...answer.envelope })) {
        throw new Error(failureOf(answer.envelope, '工作台读取失败'))
      }
      return answer.envelope
    },

    async call(request: ServerRequest): Promise<WorkbenchReply> {
      const answer = await ask(request, CALL_MS)
      return answer ? replyOf(answer.status, answer.envelope) : { unauthenticated: true }
    },

    async write(request: ServerRequest): Promise<unknown> {
      const answer = await ask(request, WRITE_MS)
      if (!answer) throw new Error('请先登录线上账号')
      const { status, envelope } = answer
      if (!hasSucceeded(status, envelope)) throw new Error(failureOf(envelope, '线上业务保存失败'))
      return envelope.result
    },
  }
}
export type WorkbenchPage = ReturnType<typeof createWorkbenchPage>

const refusals = new Map<number, WorkbenchReply>([
  [401, { unauthenticated: true }],
  [403, { refused: true }],
  [404, { unsupported: true }],
])
const REJECTED = [400, 409, 413, 422]

function replyOf(status: number, envelope: Envelope): WorkbenchReply {
  const refusal = refusals.get(status)
  if (refusal) return refusal
  if (REJECTED.includes(status)) return { rejected: failureOf(envelope, String(status)) }
  if (!hasSucceeded(status, envelope)) throw new Error(failureOf(envelope, '线上服务暂时不可用'))
  return { result: envelope.result }
}
