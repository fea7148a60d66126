import type { z } from 'zod'
import { startDays } from '@/platform/server/tasks/start-day'
import type { FormField } from '@/web/model/cloud-commands'
import type { ReviewRound } from '@/web/model/review'
import { ReviewFileAnswer, ReviewRoundField } from '@/web/model/review-field'

type Kind = z.input<typeof ReviewRoundField>['kind']

/** Where a task tells its story only, this is what its form lacks. */
export const START_DAY = 'startDay'
const startDay: ReviewRoundField = ReviewRoundField.parse({
  id: START_DAY,
  label: '最早到岗时间',
  kind: 'single',
  required: true,
  options: startDays.map(({ label }) => ({ value: label, label })),
  section: '求职意向',
})
export const storyQuestions: ReviewRoundField[] = [startDay]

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

/** What is still empty in a form. Whoever has left a question open once is not asked again. */
export function questionsFor(form: readonly PlacedField[], rounds: readonly Asked[]) {
  const asked = new Set(rounds.flatMap(({ fields }) => fields.map(({ label }) => label)))
  const open = form.filter(
    ({ field: { name, value, kind } }) =>
      value === '' && name !== '' && kind !== 'agreement' && !asked.has(name),
  )
  return open.map(({ page, section, field }, place) =>
    ReviewRoundField.parse({
      id: `field-${place + 1}`,
      label: field.name.slice(0, 300),
      kind: kindOf(field),
      required: field.isRequired,
      options: field.options.map((label) => ({ value: label, label })),
      page: page.slice(0, 300),
      section: section.slice(0, 300),
    }),
  )
}

/** Others may have sent a file of the same name, so it is known by its number. */
function wordsOf(answer: unknown): string {
  const file = ReviewFileAnswer.safeParse(answer).data
  if (file) return `${file.name}（附件编号 ${file.assetId}）`
  return typeof answer === 'string' ? answer : ''
}

/** What helpers have submitted in a round, in words for the agent. */
export const answersIn = ({ fields, answers }: Pick<ReviewRound, 'fields' | 'answers'>): string =>
  fields
    .flatMap(({ id, label }) => {
      const words = wordsOf(answers[id])
      return words ? `${label}：${words}` : []
    })
    .join('\n')

/** The files among what was submitted; drafts are nobody's answer. */
export const filesIn = (rounds: readonly Asked[]): string[] =>
  rounds.flatMap(({ submittedAt, answers }) =>
    submittedAt
      ? Object.values(answers).flatMap((one) => ReviewFileAnswer.safeParse(one).data?.assetId ?? [])
      : [],
  )
