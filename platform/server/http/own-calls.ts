import { z } from 'zod'
import { type Api, callsThrough } from '@/web/model/calls/api'
import type { CallTable } from '@/web/model/calls/call'
import { callPath } from '@/web/model/calls/call-path'
import { Refusal } from './envelope'

export interface OwnRequest {
  method: string
  /** Below the API's base. */
  route: string
  body?: unknown
}

const Envelope = z.object({ message: z.string().default(''), result: z.unknown().optional() })

/** This server's answer to a call that is made in a user's name, and passes the checks of theirs. */
export async function askServer(
  address: string,
  token: string,
  { method, route, body }: OwnRequest,
): Promise<{ status: number; message: string; result?: unknown }> {
  const response = await fetch(`${address}/api${route}`, {
    method,
    headers: { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' },
    ...(body !== undefined && { body: JSON.stringify(body) }),
  })
  return { status: response.status, ...Envelope.parse(await response.json()) }
}

/** A resource's calls, made in a user's name; refusals are thrown. */
export const ownCalls =
  (address: string, token: string) =>
  <Table extends CallTable>(table: Table): Api<Table> =>
    callsThrough(table, async (call, { query, body, ...ids }) => {
      const search = new URLSearchParams(query as Record<string, string>).toString()
      const route = callPath(call, ids) + (search && `?${search}`)
      const answer = await askServer(address, token, { method: call.method, route, body })
      if (answer.status >= 400) throw new Refusal(answer.status, answer.message)
      return call.result?.parse(answer.result)
    })
export type OwnCalls = ReturnType<typeof ownCalls>
