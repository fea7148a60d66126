import type { PageText } from '@/platform/server/resumes/pages/page-text'
import type { ReadStrip } from './recognition'
import type { Point } from './strips'

/** How a sheet seen from above or below still narrows: letters of one size tell. */
export interface Narrowing {
  /** The height at which it is as wide as pictured. */
  y: number
  /** How much larger things are for each pixel further down. */
  growth: number
}

/** Letters that differ by more are of two sizes. */
const ALIKE = 0.13
/** Labels are often spaced out. */
const MANY = 5
const FEW_PAIRS = 12

export function narrowingOf(lines: ReadStrip[], height: number): Narrowing {
  const known = lines.flatMap(({ y, letter }) =>
    letter && letter.count >= MANY ? { y, size: Math.log(letter.size) } : [],
  )
  const growths = known.flatMap((upper) =>
    known.flatMap((lower) => {
      const [down, larger] = [lower.y - upper.y, lower.size - upper.size]
      return down > height * 0.2 && Math.abs(larger) < ALIKE ? larger / down : []
    }),
  )
  const middle = growths.toSorted((a, b) => a - b)[Math.floor(growths.length / 2)]
  return { y: height / 2, growth: growths.length < FEW_PAIRS ? 0 : middle! }
}

export const scaleAt = ({ y: middle, growth }: Narrowing, y: number) => 1 + growth * (y - middle)

/** The place where most lines begin, which has been laid upright. */
function marginOf(texts: PageText[]): number {
  const near = ({ x }: PageText) => texts.filter((other) => Math.abs(other.x - x) < 6).length
  return texts.toSorted((a, b) => near(b) - near(a))[0]?.x ?? 0
}

/** Where places of a picture with these texts are on a sheet of even width. */
export function evenedOut(texts: PageText[], narrowing: Narrowing): (place: Point) => Point {
  const margin = marginOf(texts)
  return ({ x, y }) => {
    const scale = scaleAt(narrowing, y)
    return { x: margin + (x - margin) / scale, y: narrowing.y + (y - narrowing.y) / scale }
  }
}
