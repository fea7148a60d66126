const STEPS = [1, 1.25, 1.5, 1.75, 2]
/** Two factors closer than this are the same. */
const NEAR = 0.001

export const smallestZoom = 1
export const largestZoom = 2

export const clampZoom = (factor: number): number =>
  Math.min(largestZoom, Math.max(smallestZoom, factor))

/** The next step in or out; the factor itself where there is none. */
export function zoomStep(factor: number, direction: 1 | -1): number {
  const next =
    direction > 0
      ? STEPS.find((step) => step > factor + NEAR)
      : STEPS.findLast((step) => step < factor - NEAR)
  return next ?? factor
}
