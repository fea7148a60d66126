import { callsThrough, formOf, type AskedParts } from '@/web/model/calls/api'
import type { Call, CallTable } from '@/web/model/calls/call'
import { callPath } from '@/web/model/calls/call-path'
import { send, type ApiEnvelope, type ApiOptions } from './api-client'
import { forgetUnanswered, sendOnce } from './send-once'

export type CallOptions = Pick<
  ApiOptions,
  | 'signal'
  | 'silent'
  | 'aside'
  | 'failure'
  | 'sessionProbe'
  | 'timeout'
  | 'expectedToken'
  | 'headers'
  | 'keepalive'
>

/** A resource's calls as functions: `positionApi.edit({ id, body })` answers the checked result. */
export const apiOf = <Table extends CallTable>(table: Table) =>
  callsThrough<Table, CallOptions>(table, ask)

async function ask(call: Call, { query, body, form, ...ids }: AskedParts, options?: CallOptions) {
  const reply = await (call.once ? sendOnce : send)({
    timeout: call.patience,
    ...options,
    method: call.method,
    url: callPath(call, ids),
    params: query,
    data: form ? formOf(form) : body,
    ...(call.bytes ? { responseType: 'blob' } : { result: call.result, exact: call.exact }),
  })
  if (call.method === 'DELETE') forgetUnanswered()
  if (reply instanceof Blob) return reply
  return call.result && (reply as ApiEnvelope).result
}
