import { z } from 'zod'
import { wordsForUsers } from '@/web/model/words-for-users'
import { ApiError } from './api-error'

const Told = z.object({
  message: z.string().optional().catch(undefined),
  code: z.union([z.string(), z.number()]).optional().catch(undefined),
  errors: z.unknown().optional(),
})

/** An HTTP error status with what the server said about it. */
export async function readRefusal(status: number, answer: unknown): Promise<ApiError> {
  const body = await readBody(answer)
  const { message, code, errors } = Told.safeParse(body).data ?? {}
  const serverMessage = wordsForUsers(message)
  return new ApiError(serverMessage ?? wordsForUsers(firstText(errors)) ?? '请求失败', {
    kind: 'http',
    status,
    code,
    serverMessage,
    body,
  })
}

/** What is wrong with the first field, when the server says no more than that. */
function firstText(errors: unknown): string | undefined {
  if (typeof errors === 'string') return errors
  if (typeof errors !== 'object' || errors === null) return undefined
  return Object.values(errors).map(firstText).find(Boolean)
}

/** A refused download carries its JSON as bytes. */
export async function readBody(body: unknown): Promise<unknown> {
  if (!(body instanceof Blob)) return body
  try {
    return JSON.parse(await body.text())
  } catch {
    return body
  }
}

const byStatus: Record<number, string> = {
  401: '认证失败',
  403: '拒绝访问',
  404: '请求的资源不存在',
  500: '服务器错误',
}

/** Without an answer nobody knows what became of a write. */
export const isUnclear = ({ kind }: ApiError, method: string): boolean =>
  method !== 'GET' && (kind === 'timeout' || (kind === 'network' && navigator.onLine))

/** The second line of the toast: what the server's words, above it, leave open. */
export function describeFailure(failure: ApiError, method: string): string | undefined {
  const { kind, status, serverMessage } = failure
  if (isUnclear(failure, method)) return '没有收到答复，操作可能已经完成，请核对后再重试'
  if (kind === 'http') {
    if (byStatus[status]) return byStatus[status]
    if (serverMessage) return undefined
    return status > 500 ? '服务器暂时无法处理，请稍后重试' : '请刷新页面后重试'
  }
  if (kind === 'timeout') return '服务器响应较慢，请稍后重试'
  if (kind !== 'network') return '请求配置错误'
  return navigator.onLine
    ? '暂时连不上岚舟服务器，请检查网络或代理设置后重试'
    : '请检查网络连接后重试'
}

const RETRIED_STATUSES = new Set([502, 503, 504])

/** Reads are tried three times in all; a write may have happened, so it never repeats. */
export function readRetryDelay(
  method: string,
  failure: Pick<ApiError, 'kind' | 'status'>,
  retries: number,
): number | null {
  const passing = failure.kind === 'network' || RETRIED_STATUSES.has(failure.status)
  return method.toUpperCase() === 'GET' && retries < 2 && passing ? 500 * 2 ** retries : null
}
