import type { Canvas } from '@napi-rs/canvas'
import { LINE, type PlacedLetter } from './lines-of-letters'

/** How far down a letter begins, in pixels of its line. */
function topOf(line: Canvas, { start, end }: PlacedLetter): number {
  const from = Math.max(0, Math.round(start * LINE))
  const width = Math.max(1, Math.round(end * LINE) - from)
  const { data } = line.getContext('2d').getImageData(from, 0, width, LINE)
  // The middle of a round letter is as light as its ground: only its strokes stand out.
  const contrasts = Array.from({ length: LINE }, (_, y) => {
    const row = data.subarray(y * width * 4, (y + 1) * width * 4)
    const ground = data[1]!
    return Math.max(
      ...row.filter((_light, at) => at % 4 === 1).map((light) => Math.abs(light - ground)),
    )
  })
  const most = Math.max(...contrasts)
  return contrasts.findIndex((contrast) => contrast > most / 2)
}

/** How much lower than a digit a small "o" begins, in pixels. */
const LOWER = 4

/** Between letters and digits, "o" and "0" differ in height only. */
export function withRoundLetters(letters: PlacedLetter[], line: Canvas): PlacedLetter[] {
  return letters.map((letter, at) => {
    const [before, next] = [letters[at - 1], letters[at + 1]]
    const isUnsure =
      letter.text === '0' && /[a-z]/.test(before?.text ?? '') && /\d/.test(next?.text ?? '')
    const isLow = isUnsure && topOf(line, letter) > topOf(line, next!) + LOWER
    return isLow ? { ...letter, text: 'o' } : letter
  })
}
