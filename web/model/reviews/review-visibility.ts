import type { JsonValue } from '@/web/model/field-types'
import type { ReviewAnswers, ReviewField } from './review-field'

/** An id such as `toString` must not find what every object inherits. */
export function answerTo(id: string, answers: ReviewAnswers): JsonValue | undefined {
  return Object.hasOwn(answers, id) ? answers[id] : undefined
}

function asText(answer: JsonValue): string {
  if (Array.isArray(answer)) return answer.map(asText).join(',')
  if (answer === null) return ''
  return typeof answer === 'object' ? JSON.stringify(answer) : String(answer)
}

export function isReviewFieldVisible(
  { visibleWhen }: Pick<ReviewField, 'visibleWhen'>,
  answers: ReviewAnswers,
): boolean {
  if (!visibleWhen) return true
  return visibleWhen.values.includes(asText(answerTo(visibleWhen.field, answers) ?? ''))
}
