import { randomUUID } from 'node:crypto'
import type { MessageToWorker } from '@/web/model/agents/agent-messages'
import { createAwaitedAnswers } from '@/web/model/agents/awaited-answers'

const patience = { within: 30_000, late: '本地 Agent 没有响应' }

type Named = Extract<MessageToWorker, { type: 'splice' | 'question-answer' }>
type WithoutId<Message> = Message extends unknown ? Omit<Message, 'id'> : never
/** What the main process asks the worker and waits for. */
export type WorkerCall = WithoutId<Named>

/** `post` answers false without a worker. */
export function createWorkerCalls(post: (message: MessageToWorker) => boolean) {
  const answers = createAwaitedAnswers()

  return {
    call: (message: WorkerCall): Promise<unknown> => {
      const id = randomUUID()
      const answer = answers.wait(id, patience)
      if (!post({ ...message, id })) answers.fail(id, '本地 Agent 未运行')
      return answer
    },
    settle({ id, result, error }: { id: string; result?: unknown; error?: string | undefined }) {
      if (error === undefined) answers.answer(id, result)
      else answers.fail(id, error)
    },
    failAll: answers.failAll,
  }
}
