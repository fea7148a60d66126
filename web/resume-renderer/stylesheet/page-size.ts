import { isWithinLimit, resolveLength } from './lengths'

export type AuthoredPageSize = 'A4' | 'LETTER' | { width: number; height?: number }

export const A4 = { width: 595.28, height: 841.89 }
export const LETTER = { width: 612, height: 792 }

/** A width alone leaves the height to the content. */
export function parsePageSize(value: string, bodyFontSize: number): AuthoredPageSize | null {
  const name = value.trim().toUpperCase()
  if (name === 'A4' || name === 'LETTER') return name
  const sizes = { own: bodyFontSize, parent: bodyFontSize, body: bodyFontSize }
  const lengths = value
    .trim()
    .split(/\s+/)
    .map((word) => resolveLength(word, 'size', sizes))
  const isSide = (side: number | string | null) =>
    typeof side === 'number' && side > 0 && isWithinLimit(side)
  if (lengths.length > 2 || !lengths.every(isSide)) return null
  const [width, height] = lengths as number[]
  return height === undefined ? { width: width! } : { width: width!, height }
}
