import type { ReviewAnswers } from '@/web/model/reviews/review-field'

export const copyAnswers = (answers: ReviewAnswers): ReviewAnswers =>
  JSON.parse(JSON.stringify(answers)) as ReviewAnswers

const isSame = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other)

/**
 * Takes in what the server holds, but for the fields that were changed here since. Answers whether
 * that was anything new.
 */
export function mergeAnswers(
  own: ReviewAnswers,
  stored: ReviewAnswers,
  changed: ReadonlySet<string>,
): boolean {
  let isNew = false
  const fresh = copyAnswers(stored)
  for (const id of new Set([...Object.keys(own), ...Object.keys(fresh)])) {
    if (changed.has(id) || isSame(own[id], fresh[id])) continue
    isNew = true
    if (Object.hasOwn(fresh, id)) own[id] = fresh[id]!
    else delete own[id]
  }
  return isNew
}
