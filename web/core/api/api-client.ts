import { z } from 'zod'
import { markShown, takeBack, wasShown } from '@/web/core/failure'
import { storedToken } from '@/web/core/session/login-token'
import { wiring } from '@/web/core/wiring'
import { serverErrorCodes } from '@/web/model/error-codes'
import { readAnswer } from '@/web/model/read-answer'
import { wordsForUsers } from '@/web/model/words-for-users'
import { ApiError } from './api-error'
import { readBody, readRetryDelay } from './api-failure'
import { exchange, type HttpAnswer, type HttpRequest } from './exchange'
import { reportNetwork, tellFailure } from './tell-failure'

export const API_BASE = '/api'

export interface ApiEnvelope<Result = unknown> {
  code: number
  message: string
  result: Result
  /** Never `false`: that is a refusal, which rejects. */
  success?: boolean
}

export interface ApiOptions extends Omit<HttpRequest, 'method' | 'url' | 'params'> {
  /** Checks `result`, which then has the schema's type. */
  result?: z.ZodType
  /** An answer is refused when a part of it cannot be read; otherwise only that part is left out. */
  exact?: boolean
  /** The caller alone tells of failures: no toast, no retry, no end of an expired login. */
  silent?: boolean
  /** Nobody waits for it: tried again as any other, but its user isn't told of a failure. */
  aside?: boolean
  /** What a failure means to the user: said in place of the server's words. */
  failure?: string
  /** An expired login ends without a word. */
  sessionProbe?: boolean
  /** Sent only while this login is the stored one. */
  expectedToken?: string
}

export type ApiReply<Options extends ApiOptions> = Options extends { responseType: 'blob' }
  ? Blob
  : ApiEnvelope<Options extends { result: infer S extends z.ZodType } ? z.output<S> : unknown>

type ApiRequest = ApiOptions & HttpRequest

const Envelope = z.looseObject({
  code: z.union([z.number(), z.string()]),
  message: z.string().catch(''),
  success: z.boolean().optional().catch(undefined),
})

/** One request, with its retries and whatever a failure calls for. */
export async function send(request: ApiRequest): Promise<unknown> {
  const startedAt = Date.now()
  // Another tab may have signed in somebody else, to whom this page's writing does not belong.
  const isSameAccount = request.method === 'GET' ? null : wiring.followStoredLogin()
  if (isSameAccount && !(await isSameAccount)) throw loginChanged()
  const token = storedToken()
  // Retries keep the login they began with.
  const signed = token
    ? { ...request, headers: { ...request.headers, Authorization: `Bearer ${token}` } }
    : request

  const name = `${request.method} ${request.url}`
  for (let retries = 0; ; retries++) {
    try {
      const reply = await attempt(signed)
      takeBack(name)
      return reply
    } catch (error) {
      if (!(error instanceof ApiError)) throw error
      error.request = name
      if (isForEarlierLogin(error, token)) markShown(error)
      if (isSettled(error) || wasShown(error)) throw error
      if (request.silent) {
        if (error.kind === 'network') reportNetwork({ ...request, startedAt, retries })
        throw error
      }
      const delay = readRetryDelay(request.method, error, retries)
      if (delay === null) {
        tellFailure(error, { ...signed, startedAt, retries })
        throw error
      }
      await new Promise((done) => setTimeout(done, delay))
    }
  }
}

const loginChanged = () => new ApiError('请求所属登录会话已变更', { kind: 'cancelled' })

/**
 * Whoever asked has signed out: the login page, or the next user, is not to show what became of it.
 * An ended login and a lost network are news to anybody.
 */
const isForEarlierLogin = ({ kind, status }: ApiError, token: string | null) =>
  token !== null && token !== storedToken() && status !== 401 && kind !== 'network'

/** Whoever asked tells of them, or asks back. */
const answeredThere = new Set<unknown>(Object.values(serverErrorCodes))

/** Nothing to try again and nothing for the client to tell. */
const isSettled = ({ kind, code }: ApiError) =>
  kind === 'cancelled' || kind === 'refused' || answeredThere.has(code)

async function attempt(request: ApiRequest): Promise<unknown> {
  const started = performance.now()
  let status = 0
  try {
    if (request.expectedToken !== undefined && request.expectedToken !== storedToken()) {
      throw loginChanged()
    }
    const answer = await exchange({ ...request, url: API_BASE + request.url })
    status = answer.status
    return await readReply(answer, request)
  } catch (error) {
    if (error instanceof ApiError) status ||= error.status
    throw error
  } finally {
    wiring.recordApiTiming(request.method, request.url, performance.now() - started, status)
  }
}

async function readReply({ status, body }: HttpAnswer, request: ApiRequest): Promise<unknown> {
  if (body instanceof Blob && !body.type.includes('json')) return body
  const envelope = Envelope.safeParse(await readBody(body)).data
  const hasGoodCode = envelope?.code === 0 || envelope?.code === 200
  // Some endpoints refuse under a successful code.
  const succeeded = hasGoodCode && envelope.success !== false
  // Bytes asked for may be a refusal in JSON, which must not be saved as the file.
  if (body instanceof Blob && (succeeded || !envelope)) return body
  if (!succeeded) {
    console.error('业务错误：', envelope?.message)
    const serverMessage = wordsForUsers(envelope?.message)
    // Without a reason under a successful code, whoever asked has better words.
    throw new ApiError(serverMessage ?? (hasGoodCode ? '' : '未知错误'), {
      kind: 'refused',
      status,
      code: envelope?.code,
      serverMessage,
      body: envelope,
    })
  }
  if (!request.result) return envelope
  return { ...envelope, result: checked(request.result, envelope['result'], request) }
}

function checked(schema: z.ZodType, result: unknown, { url, exact }: ApiRequest): unknown {
  const read = readAnswer(schema, result, { exact })
  if (read.unreadable) console.warn(`Left out of the answer of ${url}:`, read.unreadable)
  if (read.success) return read.data
  console.error(`Unreadable answer of ${url}:`, read.error)
  throw new ApiError('服务器返回的内容无法识别', {
    kind: 'refused',
    body: result,
    cause: read.error,
  })
}

function ask<Options extends ApiOptions>(
  method: string,
  url: string,
  parts: { params?: object; data?: unknown },
  options?: Options,
): Promise<ApiReply<Options>> {
  return send({ ...options, ...parts, method, url }) as Promise<ApiReply<Options>>
}

type Read = <Options extends ApiOptions = object>(
  path: string,
  params?: object,
  options?: Options,
) => Promise<ApiReply<Options>>
type Write = <Options extends ApiOptions = object>(
  path: string,
  data?: unknown,
  options?: Options,
) => Promise<ApiReply<Options>>

const read =
  (method: string): Read =>
  (path, params, options) =>
    ask(method, path, { params }, options)
const write =
  (method: string): Write =>
  (path, data, options) =>
    ask(method, path, { data }, options)

/** Every call to the server. Paths begin below the API's base; ids go through `apiPath`. */
export const apiClient = {
  get: read('GET'),
  post: write('POST'),
  put: write('PUT'),
  /** A body, where an endpoint needs one, goes into the options' `data`. */
  delete: read('DELETE'),
  patch: write('PATCH'),
}
