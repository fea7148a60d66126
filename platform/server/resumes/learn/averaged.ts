import type { Random } from './dice'

/**
 * Weights that each mistake moves a little. What counts in the end is their mean over all that was
 * seen: the last mistakes know no better than the first.
 */
export function createAveraged(rows: Float32Array[]) {
  const sums = rows.map((row) => new Float64Array(row.length))
  let time = 1
  return {
    next() {
      time++
    },
    move(row: number, at: number, by: number) {
      rows[row]![at]! += by
      sums[row]![at]! += by * time
    },
    finish() {
      for (const [id, row] of rows.entries()) {
        row.forEach((weight, at) => (row[at] = (weight - sums[id]![at]! / time) / 10))
      }
    },
  }
}

/** How often the signs of a group, which their first letter names, are left out together. */
export type Forgets = Record<string, number>

/** Of the words themselves, one by one. */
const FORGOTTEN_WORDS = 0.15

/**
 * What is known today may be unknown tomorrow: each time other signs are left out, so that none
 * becomes indispensable.
 */
export function createForgetting(signs: Iterable<string>, forgets: Forgets, random: Random) {
  const groups = Array.from(signs, (sign) => sign[0]!)
  return () => {
    const out = new Set(Object.keys(forgets).filter((group) => random() < forgets[group]!))
    const isKept = (id: number) =>
      !out.has(groups[id]!) && (groups[id] !== 'n' || random() > FORGOTTEN_WORDS)
    return (ids: Int32Array): Int32Array => ids.filter(isKept)
  }
}

/** Signs that come up less often are chance. */
export const LEAST_TIMES = 4

export function countSigns(items: Iterable<string[]>): Map<string, number> {
  const counts = new Map<string, number>()
  for (const signs of items) {
    for (const sign of signs) counts.set(sign, (counts.get(sign) ?? 0) + 1)
  }
  return counts
}
