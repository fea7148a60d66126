import { wordsOf } from './css-text'
import { isPlainNumber, isWrittenLength } from './lengths'
import { isKeywordOf } from './property-catalogue'
import { isWideKeyword } from './values'

type Longhands = [property: string, value: string][]

const SIDES = ['top', 'right', 'bottom', 'left']
const CORNERS = ['top-left', 'top-right', 'bottom-right', 'bottom-left']

/** One to four words go round the box, each missing one taking the value across. */
function around(names: readonly string[], words: readonly string[]): Longhands | null {
  const [top, right = top, bottom = top, left = right] = words
  if (top === undefined || words.length > 4) return null
  return [top, right, bottom, left].map((value, index) => [names[index]!, value!])
}

const inBoth = (names: readonly string[], value: string): Longhands =>
  names.map((name) => [name, value])

function splitFlex(value: string, words: readonly string[]): Longhands | null {
  const parts = (grow: string, shrink: string, basis: string): Longhands => [
    ['flex-grow', grow],
    ['flex-shrink', shrink],
    ['flex-basis', basis],
  ]
  if (isWideKeyword(value)) return parts(value, value, value)
  if (/^none$/i.test(value)) return parts('0', '0', 'auto')
  if (/^auto$/i.test(value)) return parts('1', '1', 'auto')
  const [first, second, third] = words
  const isPlain = (word?: string) => word !== undefined && isPlainNumber(word) && !/e/i.test(word)
  if (first === undefined || words.length > 3) return null
  if (!isPlain(first)) return words.length === 1 ? parts('1', '1', first) : null
  if (isPlain(second)) return parts(first, second!, third ?? '0%')
  return third === undefined ? parts(first, '1', second ?? '0%') : null
}

function splitFlexFlow(value: string, words: readonly string[]): Longhands | null {
  if (isWideKeyword(value)) return inBoth(['flex-direction', 'flex-wrap'], value)
  const isDirection = (word: string) => isKeywordOf('flex-direction', word)
  const isWrap = (word: string) => isKeywordOf('flex-wrap', word)
  const isFlow = words.length > 0 && words.length <= 2
  if (!isFlow || !words.every((word) => isDirection(word) || isWrap(word))) return null
  return [
    ['flex-direction', words.find(isDirection) ?? 'row'],
    ['flex-wrap', words.find(isWrap) ?? 'nowrap'],
  ]
}

/** Width, style and colour in any order; what is left out takes the value that CSS gives it. */
function borderParts(value: string, words: readonly string[]) {
  if (isWideKeyword(value)) return { width: value, style: value, color: value }
  if (words.length === 0 || words.length > 3) return null
  const parts: { width?: string; style?: string; color?: string } = {}
  for (const word of words) {
    const isWidth = /^(?:thin|medium|thick)$/i.test(word) || isWrittenLength(word)
    const part = isWidth ? 'width' : isKeywordOf('border-style', word) ? 'style' : 'color'
    if (parts[part] !== undefined) return null
    parts[part] = word
  }
  return { width: 'medium', style: 'none', color: 'currentcolor', ...parts }
}

function splitBorder(property: string, value: string, words: readonly string[]): Longhands | null {
  const parts = borderParts(value, words)
  if (!parts) return null
  const sides = property === 'border' ? SIDES : [property.slice('border-'.length)]
  return (['width', 'style', 'color'] as const).flatMap((part) =>
    sides.map((side): Longhands[number] => [`border-${side}-${part}`, parts[part]]),
  )
}

/** A declaration as its longhands, in their order; null for a value that can't be split. */
export function splitShorthand(property: string, text: string): Longhands | null {
  if (property.startsWith('--')) return [[property, text]]
  const value = text.trim()
  const words = wordsOf(value)
  if (words.length > 1 && words.some(isWideKeyword)) return null

  const [, spacing, part] = /^(margin|padding)(?:-(horizontal|vertical))?$/.exec(property) ?? []
  if (part === 'horizontal') return inBoth([`${spacing}-left`, `${spacing}-right`], value)
  if (part === 'vertical') return inBoth([`${spacing}-top`, `${spacing}-bottom`], value)
  if (spacing) {
    return around(
      SIDES.map((side) => `${spacing}-${side}`),
      words,
    )
  }
  const [, bordered] = /^border-(width|style|color)$/.exec(property) ?? []
  if (bordered) {
    return around(
      SIDES.map((side) => `border-${side}-${bordered}`),
      words,
    )
  }
  if (/^border(?:-(?:top|right|bottom|left))?$/.test(property)) {
    return splitBorder(property, value, words)
  }
  if (property === 'border-radius') {
    if (value.includes('/')) return null
    return around(
      CORNERS.map((corner) => `border-${corner}-radius`),
      words,
    )
  }
  if (property === 'gap') {
    const [row, column = row] = words
    return row === undefined || words.length > 2
      ? null
      : [
          ['row-gap', row],
          ['column-gap', column!],
        ]
  }
  if (property === 'flex') return splitFlex(value, words)
  if (property === 'flex-flow') return splitFlexFlow(value, words)
  return [[property, value]]
}
