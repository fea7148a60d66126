import { callsThrough, formOf, type Api } from '@/web/model/calls/api'
import type { CallTable } from '@/web/model/calls/call'
import { callPath } from '@/web/model/calls/call-path'
import { createClock } from './clock'
import { Refusal } from './http/envelope'
import { createLocalServer, type LocalServerOptions } from './local-server'

export const MORNING = Date.parse('2026-11-12T09:00:00+08:00')

interface Reply {
  status: number
  code: unknown
  message: string
  // Tests read whatever the call answers.
  result: any
  [more: string]: unknown
}

/** A server with a standing clock, called without a network. */
export function testServer(options: LocalServerOptions = {}) {
  const printed: string[] = []
  const clock = createClock({ startAt: MORNING, runs: false })
  const server = createLocalServer({ clock, log: (line) => void printed.push(line), ...options })

  async function call(method: string, path: string, body?: unknown, token = ''): Promise<Reply> {
    const response = await server.app.request(`/api${path}`, {
      method,
      headers: { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' },
      body: body === undefined ? undefined : JSON.stringify(body),
    })
    return { ...((await response.json()) as Reply), status: response.status }
  }

  const latestCode = () => /验证码 (\d{4})/.exec(printed.at(-1) ?? '')?.[1] ?? ''

  async function signIn(phone = '13800138000') {
    await call('POST', '/auth/sendCode', { sub: phone, subType: 'phone' })
    const body = { sub: phone, subType: 'phone', code: latestCode() }
    const { result } = await call('POST', '/auth/session', body)
    return result.token as string
  }

  /** A resource's calls, made with a login; a refusal is thrown. */
  function apiOf<Table extends CallTable>(
    table: Table,
    token = '',
    headers: Record<string, string> = {},
  ): Api<Table> {
    return callsThrough(table, async (one, { query, body, form, ...ids }) => {
      const search = new URLSearchParams(query as Record<string, string>).toString()
      const response = await server.app.request(`/api${callPath(one, ids)}?${search}`, {
        method: one.method,
        headers: { Authorization: `Bearer ${token}`, ...headers },
        body: form ? formOf(form) : JSON.stringify(body),
      })
      if (one.bytes && response.ok) return response.blob()
      const { message, result } = (await response.json()) as Reply
      if (!response.ok) throw new Refusal(response.status, message)
      return one.result?.parse(result)
    })
  }

  return { ...server, printed, call, latestCode, signIn, apiOf }
}
