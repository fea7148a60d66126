import type { Point } from './strips'

/** How far the lines of a bent sheet rise or sink at a place: powers of x with powers of y. */
const TERMS = [1, 2, 3].flatMap((x) => [0, 1].map((y) => ({ x, y })))
/** Keeps the weights small where few lines tell of them. */
const FEW = 0.01

const termsAt = ({ x, y }: Point) => TERMS.map((power) => x ** power.x * y ** power.y)

/** Solves a small set of equations, each with its right side at the end. */
function solve(equations: number[][]): number[] {
  const rows = equations.map((row) => [...row])
  for (const [at, row] of rows.entries()) {
    for (const other of rows) {
      const factor = other === row ? 0 : other[at]! / row[at]!
      if (factor !== 0)
        for (const [column, value] of row.entries()) other[column]! -= value * factor
    }
  }
  return rows.map((row, at) => row.at(-1)! / row[at]!)
}

const meanOf = (values: number[]) => values.reduce((sum, value) => sum + value, 0) / values.length

/** What each line tells: how its points stand to its own middle. */
function leastSquares(spines: Point[][]): number[] {
  const sums = TERMS.map((own) => [...TERMS.map((other) => (other === own ? FEW : 0)), 0])
  for (const spine of spines) {
    const points = spine.map((point) => [...termsAt(point), point.y])
    const means = points[0]!.map((_, at) => meanOf(points.map((point) => point[at]!)))
    for (const point of points) {
      const own = point.map((value, at) => value - means[at]!)
      for (const [at, row] of sums.entries()) {
        for (const column of row.keys()) row[column]! += own[at]! * own[column]!
      }
    }
  }
  return solve(sums)
}

export type Bend = number[]

const sinkingAt = (bend: Bend, point: Point) =>
  termsAt(point).reduce((sum, term, at) => sum + term * bend[at]!, 0)

/** How uneven a line stays once a sheet is laid flat. */
function unevenness(spine: Point[], bend?: Bend): number {
  const levels = spine.map((point) => point.y - (bend ? sinkingAt(bend, point) : 0))
  return Math.max(...levels) - Math.min(...levels)
}

const usualOf = (values: number[], share = 0.5) =>
  values.toSorted((a, b) => a - b)[Math.floor(values.length * share)]!

/** Lines are never quite even: a sheet is bent where they are clearly more even without that. */
const CLEARLY = 0.8

/**
 * How a sheet is bent, as the middles of its lines tell. Places are taken from its middle, in halves of
 * its width.
 */
export function bendOf(spines: Point[][]): Bend | undefined {
  const first = leastSquares(spines)
  // Handwriting and stamps go their own ways.
  const most =
    usualOf(
      spines.map((spine) => unevenness(spine, first)),
      0.8,
    ) * 1.5
  const bend = leastSquares(spines.filter((spine) => unevenness(spine, first) <= most))
  const before = usualOf(spines.map((spine) => unevenness(spine)))
  const after = usualOf(spines.map((spine) => unevenness(spine, bend)))
  return after < before * CLEARLY ? bend : undefined
}

/** The same along one row. */
export function sinkingAlong(bend: Bend, y: number): (x: number) => number {
  const [one, two, three] = [1, 2, 3].map((power) =>
    TERMS.reduce((sum, term, at) => sum + (term.x === power ? bend[at]! * y ** term.y : 0), 0),
  ) as [number, number, number]
  return (x) => x * (one + x * (two + x * three))
}
