import { API_BASE } from '@/web/core/api/api-client'
import { storedToken } from '@/web/core/session/login-token'
import type { AttentionObservation } from '@/web/model/applications/attention-observation'
import { callPath } from '@/web/model/calls/call-path'
import { taskAttentionCalls } from '@/web/model/calls/tasks'

/** Sent past the API client: it may outlive the page, and nobody is told when it fails. */
export async function postAttentionObservation(
  taskId: string,
  observation: AttentionObservation,
  keepAlive: boolean,
): Promise<void> {
  const token = storedToken()
  if (!token) return
  await fetch(API_BASE + callPath(taskAttentionCalls.observe, { id: taskId }), {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${token}` },
    body: JSON.stringify(observation),
    keepalive: keepAlive,
    credentials: 'omit',
    signal: AbortSignal.timeout(8_000),
  })
}
