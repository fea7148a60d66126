export type Random = () => number

/** Numbers between 0 and 1, the same ones for the same seed. */
export function seeded(seed: number): Random {
  let state = seed
  return () => {
    state = (state + 0x6d2b79f5) | 0
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4294967296
  }
}

export function createDice(random: Random) {
  const int = (from: number, to: number) => from + Math.floor(random() * (to - from + 1))
  const pick = <T>(list: readonly T[]): T => list[Math.floor(random() * list.length)]!
  return {
    random,
    int,
    pick,
    chance: (share: number) => random() < share,
    /** As many different ones, or fewer. */
    some: <T>(list: readonly T[], count: number): T[] => [
      ...new Set(Array.from({ length: count }, () => pick(list))),
    ],
    shuffle: <T>(list: readonly T[]): T[] => {
      const left = [...list]
      return list.map(() => left.splice(int(0, left.length - 1), 1)[0]!)
    },
  }
}

export type Dice = ReturnType<typeof createDice>
