import { setTimeout as sleep } from 'node:timers/promises'
import type { LaunchSettings } from '@/src/main/preferences'
import type { Call, CallInput } from '@/web/model/calls/call'
import { callRequest } from '@/web/model/calls/call-path'
import { serverErrorCodes } from '@/web/model/error-codes'
import { Envelope, failureOf, hasSucceeded, isOk } from './envelope'

const REQUEST_MS = 60_000
const OUT_FOR_A_MOMENT = [502, 503, 504]
const SIGNED_OUT = '请先登录岚舟账号'

/** A request that the server refused. Callers tell a conflict from a missing record by the status. */
export class ServerError extends Error {
  constructor(
    message: string,
    readonly status: number,
    /** 'ALREADY_APPLYING' and the like. */
    readonly code?: unknown,
  ) {
    super(message)
  }
}

/** After a login, an update or a rest the same request may succeed. */
const PASSING = [0, 401, 408, 425, 426, 429, 502, 503, 504]

export const mayPass = (error: unknown) =>
  error instanceof ServerError && PASSING.includes(error.status)

export interface ServerParts {
  /** Where the server's API begins. */
  base: string
  version: string
  userAgent: () => string
  /** Borrowed from the workbench page for each request. */
  token: () => Promise<string | null>
  fetch: typeof fetch
  /** The server no longer serves this version of the client. */
  onUpdateRequired: () => void
}

export interface ServerRequest {
  method?: string
  body?: unknown
}

/** Without trailing slashes, so that a route can follow. */
export function serverBase({ isShared, backendApi, workbenchUrl }: LaunchSettings): string {
  const base = isShared ? backendApi : new URL('/api', workbenchUrl).href
  return base.replace(/\/+$/, '')
}

/** Requests that the main process sends to the server itself. */
export function createServer(parts: ServerParts) {
  async function ask(
    token: string,
    route: string,
    { method, body }: ServerRequest,
    signal: AbortSignal,
  ) {
    try {
      return await parts.fetch(`${parts.base}${route}`, {
        method: method ?? 'POST',
        headers: {
          Authorization: `Bearer ${token}`,
          'X-Vandu-Desktop-Version': parts.version,
          'User-Agent': parts.userAgent(),
          ...(body !== undefined && { 'Content-Type': 'application/json' }),
        },
        body: body === undefined ? null : JSON.stringify(body),
        redirect: 'error',
        signal,
      })
    } catch {
      return null
    }
  }

  /** Reads are tried three times in all, as the workbench's are: each turn of an agent begins with some. */
  async function send(token: string, route: string, options: ServerRequest) {
    const signal = AbortSignal.timeout(REQUEST_MS)
    for (let left = options.method === 'GET' ? 2 : 0; ; left -= 1) {
      const answer = await ask(token, route, options, signal)
      if (answer && (left === 0 || !OUT_FOR_A_MOMENT.includes(answer.status))) return answer
      // The error of a refused header would quote the login.
      if (left === 0 || signal.aborted) {
        throw new ServerError('线上服务暂时无法连接，请稍后重试', 0)
      }
      await sleep(500)
    }
  }

  async function request(route: string, options: ServerRequest = {}): Promise<unknown> {
    const token = await parts.token()
    if (!token) throw new ServerError(SIGNED_OUT, 401)
    const answer = await send(token, route, options)
    const { status } = answer
    const envelope = Envelope.parse(await answer.json().catch(() => null))
    if (status === 426) parts.onUpdateRequired()
    if (hasSucceeded(status, envelope)) return envelope.result
    const unknown = status === 404 ? '线上服务版本过旧，暂不能在桌面端投递' : unavailable(status)
    const message = failureOf(envelope, unknown).replaceAll(token, '[token]')
    throw new ServerError(message, status, envelope.code)
  }

  return {
    request,
    /** The account that this login has ended with; null when only the login ended, if at all. */
    async deletedAccount(login: string): Promise<number | null> {
      const answer = await send(login, '/user/info', { method: 'GET' })
      const { code, uid } = Envelope.parse(await answer.json())
      return code === serverErrorCodes.ACCOUNT_DELETED && typeof uid === 'number' ? uid : null
    },
    /** Null without a login. */
    async download(route: string): Promise<Uint8Array | null> {
      const token = await parts.token()
      if (!token) return null
      const answer = await send(token, route, { method: 'GET' })
      if (!isOk(answer.status)) throw new Error(`任务附件下载失败（${answer.status}）`)
      return new Uint8Array(await answer.arrayBuffer())
    },
    /** For the model of a run; an agent gets no other credential. */
    async login(): Promise<string> {
      const token = await parts.token()
      if (!token) throw new Error(SIGNED_OUT)
      return token
    },
    base: parts.base,
  }
}
export type Server = ReturnType<typeof createServer>

/** A declared call; whoever reads its answer checks it. */
export function askServer<One extends Call>(
  { request }: Pick<Server, 'request'>,
  call: One,
  input: CallInput<One>,
): Promise<unknown> {
  const { route, ...options } = callRequest(call, input)
  return request(route, options)
}

const unavailable = (status: number) => `线上服务暂时不可用（${status}）`
