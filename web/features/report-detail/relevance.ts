import type { InterviewQuestion, ReportArticle } from '@/web/model/interview-question'
import type { InterviewReportDetail } from '@/web/model/report-requests'

type Targets = Pick<
  InterviewReportDetail,
  'companies' | 'expandedCompanies' | 'positions' | 'expandedPositions'
>

const separators = /[/,，、\s·|]+/
const words = /[A-Za-z0-9+#.-]{2,}|[\u4E00-\u9FA5]{2,}/g

/** What a report is about, in lower case: its names, whole and in pieces. */
export function targetTerms(report: Targets): string[] {
  const { companies, expandedCompanies, positions, expandedPositions } = report
  const names = [...companies, ...expandedCompanies, ...positions, ...expandedPositions]
    .map((name) => name.trim().toLowerCase())
    .filter(Boolean)
  const pieces = names.flatMap((name) => [
    name,
    ...name.split(separators).filter((piece) => piece.length >= 2),
    ...(name.match(words) ?? []),
  ])
  return [...new Set(pieces)]
}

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

// Other trades than the one aimed at, unless the report names them itself.
const otherTrades =
  '销售,ios,android,客户端,嵌入式,测试开发,测开,运维,devops,java,安全,sre,phd,ph.d,博士,c++,cpp'.split(
    ',',
  )

export function isOffTarget(
  { position, title, tags }: ReportArticle,
  terms: readonly string[],
): boolean {
  const text = [position, title, ...tags].join(' ').toLowerCase()
  return otherTrades.some(
    (trade) =>
      text.includes(trade) && !terms.some((term) => term.includes(trade) || trade.includes(term)),
  )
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
