import { z } from 'zod'
import { type AskedParts, callsThrough } from '@/web/model/calls/api'
import type { Call } from '@/web/model/calls/call'
import { callPath } from '@/web/model/calls/call-path'
import { partnerCalls } from '@/web/model/calls/partner'
import { ifKnown } from '@/web/model/field-types'

/** Its message is what the partner reads. */
export class PartnerApiError extends Error {
  constructor(
    message: string,
    readonly status: number,
    /** Seconds. */
    readonly retryAfter?: number,
  ) {
    super(message)
  }
}

const Reply = z.object({
  message: ifKnown(z.string()),
  retryAfter: ifKnown(z.number()),
  result: z.unknown().optional(),
})

/** Partners have no account, so nothing of the workbench's goes along: no login, cookie or referrer. */
async function partnerRequest(
  call: Call,
  { query, body, ...ids }: AskedParts,
  credential: string,
  signal?: AbortSignal,
): Promise<unknown> {
  const range = Object.entries({ ...query }).filter(([, value]) => value) as [string, string][]
  const search = range.length > 0 ? `?${new URLSearchParams(range)}` : ''
  const reply = await fetch(`/api${callPath(call, ids)}${search}`, {
    method: call.method,
    headers: { Authorization: `Bearer ${credential}`, 'Content-Type': 'application/json' },
    body: body === undefined ? undefined : JSON.stringify(body),
    credentials: 'omit',
    referrerPolicy: 'no-referrer',
    cache: 'no-store',
    signal,
  })
  const { status } = reply
  const read = Reply.safeParse(await reply.json().catch(() => undefined))
  if (signal?.aborted) throw signal.reason
  if (!read.success) throw new PartnerApiError('暂时无法加载，请稍后重试', status)
  const { message, retryAfter, result } = read.data
  if (!reply.ok) {
    throw new PartnerApiError(message || '请求失败，请稍后重试', status, retryAfter ?? undefined)
  }
  const checked = call.result!.safeParse(result)
  if (!checked.success) throw new PartnerApiError('数据加载异常，请稍后重试', status)
  return checked.data
}

/** The calls of whoever holds a viewing key or, once signed in, a session. */
export const partnerApi = (credential: string) =>
  callsThrough<typeof partnerCalls, AbortSignal>(partnerCalls, (call, input, signal) =>
    partnerRequest(call, input, credential, signal),
  )

/** What to tell of a failure; the fallback stands for a line that is down. */
export const partnerFailure = (error: unknown, fallback: string): string =>
  error instanceof PartnerApiError ? error.message : fallback
