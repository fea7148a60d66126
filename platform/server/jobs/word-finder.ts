import type { GuideEntry } from './career-guide'
import { soundOf } from './sounds'

export interface Found {
  entries: readonly GuideEntry[]
  from: number
  to: number
}

export const LATIN = /[a-z]/

/** Lower case, without the blanks that people put between Chinese words. */
export const plain = (text: string) =>
  text
    .normalize('NFKC')
    .toLowerCase()
    .replace(/(?<![a-z+#])\s+|\s+(?![a-z])/g, '')

/** How a text sounds, character by character: who types by sound picks the wrong one. */
const soundsOf = (text: string) => Array.from(text, soundOf)

/** Only in so short a text is a slip worth the search. */
const MISSPELT = 16

/** Finds the words of a guide in a text, at each place the longest. */
export function createWordFinder(guide: readonly GuideEntry[]) {
  const index = new Map<string, GuideEntry[]>()
  for (const entry of guide) {
    for (const word of new Set(entry.words.map(plain))) {
      index.set(word, [...(index.get(word) ?? []), entry])
    }
  }
  const words = [...index.keys()]
  const longest = Math.max(...words.map(({ length }) => length))
  const slips = words.filter(({ length }) => length >= 4)
  const bySound = new Map(
    words
      .filter((one) => /^\p{Script=Han}{2,}$/u.test(one))
      .map((one) => [soundsOf(one).join(), one]),
  )

  function soundingLike(text: string): Found[] {
    const sounds = soundsOf(text)
    // Two syllables sound like much: only next to nothing else.
    const shortest = text.length <= 3 ? 2 : 3
    for (let length = Math.min(longest, sounds.length); length >= shortest; length--) {
      for (let from = 0; from + length <= sounds.length; from++) {
        const word = bySound.get(sounds.slice(from, from + length).join())
        if (word) return [{ entries: index.get(word)!, from, to: from + length }]
      }
    }
    return []
  }

  function at(text: string, from: number): Found | undefined {
    for (let to = Math.min(text.length, from + longest); to > from; to--) {
      const entries = index.get(text.slice(from, to))
      const isCut =
        (LATIN.test(text[from]!) && LATIN.test(text[from - 1] ?? '')) ||
        (LATIN.test(text[to - 1]!) && LATIN.test(text[to] ?? ''))
      if (entries && !isCut) return { entries, from, to }
    }
    return undefined
  }

  /** A word of at least four characters with one wrong, or two in the wrong order. */
  function misspelt(text: string): Found[] {
    const isNear = (word: string, from: number) => {
      const wrong = Array.from(word).flatMap((one, n) => (one === text[from + n] ? [] : [n]))
      const [a = 0, b = 0] = wrong
      const isSwapped = word[a] === text[from + b] && word[b] === text[from + a]
      return wrong.length === 1 || (wrong.length === 2 && b === a + 1 && isSwapped)
    }
    for (const word of slips) {
      for (let from = 0; from + word.length <= text.length; from++) {
        if (isNear(word, from)) return [{ entries: index.get(word)!, from, to: from + word.length }]
      }
    }
    return []
  }

  return (text: string): Found[] => {
    const found: Found[] = []
    for (let from = 0; from < text.length; from++) {
      const one = at(text, from)
      if (!one) continue
      found.push(one)
      from = one.to - 1
    }
    if (found.length > 0 || text.length > MISSPELT) return found
    const heard = soundingLike(text)
    return heard.length > 0 ? heard : misspelt(text)
  }
}
