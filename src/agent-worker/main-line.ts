import { randomUUID } from 'node:crypto'
import type { AgentAsk } from '@/web/model/agents/agent-commands'
import type { MessageFromWorker } from '@/web/model/agents/agent-messages'
import { createAwaitedAnswers } from '@/web/model/agents/awaited-answers'
import type { JsonObject } from '@/web/model/field-types'

/** Longer than anything the main process waits for itself, so that no turn hangs for ever. */
const patience = { within: 5 * 60_000, late: '客户端没有回应这次操作' }

export interface RunName {
  taskId: string
  epoch: string
}

export interface TraceOwner {
  taskId: string
  ownerUid: number | null
}

/** The only way out of this process, apart from the model. */
export function createMainLine(post: (message: MessageFromWorker) => void) {
  const answers = createAwaitedAnswers()

  function request(message: (id: string) => MessageFromWorker, signal?: AbortSignal) {
    const id = randomUUID()
    const answer = answers.wait(id, { ...patience, signal })
    if (!signal?.aborted) post(message(id))
    return answer
  }

  return {
    send: post,
    /** Carries out a command of the agent; after a stop its answer is dropped. */
    ask: ({ taskId, epoch }: RunName, command: AgentAsk, signal?: AbortSignal) =>
      request((id) => ({ type: 'browser-request', id, taskId, epoch, command }), signal),
    uploadTrace: ({ taskId, ownerUid }: TraceOwner, body: JsonObject, finish: boolean) =>
      request((id) => ({ type: 'agent-telemetry', id, taskId, ownerUid, body, finish })),
    settle({ id, result, error }: { id: string; result?: unknown; error?: string | undefined }) {
      if (error === undefined) answers.answer(id, result)
      else answers.fail(id, error)
    },
  }
}

export type MainLine = ReturnType<typeof createMainLine>
