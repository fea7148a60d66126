import type { TextLine } from '@/platform/server/resumes/text-line'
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

/**
 * What a line does there: `H` heads a section, `x` begins with its heading, `b` begins an entry, `h` is
 * more of its head, `t` is text, `n` says nothing, such as the names of a table's columns.
 */
export type Role = 'H' | 'x' | 'b' | 'h' | 't' | 'n'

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

function statesOf(lines: TextLine[], roles?: string[]): string[] {
  const items = model().code(signsOfLines(lines, roles))
  return model()
    .decode(items, kindOfPage(roles))
    .path.map((state) => model().states[state]!)
}

/** The second look knows what headings and titles look like on this page. */
export function nameLines(lines: TextLine[]): NamedLine[] {
  const roles = statesOf(lines).map((state) => state.split('.')[1]!)
  return statesOf(lines, roles).map((state, at) => {
    const [section, role] = state.split('.') as [Topic, Role]
    return { line: lines[at]!, section, role }
  })
}

/** Long texts would seem certain of everything. */
const HEAT = 0.3

/** How well lines hang together in their order: 0 is certain. */
export const surenessOf = (lines: TextLine[]): number =>
  model().sureness(model().code(signsOfLines(lines)), kindOfPage(), HEAT)
