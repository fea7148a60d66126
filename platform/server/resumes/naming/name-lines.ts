import type { TextLine } from '@/platform/server/resumes/text-line'
import { oddHeadings } from './line-looks'
import { signsOfLines } from './line-signs'
import { SequenceModel, type SequenceWeights } from './sequence-model'
import written from './weights/lines.json?raw'

/** What a line is about. */
export type Topic =
  | 'person'
  | 'wish'
  | 'edu'
  | 'work'
  | 'project'
  | 'campus'
  | 'honor'
  | 'skill'
  | 'cert'
  | 'hobby'
  | 'paper'
  | 'eval'
  | 'family'
  | 'other'
  /** To the employer, kept in the same file; what each page repeats counts as little. */
  | 'letter'

/**
 * What a line does there: `H` heads a section, `x` begins with its heading, `b` begins an entry, `h` is
 * more of its head, `c` goes on with a title that was too long for its line, `t` is text, `n` says
 * nothing, such as the names of a table's columns.
 */
export type Role = 'H' | 'x' | 'b' | 'h' | 'c' | 't' | 'n'

export interface NamedLine {
  line: TextLine
  section: Topic
  role: Role
}

/**
 * Where a page has headings, what lines are about changes at those, and hardly elsewhere. A first look
 * doesn't know yet.
 */
export const kindOfPage = (roles?: string[]): number =>
  !roles ? 0 : roles.filter((role) => role === 'H').length > 2 ? 1 : 2

let known: SequenceModel | undefined
const model = () => (known ??= SequenceModel.of(JSON.parse(written) as SequenceWeights))

const IMPOSSIBLE = -1000
const isHeading = (state: string) => state.endsWith('.H')

/** `noHeadings` are the places of lines that head nothing. */
function statesOf(lines: TextLine[], roles?: string[], noHeadings?: Set<number>): string[] {
  const { states } = model()
  const items = model().code(signsOfLines(lines, roles))
  const isWrong = (item: number, state: number) =>
    noHeadings?.has(item) && isHeading(states[state]!) ? IMPOSSIBLE : 0
  const { path } = model().decode(items, kindOfPage(roles), noHeadings && isWrong)
  return path.map((state) => states[state]!)
}

/** The second look knows what headings and titles look like on this page. */
function lookTwice(lines: TextLine[], others: string): string[] {
  const roles = statesOf(lines).map((state) => state.split('.')[1]!)
  const states = statesOf(lines, roles)
  const odd = oddHeadings(
    lines,
    states.map((state) => state.split('.')[1]!),
    others,
  )
  return odd.size > 0 ? statesOf(lines, roles, odd) : states
}

/** No heading looks like a title or, seen closely (`bt`), like text. */
export function nameLines(lines: TextLine[], others = 'b'): NamedLine[] {
  return lookTwice(lines, others).map((state, at) => {
    const [section, role] = state.split('.') as [Topic, Role]
    return { line: lines[at]!, section, role }
  })
}

/** Long texts would seem certain of everything. */
const HEAT = 0.3

/** How well lines hang together in their order: 0 is certain. */
export const surenessOf = (lines: TextLine[]): number =>
  model().sureness(model().code(signsOfLines(lines)), kindOfPage(), HEAT)
