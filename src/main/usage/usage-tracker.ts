import { randomUUID } from 'node:crypto'
import type { TrackEvent } from '@/src/boot-record'
import type { TrackingEvent } from '@/web/model/usage/tracking-event'

const TRACKING_VERSION = 'journey-20261030-v1'
const PAUSES = [1000, 2000]

/** Who uses the client, as the workbench page knows it. */
export interface UsageIdentity {
  deviceId: string
  token: string | null
  uid: number | null
}

export interface UsageTrackerParts {
  /** Null while there is no workbench page. */
  identity: () => Promise<UsageIdentity | null>
  /** Answers whether the server has taken the event. */
  send: (event: TrackingEvent, token: string | null) => Promise<boolean>
  version: string
  platform: string
}

/** Reports what the client does. It answers false rather than fail: no usage event stops anything. */
export function createNativeTracker(parts: UsageTrackerParts): TrackEvent {
  return async (event, details, { eventId = randomUUID(), anonymous = false } = {}) => {
    const identity = await parts.identity().catch(() => null)
    if (!identity?.deviceId) return false
    const token = anonymous ? null : identity.token
    const report: TrackingEvent = {
      eventId,
      deviceId: identity.deviceId,
      ...(token && identity.uid !== null && { uid: identity.uid }),
      eventType: event,
      eventName: event,
      eventPath: `desktop:${event}`,
      metadata: {
        ...details,
        trackingVersion: TRACKING_VERSION,
        client: 'desktop',
        clientVersion: parts.version,
        platform: parts.platform,
        timestamp: new Date().toISOString(),
      },
    }
    return sendPatiently(() => parts.send(report, token))
  }
}

async function sendPatiently(send: () => Promise<boolean>): Promise<boolean> {
  for (const pause of [...PAUSES, null]) {
    try {
      return await send()
    } catch {
      if (pause !== null) await new Promise((resolve) => setTimeout(resolve, pause).unref())
    }
  }
  return false
}
