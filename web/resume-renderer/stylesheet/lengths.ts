import { semanticCssLimits } from './limits'

export const NUMBER = String.raw`[+-]?(?:\d+(?:\.\d+)?|\.\d+)(?:e[+-]?\d+)?`
const POINTS: Record<string, number> = {
  '': 1,
  pt: 1,
  px: 0.75,
  in: 72,
  mm: 72 / 25.4,
  cm: 72 / 2.54,
}

const plainNumber = new RegExp(`^${NUMBER}$`, 'i')
const length = new RegExp(String.raw`^(${NUMBER})\s*(pt|px|in|mm|cm|%|em|rem)?$`, 'i')
const writtenLength = new RegExp(`^${NUMBER}(?:pt|px|in|mm|cm|%|em|rem)?$`, 'i')

export const isPlainNumber = (text: string): boolean => plainNumber.test(text)
/** The unit stands directly after the number, if there is one. */
export const isWrittenLength = (text: string): boolean => writtenLength.test(text)

/** All in points. */
export interface FontSizes {
  own: number
  parent: number
  body: number
}

/** Points, or a percentage as text; null for what is no length. */
export function resolveLength(
  text: string,
  property: string,
  { own, parent, body }: FontSizes,
): number | string | null {
  const [, digits, unit = ''] = length.exec(text.trim()) ?? []
  const value = Number(digits)
  if (digits === undefined || !Number.isFinite(value)) return null
  const isFontSize = property === 'font-size'
  switch (unit.toLowerCase()) {
    case 'em':
      return value * (isFontSize ? parent : own)
    case 'rem':
      return value * body
    case '%':
      return isFontSize ? (value / 100) * parent : `${digits}%`
    default:
      return value * (POINTS[unit.toLowerCase()] ?? 1)
  }
}

const absolute = new RegExp(
  String.raw`(?<=^|[\s,(])(${NUMBER})\s*(pt|px|in|mm|cm)(?=$|[\s,)])`,
  'gi',
)

/** Every length in a value that needs no context, in points. */
export const absoluteLengths = (text: string): number[] =>
  [...text.matchAll(absolute)].map(
    ([, digits, unit = '']) => Number(digits) * (POINTS[unit.toLowerCase()] ?? 1),
  )

export const isWithinLimit = (points: number): boolean =>
  Number.isFinite(points) && Math.abs(points) <= semanticCssLimits.maxAbsoluteLengthPt
