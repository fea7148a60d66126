import type { Agent } from '@/src/main/agent'
import {
  addMessage,
  changeMessages,
  type ClientState,
  continueTurn,
  type DesktopTask,
  finishedTask,
  ownsTask,
  type PendingInput,
} from '@/src/main/tasks'
import { SpliceResult } from '@/web/model/agents/agent-messages'
import {
  type QuestionAnswer,
  QuestionAnswers,
  QuestionReplyResult,
} from '@/web/model/agents/question'
import type { KeepAnswers } from './keep-answers'
import { queueMessage } from './queue-message'

const CALL_ID_LENGTH = 300
const TEXT_LENGTH = 20_000

export interface RunningTurnParts {
  state: ClientState
  agent: Pick<Agent, 'call'>
  keepAnswers: KeepAnswers
  drainQueue: () => void
  publish: () => void
}

export interface GivenAnswer {
  callId: string
  answers: QuestionAnswer[]
  /** The answers as the user reads them. */
  text: string
  /** Where they were written as a message. */
  clientMessageId?: string | undefined
  isSpoken?: true
}

/** What the user says while an agent works. */
export function createRunningTurn({
  state,
  agent,
  keepAnswers,
  drainQueue,
  publish,
}: RunningTurnParts) {
  const settle = () => {
    drainQueue()
    publish()
  }

  /** Offers a queued message to the turn; refused, it starts the next run. */
  async function splice(task: DesktopTask, input: PendingInput): Promise<void> {
    input.splicing = true
    const { id: taskId, epoch } = task
    const { text } = input
    const accepted = await agent.call({ type: 'splice', taskId, epoch: epoch ?? '', text }).then(
      (result) => SpliceResult.safeParse(result).data?.accepted ?? false,
      () => false,
    )
    input.splicing = false
    if (accepted && task.pending.includes(input)) {
      task.pending = task.pending.filter((waiting) => waiting !== input)
      changeMessages(task, ({ id }) => id === input.messageId, { delivery: 'consumed' })
      if (task.kind === 'application') continueTurn(task)
    }
    settle()
  }

  async function hand(task: DesktopTask, { callId, answers }: GivenAnswer) {
    if (task.epoch === null) return { accepted: false, continued: false }
    const call = { type: 'question-answer', taskId: task.id, callId, answers } as const
    return QuestionReplyResult.parse(await agent.call(call))
  }

  function findOpen(taskId: string): DesktopTask {
    const task = state.tasks.get(taskId)
    if (!ownsTask(state, task) || finishedTask(task)) throw new Error('这个任务已结束')
    return task
  }

  async function answerQuestion(taskId: string, given: GivenAnswer): Promise<void> {
    const task = findOpen(taskId)
    const { callId, text, clientMessageId, isSpoken } = given
    const words = text.trim()
    const isCard = callId !== '' && callId.length <= CALL_ID_LENGTH
    const isKnown = isCard && QuestionAnswers.safeParse(given.answers).success
    if (!isKnown || !words || text.length > TEXT_LENGTH) throw new Error('回答无效')
    if (task.stopping) throw new Error('上一轮正在停止，请稍候再继续')
    // Without the server the answer counts here all the same, and is kept later.
    void keepAnswers(task, given).then(settle, () => {})
    // What to keep is this client's to know.
    const answers = given.answers.map((answer) => ({ ...answer, keep: undefined }))
    const { accepted, continued } = await hand(task, { ...given, answers })
    // The question itself got its answer.
    if (accepted && !continued) return
    findOpen(taskId)
    const message = addMessage(task, 'user', words, {
      delivery: accepted ? 'consumed' : 'queued',
      content: {
        type: 'text',
        text: words,
        questionReply: { callId, answers },
        ...(isSpoken && { isSpoken }),
      },
      ...(clientMessageId !== undefined && { clientMessageId }),
    })
    if (!accepted) queueMessage(task, message)
    settle()
  }

  return { splice, answerQuestion }
}
export type RunningTurn = ReturnType<typeof createRunningTurn>
