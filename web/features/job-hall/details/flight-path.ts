export interface Point {
  x: number
  y: number
}

const HIGHEST = 28
const within = (value: number, least: number, most: number) =>
  Math.min(most, Math.max(least, value))

/** A curve that rises from where it begins and comes down on where it ends, slightly from the right. */
export function flightPath(start: Point, end: Point): string {
  const lift = within((start.y - end.y) * 0.35, 80, 180)
  const aside = Math.max(80, Math.abs(start.x - end.x) * 0.35)
  const rise = `${start.x} ${Math.max(HIGHEST, start.y - lift)}`
  const descent = `${end.x + aside} ${Math.max(HIGHEST, end.y - lift)}`
  return `M ${start.x} ${start.y} C ${rise}, ${descent}, ${end.x} ${end.y}`
}

/** How the plane looks after a part of its flight, from 0 to 1. */
export const flightPose = (part: number) => ({
  distance: 1 - (1 - part) ** 2,
  opacity: Math.min(1, 10 * part) * Math.min(1, 8 * (1 - part)),
  scale: 1 - 0.55 * part,
})
