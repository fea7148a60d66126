/** Pixels that the separator takes between the two panes. */
export const SEPARATOR = 16

/** The least width of the first and of the second pane */
const LEAST = [360, 400] as const

/** A width that the first pane may have: neither pane too narrow, nor less than 30 % of the room. */
export function clampSplit(wanted: number, available: number): number {
  const low = Math.max(LEAST[0], available * 0.3)
  const high = Math.min(available - LEAST[1], available * 0.7)
  return Math.round(Math.min(Math.max(wanted, low), Math.max(low, high)))
}
