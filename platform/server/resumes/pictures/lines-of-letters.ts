import type { Canvas } from '@napi-rs/canvas'

/** How high the model wants a line. */
export const LINE = 48
/** Half a letter at most, in heights of a line. */
const REACH = 0.55

/** Letters that stand together, and where they begin and end in their line, in its heights. */
export interface Word {
  text: string
  start: number
  end: number
}

export interface Letter {
  text: string
  /** Its middle, in pixels of the line. */
  at: number
  /** The model saw a blank before it. */
  isApart: boolean
}

/** Where it begins and ends, in heights of its line. */
export type PlacedLetter = Letter & Pick<Word, 'start' | 'end'>

/** How far the ink of a column of pixels stands out from its ground. */
function contrastAt(data: Uint8ClampedArray, width: number, x: number): number {
  let [darkest, lightest] = [255, 0]
  for (let y = 4; y < LINE - 4; y++) {
    const at = (y * width + x) * 4
    const light = (data[at]! + data[at + 1]! * 2 + data[at + 2]!) / 4
    darkest = Math.min(darkest, light)
    lightest = Math.max(lightest, light)
  }
  return lightest - darkest
}

/** Columns of a line without any ink. */
function emptyColumns(line: Canvas): boolean[] {
  const { data } = line.getContext('2d').getImageData(0, 0, line.width, LINE)
  const contrasts = Array.from({ length: line.width }, (_, x) => contrastAt(data, line.width, x))
  const usual = contrasts.toSorted((a, b) => a - b)[Math.floor(contrasts.length * 0.8)]!
  return contrasts.map((contrast) => contrast < usual * 0.25)
}

/** The longest stretch without ink between two letters. */
function gapBetween(left: Letter, right: Letter, empty: boolean[]) {
  const from = Math.round(left.at)
  const middle = (from + right.at) / 2
  let gap = { start: middle, end: middle }
  for (let x = from, start = from; x <= right.at; x++) {
    if (!empty[x]) start = x + 1
    else if (x + 1 - start > gap.end - gap.start) gap = { start, end: x + 1 }
  }
  return gap
}

export function placeLetters(letters: Letter[], line: Canvas): PlacedLetter[] {
  const empty = emptyColumns(line)
  const gaps = letters.slice(1).map((next, at) => gapBetween(letters[at]!, next, empty))
  const end = line.width - Math.max(0, empty.toReversed().indexOf(false))
  const first = Math.max(0, empty.indexOf(false))
  // What lies further off is a small picture beside them.
  return letters.map((letter, at) => ({
    ...letter,
    start: Math.max((gaps[at - 1]?.end ?? first) / LINE, letter.at / LINE - REACH),
    end: Math.min((gaps[at]?.start ?? end) / LINE, letter.at / LINE + REACH),
  }))
}

const WIDE_MARK = /[，。；：、！？（）《》「」【】]/

/** The model often leaves out blanks: the gaps between letters tell of them. */
export function wordsOf(letters: PlacedLetter[]): Word[] {
  const words: Word[] = []
  for (const [at, { text, start, end, isApart }] of letters.entries()) {
    const before = letters[at - 1]
    const word = words.at(-1)
    const gap = before ? start - before.end : Infinity
    const pair = (before?.text ?? '') + text
    // Marks of full width bring half a letter of empty ground.
    const isMark = WIDE_MARK.test(pair)
    if (!word || gap > (isMark ? 1.2 : 0.6)) {
      words.push({ text, start, end })
      continue
    }
    // So do Chinese letters at times.
    const isWide = /^\p{Script=Han}+$/u.test(pair)
    const isBlank = !isMark && (isWide ? gap > 0.35 : gap > 0.16 || isApart)
    word.text += (isBlank ? ' ' : '') + text
    word.end = end
  }
  return words
}

/** Chinese letters take a square each: several in a row tell how large they are. */
export function letterSize(letters: PlacedLetter[]): number | undefined {
  let best: PlacedLetter[] = []
  let run: PlacedLetter[] = []
  for (const letter of letters) {
    const isNext = run.length === 0 || letter.start - run.at(-1)!.end < 0.35
    const isHan = /\p{Script=Han}/u.test(letter.text)
    run = isHan ? [...(isNext ? run : []), letter] : []
    if (run.length > best.length) best = run
  }
  // The outer ones leave some of their squares empty.
  return best.length < 2 ? undefined : (best.at(-1)!.end - best[0]!.start) / (best.length - 0.08)
}
