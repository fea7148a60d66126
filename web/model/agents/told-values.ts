/** Blanks between the digits of a number, and around Chinese words, say nothing. */
const comparable = (text: string) =>
  text
    .toLowerCase()
    .replaceAll(/(?<=\d)[\s-]+(?=\d)/g, '')
    .replaceAll(/\+?86(?=1\d{10}(?!\d))/g, '')
    .replaceAll(/\s+(?![ -~])|(?<![ -~])\s+/g, '')

/** As a whole: "lin@example.co" does not stand in "lin@example.com", nor in "lin@example.co.uk". */
function standsIn(text: string, value: string): boolean {
  for (let at = text.indexOf(value); at >= 0; at = text.indexOf(value, at + 1)) {
    const isLater = /[a-z\d]$/.test(text.slice(0, at)) && /^[a-z\d]/.test(value)
    const goesOn = /[a-z\d]$/.test(value) && /^\.?[a-z\d]/.test(text.slice(at + value.length))
    if (!isLater && !goesOn) return true
  }
  return false
}

/** "2026-07" is what somebody means who writes 2026年7月. */
function dateIn(value: string): RegExp | undefined {
  if (!/^\d{4}([-./]\d{1,2}){1,2}$/.test(value)) return undefined
  const numbers = value.split(/\D/).map((number) => `0?${Number(number)}`)
  return new RegExp(`${numbers.join(String.raw`\D{1,2}`)}(?!\\d)`)
}

/** Word for word, but for blanks and the way in which dates are written. */
export const isSaid = (value: string, words: readonly string[]): boolean =>
  words.some((text) => standsIn(comparable(text), comparable(value)) || dateIn(value)?.test(text))

/** What reaches or names somebody is copied, never put in other words. */
const EXACT = /[\w.+-]+@[\w-]+\.[\w.-]+|https?:\/\/\S+|\d{7,}/g

/** Whether all by which somebody is reached stands in the words. */
export const isReachTold = (value: string, words: readonly string[]): boolean =>
  (value.match(EXACT) ?? []).every((one) => isSaid(one, words))

/** Latin words and numbers are whole ones; Chinese is written without gaps, so that two characters make a word. */
const TOKENS = /[a-z][a-z\d+#_]*|\d+|\p{Script=Han}/gu
const HAN = /\p{Script=Han}/u

const ADDRESS = /https?:\/\/[^\s，。；、）」]+/gi

const tokensOf = (text: string): string[] =>
  comparable(text.replaceAll(ADDRESS, ' ')).match(TOKENS) ?? []

function piecesOf(text: string): Set<string> {
  const tokens = tokensOf(text)
  const pairs = tokens.slice(1).map((token, at) => tokens[at]! + token)
  return new Set([...tokens.filter((token) => !HAN.test(token)), ...pairs])
}

/** Whether a value tells what the words say, if not in the same order: nothing of weight is added to them. */
export function isTold(value: string, words: readonly string[]): boolean {
  if (isSaid(value, words)) return true
  if (!isReachTold(value, words)) return false
  const said = new Set(words.flatMap((text) => [...piecesOf(text)]))
  const tokens = tokensOf(value)
  const isKnown = (token: string, at: number) =>
    said.has(token) ||
    said.has((tokens[at - 1] ?? '') + token) ||
    said.has(token + (tokens[at + 1] ?? ''))
  const known = tokens.filter(isKnown)
  const isComplete = tokens.every((token) => HAN.test(token) || said.has(token))
  return isComplete && known.length > 0 && known.length * 2 >= tokens.length
}

/** One letter, or a number of which there are many. */
const isSlight = (piece: string) => piece.length < 2 || /^\d{2}$/.test(piece)

/** Whether somebody speaks of what has these names, if only by a part of them. */
export function speaksOf(text: string, names: readonly string[]): boolean {
  const said = piecesOf(text)
  return names.some((name) =>
    [...piecesOf(name)].some((piece) => !isSlight(piece) && said.has(piece)),
  )
}
