import { majorGuide, positionGuide } from './career-guide'
import { jobFunctions } from './job-functions'
import { heaviest, meantBy, type Weights } from './weights'
import { createWordFinder, LATIN, plain } from './word-finder'

const findMajors = createWordFinder(majorGuide)

/** Where a major leads, and its classes in the official catalogue. */
export function readMajor(text: string): { positions: Weights; classes: ReadonlySet<string> } {
  const positions = new Map<string, number>()
  const found = findMajors(plain(text))
  found.forEach((one, place) => heaviest(positions, meantBy(one), place === 0 ? 1 : 0.7))
  const classes = new Set(found.flatMap(({ entries }) => entries.map(({ group }) => group)))
  return { positions, classes }
}

const skillRows = positionGuide.flatMap(({ skills, positions }) =>
  skills.map((skill) => ({ skill: plain(skill), positions: [...positions.keys()] })),
)
const hasWord = (text: string, word: string) => {
  for (let at = text.indexOf(word); at >= 0; at = text.indexOf(word, at + 1)) {
    const isCut =
      (LATIN.test(word[0]!) && LATIN.test(text[at - 1] ?? '')) ||
      (LATIN.test(word.at(-1)!) && LATIN.test(text[at + word.length] ?? ''))
    if (!isCut) return true
  }
  return false
}

/** What the skills in a text speak for; one that few positions ask for says more. */
export function readSkills(text: string): Weights {
  const doubts = new Map<string, number>()
  for (const { skill, positions } of skillRows) {
    if (!hasWord(text, skill)) continue
    const doubt = positions.length > 2 ? 0.8 : 0.65
    for (const one of positions) doubts.set(one, (doubts.get(one) ?? 1) * doubt)
  }
  return new Map([...doubts].map(([position, doubt]) => [position, 1 - doubt]))
}

const directionOf = new Map(
  jobFunctions.flatMap((one) => one.positions.map((position) => [position, one] as const)),
)

/** The same with the positions beside them. */
export function withNeighbours(meant: Weights): Weights {
  const all = new Map(meant)
  const add = (positions: readonly string[], weight: number) =>
    heaviest(
      all,
      positions.map((one) => [one, weight]),
    )
  for (const [position, weight] of meant) {
    const { category, subcategory, positions } = directionOf.get(position)!
    add(positions, weight * 0.6)
    for (const one of jobFunctions) {
      if (one.category === category && one.subcategory !== subcategory)
        add(one.positions, weight * 0.25)
    }
    for (const { positions: of, near } of positionGuide) {
      if (of.has(position)) add(near, weight * (of.size > 1 ? 0.5 : 0.6))
    }
  }
  return all
}
