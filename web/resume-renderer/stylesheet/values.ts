import { decodeEscapes } from './css-text'
import type { Finding } from './findings'
import { absoluteLengths, isWithinLimit, isWrittenLength } from './lengths'
import { isKeywordOf, lengthProperties } from './property-catalogue'

export const isWideKeyword = (value: string): boolean => /^(?:inherit|initial)$/i.test(value)
export const hasVariable = (value: string): boolean =>
  /(?<![\w-])var\s*\(/i.test(decodeEscapes(value))
export const hasAddress = (value: string): boolean => /(?<![\w-])url\s*\(/i.test(value)

const lengthWords = /^(?:auto|none|normal|max-content|min-content|fit-content|thin|medium|thick)$/i
export const isLengthWord = (value: string): boolean => lengthWords.test(value)

const integers = ['order', 'orphans', 'widows', 'z-index', 'max-lines']
export const numberProperties = ['opacity', 'flex-grow', 'flex-shrink', ...integers]

/** What the catalogue's keywords settle alone. */
const keywordRules: Record<string, string> = {
  display: 'display supports flex or none.',
  direction: 'direction supports ltr or rtl.',
  'break-before': 'break-before supports auto or page.',
  'break-inside': 'break-inside supports auto or avoid.',
  '-resume-fixed': '-resume-fixed requires a boolean.',
}

/** Null for an acceptable value of a longhand, else what is wrong with it. */
export function validateDeclarationValue(property: string, text: string): string | null {
  const value = text.trim()
  if (value === '') return 'Values cannot be empty.'
  if (isWideKeyword(value) || hasVariable(value)) return null
  if (lengthProperties.has(property)) {
    if (!isWrittenLength(value) && !isLengthWord(value)) {
      return `${property} requires a supported PDF length.`
    }
    const isNegative = property === 'font-size' && Number.parseFloat(value) < 0
    return isNegative ? 'font-size cannot be negative.' : null
  }
  if (property === 'size') {
    const words = value.split(/\s+/)
    const isSize = isKeywordOf('size', value) || (words.length <= 2 && words.every(isWrittenLength))
    return isSize ? null : 'size requires A4, letter, or one or two PDF lengths.'
  }
  if (/^border-(?:\w+-)?style$/.test(property)) {
    return isKeywordOf(property, value) ? null : 'border styles support dotted, dashed, or solid.'
  }
  const rule = keywordRules[property]
  if (rule) return isKeywordOf(property, value) ? null : rule
  if (integers.includes(property)) {
    return /^[+-]?\d+$/.test(value) ? null : `${property} requires an integer.`
  }
  if (numberProperties.includes(property)) {
    const number = Number(value)
    if (!Number.isFinite(number)) return `${property} requires a finite number.`
    const isOpacity = property === 'opacity' && (number < 0 || number > 1)
    return isOpacity ? 'opacity must be between 0 and 1.' : null
  }
  if (property === 'line-height') {
    const isHeight = isWrittenLength(value) || isKeywordOf(property, value)
    return isHeight ? null : 'line-height requires a number or PDF length.'
  }
  return null
}

export const extremeFontSize: Finding = [
  'EXTREME_VALUE',
  'This font size is renderable but unusually extreme.',
]
export const isExtremeFontSize = (points: number): boolean => points < 4 || points > 72

export const outsideResource: Finding = [
  'FORBIDDEN_CSS_VALUE',
  'External CSS resources are not supported.',
]

/** Looks for addresses and for lengths that no page has; custom properties are looked at, too. */
export function checkValueResources(property: string, text: string): Finding[] {
  const value = decodeEscapes(text).toLowerCase()
  if (property === 'src' || hasAddress(value)) return [outsideResource]
  const lengths = absoluteLengths(value)
  if (!lengths.every(isWithinLimit)) {
    const message = 'Absolute lengths must be finite and within the Semantic CSS limit.'
    return [['INVALID_VALUE', message]]
  }
  if (property !== 'font-size') return []
  return lengths.filter(isExtremeFontSize).map(() => extremeFontSize)
}
