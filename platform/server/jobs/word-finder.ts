import type { GuideEntry } from './career-guide'
import { soundOf } from './sounds'

export interface Found {
  entries: readonly GuideEntry[]
  from: number
  to: number
  /** Only sounds like it. */
  isFaint?: true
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
  // With another character, short Chinese words are other words: "乘务管理" is no "财务管理".
  const slips = words.filter((one) => one.length >= (LATIN.test(one) ? 4 : 5))
  const bySound = new Map(
    words
      .filter((one) => /^\p{Script=Han}{2,}$/u.test(one))
      .map((one) => [soundsOf(one).join(), one]),
  )

  function soundingLike(text: string): Found[] {
    const sounds = soundsOf(text)
    for (let length = Math.min(longest, sounds.length); length >= 3; length--) {
      for (let from = 0; from + length <= sounds.length; from++) {
        const word = bySound.get(sounds.slice(from, from + length).join())
        if (word) return [{ entries: index.get(word)!, from, to: from + length }]
      }
    }
    // Two syllables sound like much: "伦理学" is no "力学".
    const word = bySound.get(sounds.join())
    return word ? [{ entries: index.get(word)!, from: 0, to: text.length, isFaint: true }] : []
  }

  function at(text: string, from: number): Found | undefined {
    for (let to = Math.min(text.length, from + longest); to > from; to--) {
      const entries = index.get(text.slice(from, to))
      const isCut =
        (LATIN.test(text[from]!) && LATIN.test(text[from - 1] ?? '')) ||
        (LATIN.test(text[to - 1]!) && LATIN.test(text[to] ?? '')) ||
        // "去拉美工作" names no "美工".
        text.slice(to - 1, to + 1) === '工作'
      if (entries && !isCut) return { entries, from, to }
    }
    return undefined
  }

  /** A longer word with one character wrong, or two in the wrong order. */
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
