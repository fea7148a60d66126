import type { InterviewQuestion, ReportArticle } from '@/web/model/interviews/interview-question'
import { isOffTarget } from '@/web/model/interviews/report-target'

/** Adds `whole` for each term that is the text, `part` for each that stands in it. */
function termScore(
  text: string | null | undefined,
  terms: readonly string[],
  [whole, part]: readonly [whole: number, part: number],
): number {
  const lower = (text ?? '').toLowerCase()
  return terms
    .filter((term) => term && lower.includes(term))
    .reduce((sum, term) => sum + (lower === term ? whole : part), 0)
}

export function articleRelevance(article: ReportArticle, terms: readonly string[]): number {
  if (terms.length === 0) return 0
  if (isOffTarget(article, terms)) return -100
  const { title, company, position, tags, content } = article
  return (
    termScore(title, terms, [10, 5]) +
    termScore(company, terms, [8, 4]) +
    termScore(position, terms, [10, 5]) +
    termScore(tags.join(' '), terms, [4, 2]) +
    termScore(content.slice(0, 400), terms, [3, 1])
  )
}

export const questionRelevance = (
  { question, keywords, sourceArticle }: InterviewQuestion,
  terms: readonly string[],
): number =>
  termScore(question, terms, [8, 4]) +
  termScore(keywords.join(' '), terms, [4, 2]) +
  (sourceArticle ? Math.min(12, articleRelevance(sourceArticle, terms)) : 0)
