import type { Role, Topic } from '@/platform/server/resumes/naming/name-lines'
import type { TextLine } from '@/platform/server/resumes/text-line'

/** A part of a text, and what it names. */
export interface Cell {
  name: string
  text: string
  /** Stands behind it and is no part of it. */
  remark?: string
  /** What it is made of, where it names several things at once. */
  inner?: Cell[]
}

export type Column = 'across' | 'left' | 'right'

/** A line of which everything is known. */
export interface MadeLine {
  line: TextLine
  section: Topic
  role: Role
  cells: Cell[]
  /** Lines of one entry share it. */
  entry: number
  column: Column
}

export const stateOf = ({ section, role }: Pick<MadeLine, 'section' | 'role'>) =>
  `${section}.${role}`
