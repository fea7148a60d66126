import { isOnlyDate } from '@/platform/server/resumes/period'

/** How much room a text takes, in Chinese characters. */
export const roomOf = (text: string): number =>
  Array.from(text).reduce((sum, letter) => {
    const width = /[\u2E80-\uFFFF]/.test(letter) ? 1 : /[A-Z@mw]/.test(letter) ? 0.66 : 0.5
    return sum + width
  }, 0)

const isWithinWord = (text: string, at: number) =>
  /[\w.,+#%-]/.test(text[at - 1] ?? '') && /[\w.,+#%-]/.test(text[at] ?? '')

/** No line begins with such a mark. */
const CLOSING = /[，。、；：！？）》”」％,.;:!?)\]]/

/** How many letters fit into so much room. */
function lengthIn(text: string, room: number): number {
  let [at, taken] = [0, 0]
  while (at < text.length && taken + roomOf(text[at]!) <= room) taken += roomOf(text[at++]!)
  if (at === text.length) return at
  let cut = at
  while (cut > 1 && (CLOSING.test(text[cut]!) || isWithinWord(text, cut))) cut--
  return cut > at / 3 ? cut : Math.max(1, at)
}

/** Lines of a text as a page breaks them at its edge. */
export function breakLines(text: string, room: number): string[] {
  const lines: string[] = []
  for (let rest = text.trim(); rest;) {
    const length = lengthIn(rest, room)
    lines.push(rest.slice(0, length).trim())
    rest = rest.slice(length).trim()
  }
  return lines
}

interface SetLine {
  text: string
  /** With what the line above has begun. */
  goesOn: boolean
}

const broken = (text: string, room: number): SetLine[] =>
  breakLines(text, room).map((part, at) => ({ text: part, goesOn: at > 0 }))

/**
 * How a column sets a line that is too long for it: the last cell that is no date breaks, where there
 * is room for it; else each cell takes a line of its own.
 */
export function setLines(text: string, room: number): SetLine[] {
  const cells = text.split('\t')
  const taken = roomOf(text) + cells.length - 1
  if (taken <= room) return [{ text, goesOn: false }]
  const at = cells.findLastIndex((cell) => !isOnlyDate(cell))
  const free = room - taken + roomOf(cells[at] ?? '')
  if (at < 0 || (cells.length > 1 && free < 8)) return cells.flatMap((cell) => broken(cell, room))
  const [first, ...rest] = broken(cells[at]!, free)
  return [{ text: cells.with(at, first!.text).join('\t'), goesOn: false }, ...rest]
}
