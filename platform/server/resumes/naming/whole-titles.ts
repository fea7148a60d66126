import { findDate, findPeriod } from '@/platform/server/resumes/period'
import type { TextLine } from '@/platform/server/resumes/text-line'
import type { Role } from './name-lines'

/** Words of an alphabet are parted by a blank, Chinese ones by nothing. */
const joint = (before: string, after: string) =>
  /[\w,.)&]$/.test(before) && /^[\w(&]/.test(after) ? ' ' : ''

/** The end of a title belongs before the date that stands at the line's own end. */
function withRest(line: TextLine, rest: TextLine): TextLine {
  const cells = line.text.split('\t')
  const dates = cells.toReversed().findIndex((cell) => findDate(cell)?.rest !== '')
  const at = cells.length - 1 - Math.max(0, dates)
  cells[at] += joint(cells[at]!, rest.text) + rest.text
  return { ...line, text: cells.join('\t'), ...(rest.room !== undefined && { room: rest.room }) }
}

/** Titles that were broken at the edge of a column are one again. */
export function joinTitles<T extends { line: TextLine; role: Role }>(named: T[]): T[] {
  const joined: T[] = []
  for (const one of named) {
    const last = joined.at(-1)
    // Nothing happens at two times.
    const isOwn = findPeriod(one.line.text) !== null
    if (isOwn && one.role === 'c') joined.push({ ...one, role: 'h' })
    else if (last && one.role === 'c') {
      joined[joined.length - 1] = { ...last, line: withRest(last.line, one.line) }
    } else joined.push(one)
  }
  return joined
}
