import { readRecord, type Step } from '@/platform/server/model/chat-request'
import { captionOf } from '@/platform/server/profiles/form-captions'
import { QuestionAnswers } from '@/web/model/agents/question'
import { asMeant, type Wish } from './wishes'

/** What the user chose or wrote on the question card; null while nothing has come. */
export function answerTo(result: string): string | null {
  const answers = QuestionAnswers.safeParse(readRecord(result).answers).data
  const [first] = answers ?? []
  return first ? [...first.selected, first.custom].filter(Boolean).join(' ') : null
}

/** What was answered on cards in this very turn. */
export const answersIn = (steps: Step[]): Wish[] =>
  steps
    .filter(({ name }) => name === 'ask_user_question')
    .flatMap(({ result }) => {
      const { answers } = readRecord(result)
      if (!Array.isArray(answers)) return []
      return asMeant(
        answers.map((one: { id: string }) => ({
          label: captionOf(one.id),
          value: answerTo(JSON.stringify({ answers: [one] })) ?? '',
        })),
      )
    })
