import { VAGUE } from './career-guide'
import type { Found } from './word-finder'

/** How much each position is meant. */
export type Weights = ReadonlyMap<string, number>

export const heaviest = (
  into: Map<string, number>,
  weights: Iterable<[string, number]>,
  share = 1,
) => {
  for (const [position, weight] of weights) {
    into.set(position, Math.max(into.get(position) ?? 0, weight * share))
  }
}

export function meantBy({ entries, isFaint }: Found): Weights {
  const meant = new Map<string, number>()
  for (const { positions } of entries) heaviest(meant, positions, isFaint ? VAGUE : 1)
  return meant
}

export const overlap = (a: Weights, b: Weights) =>
  new Map(
    [...a].flatMap(([one, weight]) => {
      const other = b.get(one)
      return other === undefined ? [] : [[one, Math.max(weight, other)] as const]
    }),
  )
export const isVague = (weights: Weights) => Math.max(0, ...weights.values()) <= VAGUE
