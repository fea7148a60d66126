import { collectQuestionCards } from './question-cards'
import type { TaskMessage } from './task-message'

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

/** What was chosen on a card and what was typed there; never the question, which is an agent's. */
const answersIn = (messages: readonly Said[]): string[] =>
  collectQuestionCards(messages).flatMap(({ questions, answers = [] }) =>
    answers.flatMap(({ id, selected, custom }) => {
      const options = questions.find((question) => question.id === id)?.options ?? []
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
