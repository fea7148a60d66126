import type { AuthoredPageSize } from './page-size'

export type StyleValue = number | string

export interface StructuralStyle {
  pageSize?: AuthoredPageSize
  breakBefore?: 'page'
  breakInside?: 'avoid'
  fixed?: boolean
  /** Points. */
  minPresenceAhead?: number
  orphans?: number
  widows?: number
}

/** One node's style in the catalogue's names: lengths are points, the rest is text. */
export interface NodeStyleRecord {
  style: Readonly<Record<string, StyleValue>>
  structural: Readonly<StructuralStyle>
  hidden: boolean
  order: number
}

export interface ComputedNodeStyle extends NodeStyleRecord {
  /** Set by the stylesheet here, or on a parent from which they came. */
  specified: ReadonlySet<string>
}

export const plainRecord: NodeStyleRecord = { style: {}, structural: {}, hidden: false, order: 0 }
