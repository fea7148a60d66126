import type { Role, Topic } from '@/platform/server/resumes/naming/name-lines'
import { type TextLine, textLine } from '@/platform/server/resumes/text-line'
import type { Dice } from './dice'
import { setLines } from './line-breaks'
import type { Cell, Column, MadeLine } from './made-line'

export type Medium = 'pdf' | 'docx' | 'text'

/** How many letters fit on a line of each column; the left one takes none where there is but one. */
export interface Columns {
  left: number
  right: number
  /** What happened stands on a line of time. */
  isTimeline?: boolean
}

/** A look for each role, as a person or a template chooses it. */
function createLooks({ chance, pick }: Dice, medium: Medium) {
  const size = pick([9, 9.5, 10, 10.5, 11, 12])
  const headSize = chance(0.7) ? size * pick([1.1, 1.15, 1.2, 1.3, 1.5]) : size
  const heading = chance(0.85) ? pick(['Bold', 'Bold #1', 'Regular #1', 'Heavy']) : 'Regular'
  const title = pick(['Bold', 'Regular', 'Regular', 'Bold', 'Medium', 'Bold #3'])
  const more = pick(['Regular', 'Regular', 'Regular #2', 'Italic', 'Regular #777777'])
  // Names of schools and employers may be larger than the text, and what stands below them smaller.
  const titleSize = chance(0.65) ? size : Math.min(headSize, size * pick([1.08, 1.12, 1.2]))
  const moreSize = chance(0.8) ? size : size * pick([0.85, 0.9])
  const sizes: Partial<Record<Role, number>> = { H: headSize, b: titleSize, h: moreSize }
  const style = pick([
    'bold',
    'Heading1',
    '',
    'bold',
    'bold #1F4E79',
    'bold ruled',
    'ruled',
    'a5 bold',
    '#C00000',
    '1',
  ])
  const listed = pick(['', '', 'ListBullet', 'a3'])
  const hasSizes = chance(0.5)
  const inPdf = (role: Role): Partial<TextLine> => {
    const looks: Partial<Record<Role, string>> = { H: heading, b: title, h: more }
    return { size: sizes[role] ?? size, look: looks[role] ?? 'Regular' }
  }
  const inWord = (role: Role): Partial<TextLine> => ({
    size: hasSizes ? (sizes[role] ?? size) : 0,
    look:
      role === 'H' ? style : role === 'b' && title === 'Bold' ? 'bold' : role === 't' ? listed : '',
  })
  const ofName: Partial<TextLine> =
    medium === 'pdf'
      ? { size: size * pick([1.6, 2, 2.4, 3]), look: pick(['Bold', 'Regular']) }
      : { size: hasSizes ? size * 1.8 : 0, look: pick(['bold', 'Title', '']) }
  return {
    isLoud: headSize > size * 1.12,
    ofName: medium === 'text' ? {} : ofName,
    of: (role: Role) => (medium === 'text' ? {} : medium === 'pdf' ? inPdf(role) : inWord(role)),
  }
}

/** Takes down a résumé line by line, and what each line is. */
export function createSheet(dice: Dice, medium: Medium, columns?: Columns) {
  const { chance, int, pick, random } = dice
  const lines: MadeLine[] = []
  const looks = createLooks(dice, medium)
  const hasGaps = (medium === 'pdf' && chance(0.85)) || (medium === 'docx' && chance(0.6))
  const narrow: Column =
    columns && columns.left > 0 && columns.left < columns.right ? 'left' : 'right'
  const ink =
    columns && columns.left > 0 && chance(0.5) ? pick([' #ffffff', ' #eeeeee', ' #555']) : ''
  let entry = 0
  let column: Column = 'across'

  /** Cards stand well apart. */
  const white = pick([0, 0, 0, 0.4, 0.8, 1.2])
  const gapAbove = (role: Role) =>
    role === 'H'
      ? 1.3 + white * random() + random() * 1.5
      : role === 'b'
        ? 1 + white + random() * 0.5
        : 1

  function write(section: Topic, role: Role, text: string, cells: Cell[], own: Partial<TextLine>) {
    const line = textLine(text, {
      ...looks.of(role),
      ...(medium === 'pdf' && { room: chance(0.2) ? Infinity : int(2, 40) }),
      ...(hasGaps && { gap: gapAbove(role) }),
      ...own,
    })
    // A narrow column may have a ground of its own, and letters in another colour.
    if (ink && column === narrow) line.look = `${line.look?.replace(/ #.*/, '')}${ink}`
    const inner = cells.flatMap((cell) => cell.inner ?? [cell])
    if (line.text) lines.push({ line, section, role, cells: inner, entry, column })
  }

  const roomOfLines = ({ left, right }: Columns) =>
    column === 'across' ? left + right : columns![column]

  /** What is too long for its column goes on in the next line. */
  function put(
    section: Topic,
    role: Role,
    text: string,
    cells: Cell[] = [],
    own: Partial<TextLine> = {},
  ) {
    const size = (own.size ?? 0) / (looks.of('t').size ?? 1)
    // What stands in a list is set in.
    const indent = own.isItem || textLine(text).isItem ? 1.2 : 0
    const room = columns ? roomOfLines(columns) / Math.max(1, size) - indent : Infinity
    const all = setLines(text, room)
    const isTitle = /[bhx]/.test(role) && section !== 'eval'
    for (const [at, { text: part, goesOn }] of all.entries()) {
      const isFull = all[at + 1]?.goesOn ? { room: random() * 0.9 } : {}
      if (at === 0) write(section, role, part, cells, { ...own, ...isFull })
      else {
        const as = isTitle ? (goesOn ? 'c' : 'h') : role === 'x' ? 't' : role
        const like = { ...looks.of(role), ...own, gap: 1, isItem: false, ...isFull }
        write(section, as, part, [], like)
      }
    }
  }

  return {
    lines,
    looks,
    put,
    putText: (section: Topic, text: string, cells?: Cell[], own?: Partial<TextLine>) =>
      put(section, 't', text, cells, own),
    beginEntry() {
      entry++
    },
    moveTo(next: Column) {
      column = next
    },
    has: (section: Topic, role: Role) =>
      lines.some((one) => one.section === section && one.role === role),
  }
}

export type Sheet = ReturnType<typeof createSheet>
