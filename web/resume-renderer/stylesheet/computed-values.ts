import { type FontSizes, isPlainNumber, resolveLength } from './lengths'
import type { StyleValue } from './node-style'
import { lengthProperties } from './property-catalogue'
import { isLengthWord, numberProperties } from './values'

/** Points for lengths, a plain number where CSS has one, else the text; null for what is neither. */
export function computeValue(property: string, value: string, sizes: FontSizes): StyleValue | null {
  if (lengthProperties.has(property)) {
    return (
      resolveLength(value, property, sizes) ?? (isLengthWord(value) ? value.toLowerCase() : null)
    )
  }
  if (property === 'line-height') return lineHeight(value, sizes)
  if (numberProperties.includes(property)) {
    const number = Number(value)
    const isFine =
      Number.isFinite(number) && (property !== 'opacity' || (number >= 0 && number <= 1))
    return isFine ? number : null
  }
  return value
}

/** As a multiple of the font size. */
function lineHeight(value: string, sizes: FontSizes): StyleValue | null {
  if (/^normal$/i.test(value)) return 'normal'
  if (isPlainNumber(value)) return Number(value)
  const length = resolveLength(value, 'line-height', sizes)
  return typeof length === 'number' ? length / sizes.own : length
}

/** What a page break rule sets; without a value it is taken back, null for a value that isn't one. */
export function structuralValue(
  property: string,
  computed: StyleValue,
): { value?: unknown } | null {
  const word = `${computed}`.toLowerCase()
  if (property === 'break-before' || property === 'break-inside') {
    const set = property === 'break-before' ? 'page' : 'avoid'
    if (word === 'auto') return {}
    return word === set ? { value: set } : null
  }
  if (property === '-resume-fixed') {
    return ['true', '1', 'false', '0'].includes(word)
      ? { value: word === 'true' || word === '1' }
      : null
  }
  const least = property === '-resume-min-presence-ahead' ? 0 : 1
  return typeof computed === 'number' && computed >= least ? { value: computed } : null
}
