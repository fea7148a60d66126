import type { ResumeFontSettings, ResumeTypography } from '@/web/model/resume/metadata'
import type { ResumeFontWeight } from '@/web/model/resume/style-rules'
import {
  type ScriptKey,
  aliasOf,
  findFont,
  findWebFont,
  fontFile,
  generalFallback,
  isStandardFont,
  scriptFallbackFonts,
} from './catalog'
import { localeScript } from './scripts'

interface ResolvedText extends Omit<ResumeFontSettings, 'fontFamily'> {
  /** With fallback families, the family and these in the order in which they are tried. */
  fontFamily: string | string[]
}

export interface ResolvedTypography extends Omit<ResumeTypography, 'body' | 'heading'> {
  body: ResolvedText
  heading: ResolvedText
  /** Of bold words in the body. */
  boldWeight: ResumeFontWeight
}

/** One face that the layout engine needs. */
export interface PlannedFont {
  family: string
  weight: number
  italic: boolean
  /** The file's address. */
  src: string
}

interface FontPlan {
  typography: ResolvedTypography
  fonts: PlannedFont[]
}

interface Face {
  family: string
  weights: ResumeFontWeight[]
}

/** Settles which families and weights a résumé is printed with, fallbacks for its scripts included. */
export function planResumeFonts(
  typography: ResumeTypography,
  locale: string,
  hasCjk = false,
  scripts: ReadonlySet<ScriptKey> = new Set(),
): FontPlan {
  const body = resolveFace(typography.body)
  const heading = resolveFace(typography.heading)
  const needed = new Set<ScriptKey>()
  const ofLocale = localeScript(locale)
  if (ofLocale) needed.add(ofLocale)
  for (const script of scripts) needed.add(script)
  if (hasCjk) needed.add('han-simplified')
  const bodyFallbacks = fallbackFamilies(body.family, needed)
  const headingFallbacks = fallbackFamilies(heading.family, needed)

  const plan = new Plan()
  for (const italic of [false, true]) {
    plan.add(
      body.family,
      [...weightRange(body.weights), boldWeight(body.family, body.weights)],
      italic,
    )
    plan.add(heading.family, weightRange(heading.weights), italic)
  }
  const alike = bodyFallbacks.join() === headingFallbacks.join()
  const users = alike
    ? [{ families: bodyFallbacks, faces: [body, heading] }]
    : [
        { families: bodyFallbacks, faces: [body] },
        { families: headingFallbacks, faces: [heading] },
      ]
  for (const { families, faces } of users) {
    for (const family of families) {
      const bold = boldWeight(family, faces[0]?.weights ?? [])
      const weights = [...faces.flatMap((face) => weightRange(face.weights)), bold]
      for (const italic of [false, true]) plan.add(family, weights, italic)
    }
  }
  const resolved = (text: ResumeFontSettings, face: Face, fallbacks: string[]): ResolvedText => ({
    ...text,
    fontFamily: fallbacks.length > 0 ? [face.family, ...fallbacks] : face.family,
    fontWeights: face.weights,
  })
  return {
    typography: {
      ...typography,
      body: resolved(typography.body, body, bodyFallbacks),
      heading: resolved(typography.heading, heading, headingFallbacks),
      boldWeight: boldWeight(body.family, body.weights) ?? '700',
    },
    fonts: plan.fonts,
  }
}

class Plan {
  readonly fonts: PlannedFont[] = []
  readonly #planned = new Set<string>()

  add(family: string, weights: readonly (number | string | undefined)[], italic: boolean) {
    if (isStandardFont(family)) return
    for (const asked of weights) {
      if (asked === undefined) continue
      const weight = Number(asked)
      const face = `${family} ${weight} ${italic}`
      const src = fontFile(family, String(weight), italic)
      if (!src || this.#planned.has(face)) continue
      this.#planned.add(face)
      this.fonts.push({ family, weight, italic, src })
    }
  }
}

const DEFAULT_FAMILY = 'IBM Plex Serif'

function resolveFace({ fontFamily, fontWeights }: ResumeFontSettings): Face {
  const family = findFont(fontFamily) ? (aliasOf(fontFamily) ?? fontFamily) : DEFAULT_FAMILY
  return { family, weights: resolveWeights(family, fontWeights) }
}

const byNumber = (a: string, b: string) => Number(a) - Number(b)

/** The asked weights when the family has them all, else the two that come nearest to a text's needs. */
export function resolveWeights(
  family: string,
  asked: readonly ResumeFontWeight[],
): ResumeFontWeight[] {
  const valid = [...new Set(asked)].toSorted(byNumber)
  const own = findFont(family)?.weights ?? []
  if (own.length === 0) return valid.length > 0 ? valid : ['400', '700']
  if (valid.length > 0 && valid.every((weight) => own.includes(weight))) return valid
  const common = (['400', '700', '600', '500'] as const).filter((weight) => own.includes(weight))
  if (common.length >= 2) return common.slice(0, 2).toSorted(byNumber)
  const [only] = common
  if (only === undefined) return own.slice(0, 2)
  const second =
    own.find((weight) => Number(weight) > Number(only)) ?? own.find((weight) => weight !== only)
  return [only, ...(second ? [second] : [])].toSorted(byNumber)
}

/** The lightest and the heaviest; a single weight is joined by bold. */
function weightRange(weights: readonly ResumeFontWeight[]): [number, number] {
  if (weights.length === 0) return [400, 700]
  const numbers = weights.map(Number)
  const lowest = Math.min(...numbers)
  const highest = Math.max(...numbers)
  return [lowest, highest > lowest ? highest : 700]
}

export function boldWeight(
  family: string,
  asked: readonly ResumeFontWeight[],
): ResumeFontWeight | undefined {
  const own = findFont(family)?.weights ?? []
  const heaviest = (weights: readonly ResumeFontWeight[], least: number) =>
    weights.findLast((weight) => Number(weight) >= least)
  return (
    heaviest(
      own.filter((weight) => asked.includes(weight)),
      700,
    ) ?? (own.includes('700') ? '700' : heaviest(own, 600))
  )
}

function fallbackFamilies(family: string, scripts: ReadonlySet<ScriptKey>): string[] {
  const category = findFont(family)?.category
  const column = category === 'serif' ? 0 : 1
  const wanted = [
    ...[...scripts].map((script) => scriptFallbackFonts[script][column]),
    generalFallback(category),
  ]
  return [...new Set<string>(wanted)].filter((name) => name !== family && findWebFont(name))
}
