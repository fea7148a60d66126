import type { ResumeFontWeight } from '@/web/model/resume/style-rules'
import { LOCAL_FONTS, LOCAL_FONTS_PATH, localFontName, packagedFont } from './local-fonts'
import rareRegular from './rare/rare-400.ttf?url'
import rareBold from './rare/rare-700.ttf?url'
import families from './web-fonts.json'

export type FontCategory = 'sans-serif' | 'serif' | 'display' | 'monospace' | 'handwriting'

export interface FontCatalogEntry {
  /** Standard fonts are built into every PDF reader: there is nothing to load. */
  type: 'web' | 'standard'
  category: FontCategory
  family: string
  /** Ascending. */
  weights: ResumeFontWeight[]
  /** Shows the family; also drawn with when no file fits a weight. */
  preview?: string
  /** Address by variant: "400", "700italic". */
  files?: Record<string, string>
}

/** Where packages of font files are served by their names and paths. */
const PACKAGES = (
  (import.meta.env.VITE_RESUME_FONTS as string | undefined) || 'https://cdn.jsdelivr.net/npm'
).replace(/\/$/, '')

const COMPUTER_MODERN: Record<string, string> = {
  Bright: 'bright',
  Concrete: 'concrete',
  Sans: 'sans-serif',
  Serif: 'serif',
  Typewriter: 'typewriter-text',
}

/** The families that a résumé may name, the most used first. */
export const webFontCatalog: readonly FontCatalogEntry[] = Object.entries(families).map(
  ([family, [category, upright = '', italic = '']]) => {
    const weights = Array.from(upright, (digit) => `${digit}00` as ResumeFontWeight)
    const variants = [...weights, ...Array.from(italic, (digit) => `${digit}00italic`)]
    const files = Object.fromEntries(
      variants.map((variant) => [variant, fontAddress(family, variant)]),
    )
    const preview = files['400'] ?? Object.values(files)[0]
    return { type: 'web', category: category as FontCategory, family, weights, preview, files }
  },
)

function fontAddress(family: string, variant: string) {
  const local = localFontName(family, variant)
  if (Object.hasOwn(LOCAL_FONTS, local)) return `${LOCAL_FONTS_PATH}${local}`
  const modern = /^Computer Modern (.+)$/.exec(family)?.[1]
  return modern
    ? `${PACKAGES}/computer-modern/fonts/${computerModernFile(modern, variant)}`
    : `${PACKAGES}/@expo-google-fonts/${packagedFont(family, variant)}`
}

/** Its packages call the regular weight 500. */
function computerModernFile(family: string, variant: string) {
  const weight = variant.startsWith('4') ? 500 : 700
  const slope = variant.endsWith('italic') ? 'italic' : 'roman'
  return `cmu-${COMPUTER_MODERN[family]}-${weight}-${slope}.ttf`
}

export const standardPdfFonts: readonly FontCatalogEntry[] = [
  { type: 'standard', family: 'Helvetica', category: 'sans-serif', weights: ['400', '700'] },
  { type: 'standard', family: 'Courier', category: 'monospace', weights: ['400', '700'] },
  { type: 'standard', family: 'Times-Roman', category: 'serif', weights: ['400', '700'] },
]

/** What office documents name, and what it is drawn with here. */
export const fontFamilyAliases: Readonly<Record<string, string>> = {
  Arial: 'Arimo',
  Cambria: 'Tinos',
  Calibri: 'Carlito',
  Garamond: 'EB Garamond',
  'Times New Roman': 'Times-Roman',
}

/** Letters of names that the Chinese fonts lack, cut out of Noto Sans JP. Nobody chooses it. */
const rareLetters: FontCatalogEntry = {
  type: 'web',
  category: 'sans-serif',
  family: 'Rare Letters',
  weights: ['400', '700'],
  preview: rareRegular,
  files: { 400: rareRegular, 700: rareBold },
}

const webFonts = new Map([...webFontCatalog, rareLetters].map((entry) => [entry.family, entry]))
const standardFonts = new Map(
  standardPdfFonts
    .filter(({ family }) => !webFonts.has(family))
    .map((entry) => [entry.family, entry]),
)

export const findWebFont = (family: string) => webFonts.get(family)

export const isStandardFont = (family: string) => standardFonts.has(family)

export const aliasOf = (family: string): string | undefined =>
  Object.hasOwn(fontFamilyAliases, family) ? fontFamilyAliases[family] : undefined

/** The family's entry, or that of the family it is drawn with. */
export function findFont(family: string): FontCatalogEntry | undefined {
  const find = (name: string) => standardFonts.get(name) ?? webFonts.get(name)
  return find(family) ?? find(aliasOf(family) ?? '')
}

/** The file of a face; the upright one stands in for a family without italics. */
export function fontFile(family: string, weight = '400', italic = false): string | undefined {
  const entry = webFonts.get(family)
  if (!entry) return undefined
  return (
    (italic ? entry.files?.[`${weight}italic`] : undefined) ??
    entry.files?.[weight] ??
    entry.preview
  )
}

export type ScriptKey = keyof typeof scriptFallbackFonts

/** The family added for a script: beside a serif family, and beside any other. */
export const scriptFallbackFonts = {
  hangul: ['Noto Serif KR', 'Noto Sans KR'],
  kana: ['Noto Serif JP', 'Noto Sans JP'],
  'han-traditional': ['Noto Serif TC', 'Noto Sans TC'],
  'han-simplified': ['Noto Serif SC', 'Noto Sans SC'],
  'han-rare': ['Rare Letters', 'Rare Letters'],
  arabic: ['Noto Naskh Arabic', 'Noto Sans Arabic'],
  hebrew: ['Noto Sans Hebrew', 'Noto Sans Hebrew'],
  thai: ['Noto Sans Thai', 'Noto Sans Thai'],
  emoji: ['Noto Emoji', 'Noto Emoji'],
} as const

export const generalFallback = (category: FontCategory | undefined) =>
  category === 'serif' ? 'Noto Serif' : 'Noto Sans'
