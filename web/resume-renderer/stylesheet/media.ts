import { splitOutside } from './css-text'
import type { Finding } from './findings'
import { isWithinLimit, NUMBER, resolveLength } from './lengths'
import { semanticCssLimits } from './limits'
import type { PageSize } from './system-variables'

type MediaFeature =
  | { orientation: 'portrait' | 'landscape' }
  | { dimension: 'width' | 'height'; comparison: 'min' | 'max' | 'equal'; value: string }
/** Holds when all its features do. */
export type MediaQuery = readonly MediaFeature[]

const invalid: Finding = [
  'INVALID_MEDIA_QUERY',
  'Semantic CSS media queries support only width, height, and orientation.',
]
const tooMany: Finding = [
  'RESOURCE_LIMIT',
  'The media query list exceeds the Semantic CSS branch limit.',
]

const orientation = /^\(\s*orientation\s*:\s*(portrait|landscape)\s*\)$/i
const dimension = new RegExp(
  String.raw`^\(\s*(?:(min|max)-)?(width|height)\s*:\s*(${NUMBER}(?:pt|px|in|mm|cm|em|rem)?)\s*\)$`,
  'i',
)
/** What em and rem come to doesn't matter for the limit. */
const anySize = { own: 1, parent: 1, body: 1 }

function parseFeature(text: string): MediaFeature | null {
  const turned = orientation.exec(text)?.[1]?.toLowerCase()
  if (turned) return { orientation: turned as 'portrait' | 'landscape' }
  const [, bound, name, value] = dimension.exec(text) ?? []
  if (!name || !value || !isWithinLimit(Number(resolveLength(value, name, anySize)))) return null
  return {
    dimension: name.toLowerCase() as 'width' | 'height',
    comparison: (bound?.toLowerCase() ?? 'equal') as 'min' | 'max' | 'equal',
    value,
  }
}

/** The list of an `@media`; null after telling what is wrong with it. */
export function parseMediaQueryList(
  text: string,
  tell: (finding: Finding) => void,
): MediaQuery[] | null {
  const queries = splitOutside(text, /,/y)
  if (queries.length > semanticCssLimits.maxRules) {
    tell(tooMany)
    return null
  }
  const parsed = queries.map((query) =>
    splitOutside(query.trim(), /\s+and\s+/iy).map((feature) => parseFeature(feature.trim())),
  )
  if (parsed.some((features) => features.includes(null))) {
    tell(invalid)
    return null
  }
  return parsed as MediaQuery[]
}

/** Both lists must hold; null when that makes too many queries. */
export function combineMedia(
  outer: readonly MediaQuery[],
  inner: readonly MediaQuery[],
): MediaQuery[] | null {
  if (inner.length > Math.floor(semanticCssLimits.maxRules / Math.max(1, outer.length))) return null
  if (outer.length === 0) return [...inner]
  return outer.flatMap((one) => inner.map((other) => [...one, ...other]))
}

export function mediaHolds(
  queries: readonly MediaQuery[],
  page: PageSize,
  bodyFontSize: number,
): boolean {
  const sizes = { own: bodyFontSize, parent: bodyFontSize, body: bodyFontSize }
  const holds = (feature: MediaFeature) => {
    if ('orientation' in feature) {
      return (feature.orientation === 'landscape') === page.width > page.height
    }
    const actual = page[feature.dimension]
    const wanted = Number(resolveLength(feature.value, feature.dimension, sizes))
    if (feature.comparison === 'min') return actual >= wanted
    return feature.comparison === 'max' ? actual <= wanted : actual === wanted
  }
  return queries.length === 0 || queries.some((features) => features.every(holds))
}
