import type { TaskMessage } from '@/web/model/applications/task-message'
import { fnv1a } from '@/web/model/hash'
import type { AskFirst } from './agent-commands'
import { type AskUserQuestion, CONSENT, isConsent, type QuestionAnswer } from './question'
import { collectQuestionCards } from './question-cards'

type Said = Pick<TaskMessage, 'role' | 'content'>

const ADDRESS = /https?:\/\/[^\s，。；、）」]+/gi
/** Of what people write themselves, besides the addresses that they name. */
const WRITTEN_LENGTH = 120
const LENGTH_PER_ADDRESS = 30

/** An e-mail or an announcement that somebody brings along: others wrote it. */
function isBrought(text: string): boolean {
  const addresses = text.match(ADDRESS) ?? []
  const written = text.replaceAll(ADDRESS, '').length
  return written > WRITTEN_LENGTH + LENGTH_PER_ADDRESS * addresses.length
}

/** Names a question of the system's own without a word of what it is about. */
export const questionId = (about: string) => `${CONSENT}${fnv1a(about).toString(36)}`

const isDeclined = (question: AskUserQuestion, { selected, custom }: QuestionAnswer) =>
  isConsent(question) && !custom && !selected.includes(question.options?.[0]?.label ?? '')

/** Asks, but nothing that the user has declined: that stands among their words by its id. */
export function askFirst(
  questions: readonly AskUserQuestion[],
  words: readonly string[],
): AskFirst {
  const isKnown = ({ id }: AskUserQuestion) => words.includes(id)
  return {
    askFirst: questions.filter((question) => !isKnown(question)),
    declined: questions.filter(isKnown).map(({ question }) => question),
  }
}

const isByOthers = ({ content }: Said) =>
  content.type === 'tool_result' && content.isByOthers === true

/** What was chosen on a card and what was typed there; never the question, which is an agent's. */
const answersIn = (messages: readonly Said[]): string[] =>
  collectQuestionCards(messages.filter((one) => !isByOthers(one))).flatMap(
    ({ questions, answers = [] }) =>
      answers.flatMap((answer) => {
        const { id, selected, custom } = answer
        const question = questions.find((one) => one.id === id)
        if (question && isDeclined(question, answer)) return id
        const { options = [] } = question ?? {}
        const chosen = options.filter(({ label }) => selected.includes(label))
        const texts = chosen.map(({ label, description }) => `${label}（${description ?? ''}）`)
        return custom ? [...texts, custom] : texts
      }),
  )

/** The user's own words and answers: what an agent does in their name stands in them. */
export function ownWordsIn(messages: readonly Said[]): string[] {
  const written = messages.flatMap(({ role, content }) =>
    role === 'user' && content.type === 'text' && !content.questionReply ? content.text : [],
  )
  return [...written.filter((text) => !isBrought(text)), ...answersIn(messages)]
}
