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
const CHINESE = /^\p{Script=Han}+$/u

interface Pair {
  text: string
  gap: number
  /** From middle to middle. */
  distance: number
  isApart: boolean
}

function pairOf(left: PlacedLetter, right: PlacedLetter): Pair {
  const distance = (right.start + right.end - left.start - left.end) / 2
  const gap = right.start - left.end
  return { text: left.text + right.text, gap, distance, isApart: right.isApart }
}

const middleOf = (values: number[]) =>
  values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)]!

/** Digits stand as far apart as each other, however thin, and so do Chinese letters. */
function stepIn(pairs: Pair[], alike: RegExp, usual: number): number {
  const steps = pairs.filter(({ text }) => alike.test(text)).map(({ distance }) => distance)
  return steps.length > 3 ? middleOf(steps) : usual
}

/** The model often leaves out blanks: the gaps between letters, as large as `size`, tell of them. */
export function wordsOf(letters: PlacedLetter[], size: number): Word[] {
  const pairs = letters.slice(1).map((letter, at) => pairOf(letters[at]!, letter))
  const steps = {
    digit: stepIn(pairs, /^\d\d$/, size * 0.6),
    chinese: stepIn(pairs, CHINESE, size),
  }
  const isBlank = ({ text, gap, distance, isApart }: Pair) => {
    // Marks of full width bring half a letter of empty ground.
    if (WIDE_MARK.test(text)) return false
    if (CHINESE.test(text)) return distance > steps.chinese * 1.25
    if (/^\d\d$/.test(text)) return gap > size * 0.2 && distance > steps.digit * 1.3
    return gap > size * 0.19 || isApart
  }
  const words: Word[] = []
  for (const [at, { text, start, end }] of letters.entries()) {
    const pair = pairs[at - 1]
    const word = words.at(-1)
    if (!pair || !word || pair.gap > (WIDE_MARK.test(pair.text) ? 1.2 : 0.6)) {
      words.push({ text, start, end })
      continue
    }
    word.text += (isBlank(pair) ? ' ' : '') + text
    word.end = end
  }
  return words
}

/** How large letters are, in heights of their line, and how many of them tell. */
export interface LetterSize {
  size: number
  count: number
}

/** Chinese letters take a square each: several in a row tell how large they are. */
export function letterSize(letters: PlacedLetter[]): LetterSize | undefined {
  let best: PlacedLetter[] = []
  let run: PlacedLetter[] = []
  for (const letter of letters) {
    const isNext = run.length === 0 || letter.start - run.at(-1)!.end < 0.35
    const isHan = /\p{Script=Han}/u.test(letter.text)
    run = isHan ? [...(isNext ? run : []), letter] : []
    if (run.length > best.length) best = run
  }
  const count = best.length
  // The outer ones leave some of their squares empty.
  const size = count > 1 ? (best.at(-1)!.end - best[0]!.start) / (count - 0.08) : 0
  return count > 1 ? { size, count } : undefined
}
