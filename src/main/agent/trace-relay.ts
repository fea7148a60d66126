import { type ClientState, ownsTask } from '@/src/main/tasks'
import type { MessageFromWorker } from '@/web/model/agents/agent-messages'

const BODY_BYTES = 400_000

export type TraceChunk = Extract<MessageFromWorker, { type: 'agent-telemetry' }>

export interface TraceRelayParts {
  state: ClientState
  request: (route: string, options: { body: unknown }) => Promise<unknown>
}

/** Takes a run's trace to the server. Whatever the failure, the worker keeps the chunk. */
export function createTraceRelay({ state, request }: TraceRelayParts) {
  return async function relay({ taskId, ownerUid, body, finish }: TraceChunk): Promise<unknown> {
    const task = state.tasks.get(taskId)
    const isOwn = ownsTask(state, task) && task.ownerUid === ownerUid
    const fits = Buffer.byteLength(JSON.stringify(body)) <= BODY_BYTES
    if (!isOwn || task.kind !== 'application' || !fits) throw new Error('trace upload pending')
    const kind = finish ? 'finish' : 'chunk'
    return request(`/desktop-agent/applications/${taskId}/trace/${kind}`, { body }).catch(() => {
      throw new Error('trace upload pending')
    })
  }
}
