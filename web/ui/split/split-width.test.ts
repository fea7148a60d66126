import { expect, test } from 'vitest'
import { clampSplit } from './split-width'

test.each([
  { wanted: 600, available: 1200, width: 600 },
  { wanted: 100, available: 1200, width: 360 },
  { wanted: 1100, available: 1200, width: 800 },
  // Wide windows keep both panes in proportion.
  { wanted: 100, available: 2000, width: 600 },
  { wanted: 1900, available: 2000, width: 1400 },
  // Without room for both the first one keeps its least width.
  { wanted: 500, available: 700, width: 360 },
])('of $available px a pane that wants $wanted gets $width', ({ wanted, available, width }) => {
  expect(clampSplit(wanted, available)).toBe(width)
})
