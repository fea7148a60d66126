import type { TaskMessage } from '@/web/model/applications/task-message'
import { askUserQuestionTool, formatQuestionAnswers, type QuestionReply } from './question'
import { collectQuestionCards } from './question-cards'
import { spokenAnswers } from './spoken-answers'

type Said = Pick<TaskMessage, 'role' | 'content'>

/** Nothing else has been spoken of since. */
const isLastAsked = (messages: readonly Said[]) => {
  const isAsked = ({ content }: Said) =>
    content.type === 'tool_call' && content.name === askUserQuestionTool
  const isUsers = ({ role, content }: Said) => role === 'user' && content.type === 'text'
  return messages.findLastIndex(isAsked) > messages.findLastIndex(isUsers)
}

/** What somebody has answered in words of their own; the others of its card are asked again. */
export interface SpokenReply extends QuestionReply {
  isSpoken: true
  /** What of it is said of something else. */
  rest: string
  /** For the agent, with all else that they have said. */
  text: string
}

/** What is written beside a card, as far as that answers it. */
export function spokenReply(messages: readonly Said[], said: string): SpokenReply | undefined {
  if (!isLastAsked(messages)) return undefined
  const card = collectQuestionCards(messages).findLast(({ state }) => state === 'open')
  const spoken = card && spokenAnswers(card.questions, said)
  if (!spoken) return undefined
  const answers = spoken.answers.map((answer) => {
    const { keepAs, options = [] } = card.questions.find(({ id }) => id === answer.id)!
    // What a list may not take is no fact yet.
    const isFit = answer.selected.length > 0 || options.length === 0
    const isNamed = options.some(({ label }) => answer.custom?.includes(label))
    return { ...answer, ...(keepAs !== undefined && (isFit || isNamed) && { keep: true }) }
  })
  const told = formatQuestionAnswers(card.questions, answers)
  const text = [spoken.rest, told].filter(Boolean).join('\n\n')
  return { callId: card.callId, answers, rest: spoken.rest, text, isSpoken: true }
}
