import type { z } from 'zod'
import { captionOf } from '@/platform/server/profiles/form-captions'
import type { FormField } from '@/web/model/agents/cloud-commands'
import { type AskUserQuestion, isConsent } from '@/web/model/agents/question'
import { isPromise } from '@/web/model/applications/form-words'
import type { ReviewRound } from '@/web/model/reviews/review'
import { ReviewFileAnswer, ReviewRoundField } from '@/web/model/reviews/review-field'

type Kind = z.input<typeof ReviewRoundField>['kind']

const LONG_TEXT = /介绍|描述|评价|说明|理由|优势|内容/
const PHOTO = /照片|证件照|寸照/

function kindOf({ kind, name, options }: FormField): Kind {
  if (kind === 'file') return PHOTO.test(name) ? 'photo' : 'file'
  if (kind === 'date') return 'date'
  if (options.length > 0) return 'single'
  return LONG_TEXT.test(name) ? 'textarea' : 'text'
}

/** A field of the site's form, and where it stands there. */
export interface PlacedField {
  page: string
  section: string
  field: FormField
}

type Asked = Pick<ReviewRound, 'fields' | 'answers' | 'submittedAt'>

/** What the agent asks its user: the form's own name for it, or the whole question. */
const subjectOf = ({ question }: AskUserQuestion) => /「(.+?)」/.exec(question)?.[1] ?? question
const isAbout = (label: string) => (question: AskUserQuestion) =>
  captionOf(subjectOf(question)) === captionOf(label)

/** What is done or promised in the user's name is theirs alone to decide. */
const isUsers = (question: AskUserQuestion) =>
  isConsent(question) ||
  isPromise(subjectOf(question), Boolean(question.options?.some(({ label }) => label === '同意')))

const inQuestion = (question: AskUserQuestion): PlacedField => ({
  page: '',
  section: '助手的问题',
  field: { name: subjectOf(question), value: '', kind: 'text', isRequired: true, options: [] },
})

/** Province, city and district are told in one answer. */
const joinLevels = (form: readonly PlacedField[]): PlacedField[] =>
  form.flatMap((one, place) => {
    const isSame = (other: PlacedField | undefined) => other?.field.name === one.field.name
    if (isSame(form[place - 1])) return []
    const field = { ...one.field, kind: 'text' as const, options: [] }
    return isSame(form[place + 1]) ? { ...one, field } : one
  })

const OPTIONAL = '不清楚可以留空。'

function asReviewField(
  { page, section, field }: PlacedField,
  question: AskUserQuestion | undefined,
): Omit<z.input<typeof ReviewRoundField>, 'id'> {
  const offered = question?.options?.map(({ label, description }) => {
    return { value: label, label: description ? `${label}（${description}）` : label }
  })
  // Of days the agent offers the likely ones only.
  const isDay = field.kind === 'date'
  const options = isDay ? [] : (offered ?? field.options.map((label) => ({ value: label, label })))
  return {
    label: field.name.slice(0, 300),
    kind: options.length > 0 ? 'single' : kindOf(field),
    // A helper may know only one of them.
    required: false,
    options,
    ...(field.isRequired && { help: `官网必填，${OPTIONAL}` }),
    ...(question && { help: `助手在等这一项，${OPTIONAL}` }),
    page: page.slice(0, 300),
    section: section.slice(0, 300),
  }
}

/**
 * What is still empty in a form, and what its agent waits to hear. Whoever has submitted a round has left open what
 * they don't know, and is asked for it again only with the user.
 */
export function questionsFor(
  form: readonly PlacedField[],
  rounds: readonly Asked[],
  asked: readonly AskUserQuestion[],
) {
  const questions = asked.filter((question) => !isUsers(question))
  const answered = rounds.filter(({ submittedAt }) => submittedAt)
  const left = new Set(answered.flatMap(({ fields }) => fields.map(({ label }) => label)))
  const isAsked = (name: string) => questions.some(isAbout(name))
  const open = form.filter(
    ({ field: { name, value, kind } }) =>
      value === '' && name !== '' && kind !== 'agreement' && (!left.has(name) || isAsked(name)),
  )
  const others = questions.filter(
    (question) => !open.some(({ field }) => isAbout(field.name)(question)),
  )
  // A relative's 政治面貌 is asked for by a question of its own.
  const once = joinLevels(open).filter(
    ({ field: { name } }, place, all) =>
      !isAsked(name) || all.findIndex(({ field }) => field.name === name) === place,
  )
  return [...others.map(inQuestion), ...once].map((placed, place) =>
    ReviewRoundField.parse({
      id: `field-${place + 1}`,
      ...asReviewField(placed, questions.find(isAbout(placed.field.name))),
    }),
  )
}

/** What a round answers of what the agent waits to hear, by the question's id. */
export function answersTo(
  questions: readonly AskUserQuestion[],
  { fields, answers }: Pick<ReviewRound, 'fields' | 'answers'>,
): Map<string, string> {
  const known = questions.flatMap((question) => {
    const field = fields.find(({ label }) => isAbout(label)(question))
    const words = field ? wordsOf(answers[field.id]) : ''
    return words ? [[question.id, words] as const] : []
  })
  return new Map(known)
}

/** Others may have sent a file of the same name, so it is known by its number. */
function wordsOf(answer: unknown): string {
  const file = ReviewFileAnswer.safeParse(answer).data
  if (file) return `${file.name}（附件编号 ${file.assetId}）`
  return typeof answer === 'string' ? answer : ''
}

/** Before what helpers have submitted, wherever an agent reads it. */
export const HELPED = '其他人在分享页补充了这些资料：'

/** What helpers have submitted in a round, in words for the agent; a text's further lines stand further in. */
export const answersIn = ({ fields, answers }: Pick<ReviewRound, 'fields' | 'answers'>): string =>
  fields
    .flatMap(({ id, label }) => {
      const words = wordsOf(answers[id])
      return words ? `${label}：${words.replaceAll('\n', '\n  ')}` : []
    })
    .join('\n')

/** The files among what was submitted; drafts are nobody's answer. */
export const filesIn = (rounds: readonly Asked[]): string[] =>
  rounds.flatMap(({ submittedAt, answers }) =>
    submittedAt
      ? Object.values(answers).flatMap((one) => ReviewFileAnswer.safeParse(one).data?.assetId ?? [])
      : [],
  )
