import { z } from 'zod'
import {
  type AskUserQuestion,
  type QuestionAnswer,
  questionSubject,
} from '@/web/model/agents/question'

/** What a user has answered to one form, for their profile to hold. */
export const KeptFact = z.object({
  /** `basic_info.email` */
  place: z.string(),
  /** As the question calls it. */
  name: z.string(),
  value: z.string(),
})
export type KeptFact = z.infer<typeof KeptFact>

/** Those of the answers that the user wants kept. */
export const keptFactsIn = (
  questions: readonly AskUserQuestion[],
  answers: readonly QuestionAnswer[],
): KeptFact[] =>
  answers.flatMap(({ id, selected, custom, keep }) => {
    const question = questions.find((one) => one.id === id)
    const value = [...selected, custom].filter(Boolean).join('、')
    if (!keep || !question?.keepAs || !value) return []
    return [{ place: question.keepAs, name: questionSubject(question), value }]
  })

export function answerWith({ id, options = [] }: AskUserQuestion, known: string): QuestionAnswer {
  const isOffered = options.some(({ label }) => label === known)
  return isOffered ? { id, selected: [known] } : { id, selected: [], custom: known }
}
