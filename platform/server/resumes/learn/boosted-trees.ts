import { follow, type Judges, type Tree } from '@/platform/server/resumes/pages/best-way'
import type { WaySigns } from '@/platform/server/resumes/pages/way-signs'

/** A way of reading a page, and whether it is the right one. */
export interface Candidate {
  right: boolean
  signs: WaySigns
}

const TREES = 260
const DEPTH = 3
const BINS = 24
const RATE = 0.15
const SMOOTH = 3
/** Fewer candidates decide nothing. */
const LEAST = { tree: 30, side: 12 }

interface Row {
  right: boolean
  values: Float32Array
  /** How many limits each value is above. */
  bins: Uint8Array
  score: number
  /** Where the score should go, and how surely. */
  slope: number
  weight: number
}

/** Limits that part the values of a sign into groups of one size. */
function limitsOf(rows: Row[], sign: number): number[] {
  const values = rows.map((row) => row.values[sign]!).toSorted((a, b) => a - b)
  const cuts = Array.from({ length: BINS - 1 }, (_, at) =>
    Math.floor(((at + 1) * values.length) / BINS),
  )
  return [...new Set(cuts.map((cut) => values[cut]!))]
}

/** The scores of a page's ways share what is certain among them. */
function pull(ways: Row[]) {
  const highest = Math.max(...ways.map(({ score }) => score))
  const parts = ways.map(({ score }) => Math.exp(score - highest))
  const sum = parts.reduce((a, b) => a + b, 0)
  const right = ways.reduce((total, way, at) => total + (way.right ? parts[at]! : 0), 0)
  for (const [at, way] of ways.entries()) {
    const share = parts[at]! / sum
    way.slope = (way.right ? parts[at]! / right : 0) - share
    way.weight = Math.max(0.02, share * (1 - share))
  }
}

interface Sums {
  slope: number
  weight: number
  count: number
}
const sumOf = (rows: Row[]): Sums =>
  rows.reduce(
    (sum, { slope, weight }) => ({
      slope: sum.slope + slope,
      weight: sum.weight + weight,
      count: sum.count + 1,
    }),
    { slope: 0, weight: 0, count: 0 },
  )
const worth = ({ slope, weight }: Sums) => slope ** 2 / (weight + SMOOTH)
const minus = (a: Sums, b: Sums): Sums => ({
  slope: a.slope - b.slope,
  weight: a.weight - b.weight,
  count: a.count - b.count,
})

interface Cut {
  gain: number
  sign: number
  bin: number
}

/** Where a sign parts candidates best. */
function bestCut(rows: Row[], all: Sums, sign: number, bins: number): Cut | undefined {
  const sums = Array.from({ length: bins }, (): Sums => ({ slope: 0, weight: 0, count: 0 }))
  for (const { bins: own, slope, weight } of rows) {
    const sum = sums[own[sign]!]
    if (!sum) continue
    sum.slope += slope
    sum.weight += weight
    sum.count++
  }
  let best: Cut | undefined
  const less: Sums = { slope: 0, weight: 0, count: 0 }
  for (const [bin, sum] of sums.entries()) {
    less.slope += sum.slope
    less.weight += sum.weight
    less.count += sum.count
    const more = minus(all, less)
    if (less.count < LEAST.side || more.count < LEAST.side) continue
    const gain = worth(less) + worth(more) - worth(all)
    if (!best || gain > best.gain) best = { gain, sign, bin }
  }
  return best
}

function grow(rows: Row[], limits: number[][], depth = DEPTH): Tree {
  const all = sumOf(rows)
  const leaf = Math.round(((RATE * all.slope) / (all.weight + SMOOTH)) * 1e4) / 1e4
  if (depth === 0 || rows.length < LEAST.tree) return leaf
  const [best] = limits
    .flatMap((own, sign) => bestCut(rows, all, sign, own.length) ?? [])
    .toSorted((a, b) => b.gain - a.gain)
  if (!best || best.gain < 0.05) return leaf
  const { sign, bin } = best
  const isLess = ({ bins }: Row) => bins[sign]! <= bin
  return [
    sign,
    limits[sign]![bin]!,
    grow(rows.filter(isLess), limits, depth - 1),
    grow(
      rows.filter((row) => !isLess(row)),
      limits,
      depth - 1,
    ),
  ]
}

/** Trees that put the right way of reading a page first: each mends what those before got wrong. */
export function growTrees(pages: Candidate[][]): Judges {
  const names = [...new Set(pages.flat().flatMap(({ signs }) => Object.keys(signs)))].toSorted()
  const groups = pages.map((ways) =>
    ways.map(({ right, signs }): Row => {
      const values = Float32Array.from(names, (name) => signs[name] ?? -1)
      return { right, values, bins: new Uint8Array(names.length), score: 0, slope: 0, weight: 0 }
    }),
  )
  const rows = groups.flat()
  const limits = names.map((_, sign) => limitsOf(rows, sign))
  for (const { values, bins } of rows) {
    bins.set(limits.map((own, sign) => own.filter((limit) => values[sign]! > limit).length))
  }
  const trees = Array.from({ length: TREES }, () => {
    groups.forEach(pull)
    const tree = grow(rows, limits)
    for (const row of rows) row.score += follow(tree, row.values)
    return tree
  })
  return { names, trees }
}
