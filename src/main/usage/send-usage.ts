import { z } from 'zod'
import { telemetryCalls } from '@/web/model/calls/telemetry'
import type { TrackingEvent } from '@/web/model/usage/tracking-event'

const REQUEST_MS = 10_000

const Taken = z.object({ result: telemetryCalls.track.result })

export interface SendUsageParts {
  /** Where the server's API begins. */
  base: string
  version: string
  /** The workbench page's own: the server drops usage events of script runtimes. */
  userAgent: () => string
  fetch: typeof fetch
}

/** Answers whether the server has taken the event; fails when it could not be asked. */
export const createSendUsage =
  ({ base, version, userAgent, fetch: request }: SendUsageParts) =>
  async (event: TrackingEvent, token: string | null): Promise<boolean> => {
    const { method, path } = telemetryCalls.track
    const answer = await request(`${base}${path}`, {
      method,
      headers: {
        'Content-Type': 'application/json',
        'X-Vandu-Desktop-Version': version,
        'User-Agent': userAgent(),
        ...(token && { Authorization: `Bearer ${token}` }),
      },
      body: JSON.stringify(event),
      redirect: 'error',
      signal: AbortSignal.timeout(REQUEST_MS),
    })
    if (!answer.ok) throw new Error(`Tracking HTTP ${answer.status}`)
    return Taken.safeParse(await answer.json()).success
  }
