import { clientEnvironment } from '@/web/core/reports/client-kind'
import { type WebPerfReport, withClientKind } from '@/web/core/reports/web-perf'
import { storedToken } from '@/web/core/session/login-token'
import { getDeviceId } from '@/web/core/tracking/device-id'
import { trackedPath } from '@/web/core/tracking/use-tracking'
import type { TrackingEvent } from '@/web/model/usage/tracking-event'
import { TrackingEventType } from '@/web/model/usage/usage-event-names'

/** Sent past the API client, since it has to survive the end of the page. */
export function sendPerfReport(report: WebPerfReport): void {
  const token = storedToken()
  const event: TrackingEvent = {
    deviceId: getDeviceId(),
    eventType: TrackingEventType.WEB_PERF,
    eventName: TrackingEventType.WEB_PERF,
    eventPath: trackedPath(),
    metadata: { ...withClientKind(report, clientEnvironment()) },
  }
  fetch('/api/tracking', {
    method: 'POST',
    headers: {
      'Content-Type': 'application/json',
      ...(token && { Authorization: `Bearer ${token}` }),
    },
    body: JSON.stringify(event),
    keepalive: true,
  }).catch(() => {})
}
