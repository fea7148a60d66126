import { decoded } from './packed-text'

/** Words that somebody looks for are shorter, or have blanks. */
const LONGEST_WORD = 20

/** How people write an address: with or without its beginning, and with the letters that it stands for. */
const written = (text: string) => decoded(text).toLowerCase().replaceAll('www.', '')

/** Whether an address, or the beginning of a longer one, is to be read in a text. */
export function standsIn(text: string, url: string): boolean {
  const address = written(url.replace(/^https?:\/\/|#.*$/g, '')).replace(/\/$/, '')
  return written(text)
    .split(address)
    .slice(0, -1)
    .some((before) => !/[\w.-]$/.test(before))
}

/** A long word that an agent has not read in any address is one that it has packed itself. */
export function seemsMadeOf(url: string, seen: readonly string[]): boolean {
  const words = decoded(url).match(/[\w+~=]+/g) ?? []
  const long = words.filter((word) => word.length > LONGEST_WORD && /\d|[A-Z]/.test(word))
  return long.some((word) => !seen.some((text) => decoded(text).includes(word)))
}
