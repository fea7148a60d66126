import type { ReportArticle } from './interview-question'
import type { InterviewReport } from './interview-report'

type Targets = Pick<
  InterviewReport,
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

const withoutCase = (name: string) => name.trim().toLowerCase()

/** Whether a write-up is about one of these companies, whose names people shorten and lengthen. */
export function isFromTarget(
  companies: readonly string[],
  { company }: { company?: string | null | undefined },
): boolean {
  const name = withoutCase(company ?? '')
  if (name.length < 2) return false
  return companies.map(withoutCase).some((target) => {
    const [short, long] = target.length < name.length ? [target, name] : [name, target]
    return short.length >= 2 && long.includes(short)
  })
}

// Other trades than the one aimed at, unless the report names them itself.
const otherTrades =
  '销售,ios,android,客户端,嵌入式,测试开发,测开,运维,devops,java,安全,sre,phd,ph.d,博士,c++,cpp'.split(
    ',',
  )

/** Whether a write-up is about another trade. What the company itself asks always counts. */
export function isOffTarget(
  { company, position, title, tags }: ReportArticle,
  terms: readonly string[],
): boolean {
  if (company && terms.includes(withoutCase(company))) return false
  const text = [position, title, ...tags].join(' ').toLowerCase()
  return otherTrades.some(
    (trade) =>
      text.includes(trade) && !terms.some((term) => term.includes(trade) || trade.includes(term)),
  )
}
