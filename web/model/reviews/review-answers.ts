import { DateText, JsonObject, type JsonValue } from '@/web/model/field-types'
import { matchesWhole } from '@/web/model/pattern-match'
import { isSafePattern } from '@/web/model/safe-pattern'
import {
  type ReviewAnswers,
  type ReviewField,
  ReviewFileAnswer,
  type ReviewRepeatField,
  type ReviewRoundField,
} from './review-field'
import { answerTo, isReviewFieldVisible } from './review-visibility'

/** YYYY-MM-DD, a day that exists. */
export function isIsoDateText(value: unknown): value is string {
  return DateText.safeParse(value).success
}

function isOffered(values: JsonValue[], { options }: ReviewField): boolean {
  const offered = new Set<JsonValue>(options.map((option) => option.value))
  return new Set(values).size === values.length && values.every((value) => offered.has(value))
}

function isDateRange(answer: JsonValue): boolean {
  if (!Array.isArray(answer) || answer.length !== 2) return false
  const [from, to] = answer
  return isIsoDateText(from) && isIsoDateText(to) && from <= to
}

function textFailures({ kind, maxLength, pattern }: ReviewField, answer: JsonValue): string[] {
  if (typeof answer !== 'string') return ['请填写文字']
  const failures: string[] = []
  if (kind === 'date' && !isIsoDateText(answer)) failures.push('日期不正确')
  if (maxLength !== undefined && answer.length > maxLength) failures.push(`最多 ${maxLength} 字`)
  // A rule that may run for ever is only kept to be read.
  if (pattern !== undefined && isSafePattern(pattern)) {
    const matches = matchesWhole(pattern, answer)
    if (matches === null) failures.push('原页面格式规则无法识别')
    if (matches === false) failures.push('格式不符合原页面要求')
  }
  return failures
}

function answerFailures(field: ReviewField, answer: JsonValue): string[] {
  const unless = (accepted: boolean, failure: string) => (accepted ? [] : [failure])
  switch (field.kind) {
    case 'file':
    case 'photo':
      return unless(ReviewFileAnswer.safeParse(answer).success, '请上传文件')
    case 'number': {
      const { min = -Infinity, max = Infinity } = field
      const inRange = Number.isFinite(answer) && Number(answer) >= min && Number(answer) <= max
      return unless(inRange, '数字超出允许范围')
    }
    case 'multi':
      return unless(Array.isArray(answer) && isOffered(answer, field), '请选择原页面提供的选项')
    case 'single':
    case 'search':
    case 'tree':
    case 'cascade':
      return unless(isOffered([answer], field), '请选择原页面提供的选项')
    case 'date-range':
      return unless(isDateRange(answer), '日期范围不正确')
    default:
      return textFailures(field, answer)
  }
}

function rowFailures(field: ReviewRepeatField, answer: JsonValue): string[] {
  const { label, children, minRows, maxRows } = field
  if (!Array.isArray(answer) || answer.length < minRows || answer.length > maxRows) {
    return [`${label}：记录条数不符合要求`]
  }
  return answer.flatMap((row) => {
    const checked = JsonObject.safeParse(row)
    return checked.success
      ? validateReviewAnswers(children, checked.data)
      : [`${label}：记录格式错误`]
  })
}

function fieldFailures(field: ReviewRoundField, answers: ReviewAnswers): string[] {
  if (!isReviewFieldVisible(field, answers)) return []
  const answer = answerTo(field.id, answers) ?? ''
  if (answer === '' || (Array.isArray(answer) && answer.length === 0)) {
    return field.required ? [`请填写${field.label}`] : []
  }
  if (field.kind === 'repeat') return rowFailures(field, answer)
  return answerFailures(field, answer).map((failure) => `${field.label}：${failure}`)
}

/** What is wrong with the answers of one level, as texts for the person who gave them. */
export function validateReviewAnswers(
  fields: readonly ReviewRoundField[],
  answers: ReviewAnswers,
): string[] {
  const ids = new Set(fields.map((field) => field.id))
  return [
    ...(ids.size < fields.length ? ['字段编号重复'] : []),
    ...Object.keys(answers)
      .filter((key) => !ids.has(key))
      .map((key) => `未知字段：${key}`),
    ...fields.flatMap((field) => fieldFailures(field, answers)),
  ]
}
