import { APICallError, InvalidResponseDataError } from 'ai'
import { z } from 'zod'

const MESSAGE_LENGTH = 300

const CUT_OFF = '模型的回答中途断开，请稍后再试'

/** Why the model gave no answer, in words for the user. */
export class ModelFailure extends Error {
  constructor(
    message: string,
    readonly code: string,
    readonly more: { canRetry?: boolean; retryAfter?: number; refusedContent?: boolean } = {},
  ) {
    super(message)
  }
}

const ErrorBody = z.union([
  z.object({ error: z.object({ message: z.string() }) }).transform(({ error }) => error.message),
  z.object({ message: z.string() }).transform(({ message }) => message),
])

function serverMessage(body: string | undefined): string {
  try {
    return (ErrorBody.safeParse(JSON.parse(body ?? '')).data ?? '').slice(0, MESSAGE_LENGTH)
  } catch {
    return ''
  }
}

function retryAfter(headers: Record<string, string> | undefined): number | undefined {
  const seconds = Number(headers?.['retry-after'])
  return seconds > 0 ? seconds * 1000 : undefined
}

function refusal({ statusCode: status = 0, responseBody, responseHeaders }: APICallError) {
  const said = serverMessage(responseBody)
  const code = String(status)
  // It had begun to answer.
  if (status < 400) return new ModelFailure(CUT_OFF, 'STREAM', { canRetry: true })
  if (status === 401) return new ModelFailure('登录已过期，请重新登录后继续', code)
  if (status === 429) {
    const more = { canRetry: true, retryAfter: retryAfter(responseHeaders) }
    return new ModelFailure(said || '模型请求过于频繁，请稍后再试', code, more)
  }
  if (status === 408 || status >= 500) {
    const more = { canRetry: true, retryAfter: retryAfter(responseHeaders) }
    return new ModelFailure('模型服务暂时不可用，请稍后再试', code, more)
  }
  const refusedContent = [400, 413, 415, 422].includes(status)
  return new ModelFailure(said || `模型服务拒绝了请求（${code}）`, code, { refusedContent })
}

export const silentModel = () =>
  new ModelFailure('模型长时间没有回应，请稍后再试', 'TIMEOUT', { canRetry: true })

/** Details of the request stay inside: they hold the profile and where the login went. */
export function modelFailureOf(error: unknown): ModelFailure {
  if (error instanceof ModelFailure) return error
  if (APICallError.isInstance(error) && error.statusCode) return refusal(error)
  // Told within a stream that had begun well.
  if (typeof error === 'string' && error) {
    return new ModelFailure(error.slice(0, MESSAGE_LENGTH), 'STREAM', { canRetry: true })
  }
  if (InvalidResponseDataError.isInstance(error)) {
    return new ModelFailure(CUT_OFF, 'STREAM', { canRetry: true })
  }
  return new ModelFailure('与模型服务的连接中断，请检查网络后重试', 'NETWORK', { canRetry: true })
}
