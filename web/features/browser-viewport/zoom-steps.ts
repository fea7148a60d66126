const STEPS = [1, 1.25, 1.5, 1.75, 2, 2.5, 3, 3.5, 4]
/** Two factors closer than this are the same. */
const NEAR = 0.001

export const smallestZoom = 1
/** Where the whole picture is small, the page may still be seen in its own size. */
export const largestZoom = (wholeScale: number): number => Math.min(4, Math.max(2, 1 / wholeScale))

export const clampZoom = (factor: number, largest: number): number =>
  Math.min(largest, Math.max(smallestZoom, factor))

/** The next step in or out; the factor itself where there is none. */
export function zoomStep(factor: number, direction: 1 | -1, largest = 2): number {
  const next =
    direction > 0
      ? STEPS.find((step) => step > factor + NEAR)
      : STEPS.findLast((step) => step < factor - NEAR)
  return Math.min(largest, next ?? factor)
}
