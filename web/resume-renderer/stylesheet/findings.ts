import type { CssLocation } from 'css-tree'

export type SemanticCssDiagnosticCode =
  | 'RESOURCE_LIMIT'
  | 'UNSUPPORTED_VERSION'
  | 'CSS_PARSE_ERROR'
  | 'CSS_RAW_SYNTAX'
  | 'INVALID_SELECTOR'
  | 'SYSTEM_VARIABLE_READONLY'
  | 'FORBIDDEN_CSS_VALUE'
  | 'UNSUPPORTED_PROPERTY'
  | 'MEDIA_PAGE_SIZE'
  | 'INVALID_VALUE'
  | 'EXTREME_VALUE'
  | 'FORBIDDEN_AT_RULE'
  | 'UNSUPPORTED_AT_RULE'
  | 'INVALID_MEDIA_QUERY'
  | 'SELECTOR_NO_MATCH'
  | 'PROPERTY_NOT_APPLICABLE'
  | 'VARIABLE_CYCLE'
  | 'UNRESOLVED_VARIABLE'

interface Position {
  /** Counted from 1, as the column. */
  line: number
  column: number
  /** Counted from 0. */
  offset: number
}
export interface SourceRange {
  start: Position
  end: Position
}

export interface SemanticCssDiagnostic {
  code: SemanticCssDiagnosticCode
  severity: 'error' | 'warning'
  message: string
  range: SourceRange
}

/** What is said of a piece of text, before its place is known. */
export type Finding = readonly [code: SemanticCssDiagnosticCode, message: string]

const warnings: readonly SemanticCssDiagnosticCode[] = [
  'EXTREME_VALUE',
  'SELECTOR_NO_MATCH',
  'PROPERTY_NOT_APPLICABLE',
]
const fatal: readonly SemanticCssDiagnosticCode[] = ['RESOURCE_LIMIT', 'UNSUPPORTED_VERSION']

export const isWarning = ([code]: Finding): boolean => warnings.includes(code)

/** One such finding makes the whole stylesheet count for nothing. */
export const hasFatal = (diagnostics: readonly SemanticCssDiagnostic[]): boolean =>
  diagnostics.some(({ code }) => fatal.includes(code))

const first: Position = { line: 1, column: 1, offset: 0 }
const nowhere: SourceRange = { start: first, end: first }

export function diagnosticOf(
  finding: Finding,
  range: SourceRange = nowhere,
): SemanticCssDiagnostic {
  const [code, message] = finding
  return { code, message, range, severity: isWarning(finding) ? 'warning' : 'error' }
}

export function rangeOf(place: CssLocation | null | undefined): SourceRange {
  if (!place) return nowhere
  const { start, end } = place
  return {
    start: { line: start.line, column: start.column, offset: start.offset },
    end: { line: end.line, column: end.column, offset: end.offset },
  }
}
