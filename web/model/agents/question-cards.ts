import { z } from 'zod'
import type { TaskMessage, TaskMessageContent } from '@/web/model/applications/task-message'
import {
  AskUserQuestion,
  askUserQuestionTool,
  normalizeAskUserQuestions,
  QuestionAnswers,
} from './question'

/** The card of one `ask_user_question` call. A `continued` one can still be answered. */
export const QuestionBatch = z.object({
  callId: z.string(),
  questions: z.array(AskUserQuestion),
  state: z.enum(['open', 'continued', 'answered', 'closed']),
  answers: QuestionAnswers.optional(),
  /** They were read out of words written beside it, and can be put right there. */
  isSpoken: z.boolean().optional(),
})
export type QuestionBatch = z.infer<typeof QuestionBatch>

type Outcome = Pick<QuestionBatch, 'state' | 'answers' | 'isSpoken'>
type ToolResult = Extract<TaskMessageContent, { type: 'tool_result' }>

function readResultText(text: string): Outcome {
  let value: unknown
  try {
    value = JSON.parse(text)
  } catch {
    return { state: 'closed' }
  }
  const result = z.looseObject({}).safeParse(value)
  if (result.data?.pending === true) return { state: result.data.stops ? 'open' : 'continued' }
  const answers = QuestionAnswers.safeParse(result.data?.answers)
  return answers.success ? { state: 'answered', answers: answers.data } : { state: 'closed' }
}

/** How a question ended, as far as the result of its call tells. */
export function questionOutcome(result: ToolResult): Outcome {
  if (result.isError) return { state: 'closed' }
  if (result.questionAnswers) return { state: 'answered', answers: result.questionAnswers }
  return readResultText(result.text ?? '{}')
}

const isUnanswered = ({ state }: QuestionBatch) => state === 'open' || state === 'continued'
const holds = (some: AskUserQuestion[], others: AskUserQuestion[]) =>
  others.every(({ question }) => some.some((one) => one.question === question))

/** What has been proposed for it since. */
const withDraft = (asked: AskUserQuestion[]) => (one: AskUserQuestion) => {
  const again = asked.find(({ question, draft }) => question === one.question && draft)
  return again ? { ...again, id: one.id } : one
}

/** The question cards of a conversation, each in the state its latest message left it in. */
export function collectQuestionCards(
  messages: readonly Pick<TaskMessage, 'role' | 'content'>[],
): QuestionBatch[] {
  const cards = new Map<string, QuestionBatch>()
  const settle = (callId: string, outcome: () => Outcome) => {
    const card = cards.get(callId)
    if (card) cards.set(callId, { ...card, ...outcome() })
  }
  /** What is asked again stands where it was asked first: its user may be writing there. */
  function open(callId: string, questions: AskUserQuestion[]) {
    const others = [...cards.values()].filter((one) => one.callId !== callId && isUnanswered(one))
    const same = others.find((one) => holds(one.questions, questions))
    if (same) {
      cards.set(same.callId, { ...same, questions: same.questions.map(withDraft(questions)) })
      return
    }
    for (const one of others) {
      if (holds(questions, one.questions)) cards.set(one.callId, { ...one, state: 'closed' })
    }
    cards.set(callId, { callId, questions, state: 'open' })
  }
  for (const { role, content } of messages) {
    if (content.type === 'tool_call' && content.name === askUserQuestionTool) {
      const questions = normalizeAskUserQuestions(content.arguments)
      if (questions) open(content.callId, questions)
    } else if (content.type === 'tool_result') {
      settle(content.callId, () => questionOutcome(content))
    } else if (content.type === 'text' && role === 'user' && content.delivery !== 'failed') {
      const reply = content.questionReply
      const { isSpoken } = content
      const answered = { state: 'answered', isSpoken } as const
      if (reply) settle(reply.callId, () => ({ ...answered, answers: reply.answers }))
    }
  }
  return [...cards.values()]
}
