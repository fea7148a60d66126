import { randomUUID } from 'node:crypto'
import type { AgentAsk } from '@/web/model/agent-commands'
import type { MessageFromWorker } from '@/web/model/agent-messages'
import type { JsonObject } from '@/web/model/field-types'

/** Longer than anything the main process waits for itself, so that no turn hangs for ever. */
const ANSWER_WITHIN = 5 * 60_000

export interface RunName {
  taskId: string
  epoch: string
}

export interface TraceOwner {
  taskId: string
  ownerUid: number | null
}

interface Waiting {
  resolve: (result: unknown) => void
  reject: (reason: unknown) => void
}

/** The only way out of this process, apart from the model. */
export function createMainLine(post: (message: MessageFromWorker) => void) {
  const waiting = new Map<string, Waiting>()

  function request(message: (id: string) => MessageFromWorker, signal?: AbortSignal) {
    return new Promise<unknown>((resolve, reject) => {
      signal?.throwIfAborted()
      const id = randomUUID()
      const abandon = () => finish(() => reject(signal?.reason))
      const timer = setTimeout(() => {
        finish(() => reject(new Error('客户端没有回应这次操作')))
      }, ANSWER_WITHIN)
      const finish = (settle: () => void) => {
        clearTimeout(timer)
        signal?.removeEventListener('abort', abandon)
        waiting.delete(id)
        settle()
      }
      signal?.addEventListener('abort', abandon)
      waiting.set(id, {
        resolve: (result) => finish(() => resolve(result)),
        reject: (reason) => finish(() => reject(reason)),
      })
      post(message(id))
    })
  }

  return {
    send: post,
    /** Carries out a command of the agent; after a stop its answer is dropped. */
    ask: ({ taskId, epoch }: RunName, command: AgentAsk, signal?: AbortSignal) =>
      request((id) => ({ type: 'browser-request', id, taskId, epoch, command }), signal),
    uploadTrace: ({ taskId, ownerUid }: TraceOwner, body: JsonObject, finish: boolean) =>
      request((id) => ({ type: 'agent-telemetry', id, taskId, ownerUid, body, finish })),
    settle({ id, result, error }: { id: string; result?: unknown; error?: string | undefined }) {
      if (error === undefined) waiting.get(id)?.resolve(result)
      else waiting.get(id)?.reject(new Error(error))
    },
  }
}

export type MainLine = ReturnType<typeof createMainLine>
