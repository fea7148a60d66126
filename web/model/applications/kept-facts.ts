import { z } from 'zod'
import {
  type AskUserQuestion,
  type QuestionAnswer,
  questionSubject,
} from '@/web/model/agents/question'
import { answerAbove, answerIn, meantBy } from './answers-beside'
import { choiceFor } from './spoken-choice'

/** What a user has answered to one form, for their profile to hold. */
export const KeptFact = z.object({
  /** `basic_info.email` */
  place: z.string(),
  /** As the question calls it. */
  name: z.string(),
  value: z.string(),
  /** It was no answer after all, and leaves the profile. */
  isTakenBack: z.boolean().optional(),
})
export type KeptFact = z.infer<typeof KeptFact>

const DENIES = /[不没无非除]/

/** An answer in the words of the list that it was given to: "杭州，上海也行" names two of its towns. */
function asOffered(said: string, question: AskUserQuestion): string {
  const { options = [] } = question
  const labels = options.map(({ label }) => label)
  const isPlain = DENIES.test(said) || labels.includes(said)
  const named = labels.filter((label) => !isPlain && label.length > 1 && said.includes(label))
  const whole = named.filter((label) => !named.some((one) => one !== label && one.includes(label)))
  return whole.length > 1
    ? whole.toSorted((a, b) => said.indexOf(a) - said.indexOf(b)).join('、')
    : (choiceFor(labels, said, questionSubject(question)) ?? whole[0] ?? said)
}

/** Those of the answers that the user wants kept. */
export const keptFactsIn = (
  questions: readonly AskUserQuestion[],
  answers: readonly QuestionAnswer[],
): KeptFact[] => {
  const said = new Map<string, string>()
  return answers.flatMap(({ id, selected, custom, keep }) => {
    const question = questions.find((one) => one.id === id)
    if (!question) return []
    const name = questionSubject(question)
    const told = answerIn(custom ?? '', Boolean(question.options?.length))
    const own = told && meantBy(told, answerAbove(name, [...said]), (one) => said.get(one))
    const value = [...selected, own && asOffered(own, question)].filter(Boolean).join('、')
    said.set(name, value)
    return keep && question.keepAs && value ? [{ place: question.keepAs, name, value }] : []
  })
}

/** Answers that were read out of words beside a card, and mean something else. */
export const takenBackIn = (
  questions: readonly AskUserQuestion[],
  answers: readonly QuestionAnswer[],
): KeptFact[] =>
  keptFactsIn(
    questions,
    answers.map((answer) => ({ ...answer, keep: true })),
  ).map((fact) => ({ ...fact, isTakenBack: true }))

export function answerWith({ id, options = [] }: AskUserQuestion, known: string): QuestionAnswer {
  const isOffered = options.some(({ label }) => label === known)
  return isOffered ? { id, selected: [known] } : { id, selected: [], custom: known }
}
