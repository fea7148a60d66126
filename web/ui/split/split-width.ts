/** Pixels that the separator takes between the two panes. */
export const SEPARATOR = 16

export interface SplitLimits {
  /** The least width of the first and of the second pane */
  least: readonly [number, number]
}

/** A width that the first pane may have: neither pane too narrow, nor less than 30 % of the room. */
export function clampSplit(wanted: number, available: number, { least }: SplitLimits): number {
  const low = Math.max(least[0], available * 0.3)
  const high = Math.min(available - least[1], available * 0.7)
  return Math.round(Math.min(Math.max(wanted, low), Math.max(low, high)))
}
