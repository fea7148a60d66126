import { randomUUID } from 'node:crypto'
import type { MessageToWorker } from '@/web/model/agent-messages'

const ANSWER_MS = 30_000

type Named = Extract<MessageToWorker, { type: 'splice' | 'question-answer' }>
type WithoutId<Message> = Message extends unknown ? Omit<Message, 'id'> : never
/** What the main process asks the worker and waits for. */
export type WorkerCall = WithoutId<Named>

interface Waiting {
  resolve: (result: unknown) => void
  reject: (error: Error) => void
  timer: NodeJS.Timeout
}

/** `post` answers false without a worker. */
export function createWorkerCalls(post: (message: MessageToWorker) => boolean) {
  const waiting = new Map<string, Waiting>()

  function take(id: string): Waiting | undefined {
    const call = waiting.get(id)
    clearTimeout(call?.timer)
    waiting.delete(id)
    return call
  }

  return {
    call: (message: WorkerCall) =>
      new Promise<unknown>((resolve, reject) => {
        const id = randomUUID()
        const timer = setTimeout(() => {
          take(id)?.reject(new Error('本地 Agent 没有响应'))
        }, ANSWER_MS)
        waiting.set(id, { resolve, reject, timer })
        if (!post({ ...message, id })) take(id)?.reject(new Error('本地 Agent 未运行'))
      }),
    settle({ id, result, error }: { id: string; result?: unknown; error?: string | undefined }) {
      const call = take(id)
      if (error === undefined) call?.resolve(result)
      else call?.reject(new Error(error))
    },
    failAll(reason: string) {
      for (const id of waiting.keys()) take(id)?.reject(new Error(reason))
    },
  }
}
