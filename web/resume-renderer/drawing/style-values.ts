import { type Rgb, colorWithAlpha, hexColor, normalizeColor } from './colors'
import {
  COLOR_PROPERTIES,
  KEYWORDS,
  LENGTH_PROPERTIES,
  NUMBER_PROPERTIES,
  PERCENTAGE_PROPERTIES,
  RADIUS_PROPERTIES,
  type Style,
} from './style'

type Keyword = { -readonly [K in keyof typeof KEYWORDS]?: (typeof KEYWORDS)[K][number] }

/** A style as the layout engine takes it: points, percentages where it knows them, flat colours. */
export type EngineStyle = { [K in (typeof COLOR_PROPERTIES)[number]]?: string } & {
  [K in (typeof LENGTH_PROPERTIES)[number]]?: number | string
} & { [K in (typeof NUMBER_PROPERTIES)[number]]?: number } & Keyword & {
    fontFamily?: string
    fontSize?: number
    fontWeight?: number
    lineHeight?: number
    textDecoration?: 'none' | 'underline' | 'line-through'
    textTransform?: 'none' | 'uppercase' | 'lowercase' | 'capitalize'
    border?: string
    borderTop?: string
    borderRight?: string
    borderBottom?: string
    borderLeft?: string
    transform?: string
    transformOrigin?: string
    lang?: string
    objectFit?: string
    wrap?: boolean
    breakBefore?: boolean
  }

export interface LengthContext {
  fontSize: number
  pageWidth?: number
  pageHeight?: number
}

export interface ConvertedStyle {
  style: EngineStyle
  /** Properties that the engine can't take, in the order met. */
  dropped: string[]
  hidden: boolean
}

const FONT_WEIGHTS = new Map([
  ['thin', 100],
  ['hairline', 100],
  ['ultralight', 200],
  ['extralight', 200],
  ['light', 300],
  ['normal', 400],
  ['regular', 400],
  ['medium', 500],
  ['semibold', 600],
  ['demibold', 600],
  ['bold', 700],
  ['ultrabold', 800],
  ['extrabold', 800],
  ['heavy', 900],
  ['black', 900],
])

const KEYWORD_ALIASES = new Map([
  ['start', 'flex-start'],
  ['end', 'flex-end'],
  ['block', 'flex'],
])

const CASCADE_WORDS = new Set(['initial', 'inherit', 'unset', 'revert', 'revert-layer'])
const colors = new Set<string>(COLOR_PROPERTIES)
const lengths = new Set<string>(LENGTH_PROPERTIES)
const percentages = new Set<string>(PERCENTAGE_PROPERTIES)
const radii = new Set<string>(RADIUS_PROPERTIES)
const numbers = new Set<string>(NUMBER_PROPERTIES)

/** Points per unit. A pixel is a point here; the stylesheet language has made its own of them before. */
const POINTS: Record<string, number> = { in: 72, mm: 72 / 25.4, cm: 72 / 2.54, pt: 1, px: 1, '': 1 }

export function toPoints(value: unknown, context: LengthContext): number | string | undefined {
  if (typeof value === 'number') return value
  if (typeof value !== 'string') return undefined
  const text = value.trim()
  if (text.endsWith('%')) return text
  const length = /^(-?(?:\d+(?:\.\d*)?|\.\d+))(pt|px|in|mm|cm|em|rem|vw|vh)?$/.exec(text)
  if (!length) return undefined
  const number = Number(length[1])
  const unit = length[2] ?? ''
  if (unit === 'em' || unit === 'rem') return number * context.fontSize
  if (unit === 'vw') return share(number, context.pageWidth)
  if (unit === 'vh') return share(number, context.pageHeight)
  return number * (POINTS[unit] ?? 1)
}

const share = (percent: number, whole: number | undefined) =>
  whole === undefined ? undefined : (percent * whole) / 100

/** `undefined` drops a property with a report, `SKIPPED` without one. */
const SKIPPED = Symbol('skipped')
type Converted = string | number | typeof SKIPPED | undefined

export function convertStyleValues(record: Style, inherited: LengthContext): ConvertedStyle {
  const style: Record<string, unknown> = {}
  const dropped: string[] = []
  const fontSize = toPoints(record.fontSize, inherited)
  const context = {
    ...inherited,
    fontSize: typeof fontSize === 'number' ? fontSize : inherited.fontSize,
  }
  for (const [property, value] of Object.entries(record)) {
    if (isUnset(property, value)) continue
    const converted =
      property === 'fontSize'
        ? typeof fontSize === 'number'
          ? fontSize
          : SKIPPED
        : convertValue(property, value, context, record)
    if (converted === undefined) dropped.push(property)
    else if (converted !== SKIPPED) style[property] = converted
  }
  return { style, dropped, hidden: record.display === 'none' }
}

function isUnset(property: string, value: unknown) {
  return (
    value === undefined ||
    value === null ||
    value === '' ||
    property.startsWith('@media') ||
    (property === 'display' && value === 'none') ||
    (typeof value === 'string' && CASCADE_WORDS.has(value))
  )
}

function convertValue(
  property: string,
  value: unknown,
  context: LengthContext,
  record: Style,
): Converted {
  if (colors.has(property)) return normalizeColor(value)
  if (lengths.has(property)) return convertLength(property, value, context, record)
  if (numbers.has(property)) return finite(Number(value))
  if (Object.hasOwn(KEYWORDS, property)) {
    return convertKeyword(property as keyof typeof KEYWORDS, value)
  }
  return Object.hasOwn(CONVERTERS, property) ? CONVERTERS[property]?.(value, context) : undefined
}

const CONVERTERS: Record<string, (value: unknown, context: LengthContext) => Converted> = {
  fontFamily: (value) => {
    const names = (Array.isArray(value) ? value : [value]).filter(
      (name): name is string => typeof name === 'string' && name !== '',
    )
    const known = names.map((name) => (name === 'Times-Roman' ? 'Times' : name))
    return known.length > 0 ? known.join(', ') : SKIPPED
  },
  fontWeight: (value) => finite(Number(value)) ?? FONT_WEIGHTS.get(String(value).toLowerCase()),
  lineHeight: (value, context) => {
    const multiplier = finite(Number(value))
    if (multiplier !== undefined) return multiplier
    const length = toPoints(value, context)
    if (typeof length === 'string') return finite(Number.parseFloat(length) / 100)
    return length !== undefined && context.fontSize > 0 ? length / context.fontSize : undefined
  },
  textDecoration: (value) =>
    String(value)
      .split(/\s+/)
      .find((word) => ['none', 'underline', 'line-through'].includes(word)) ?? SKIPPED,
  textTransform: (value) => {
    if (value === 'upperfirst') return 'capitalize'
    return ['none', 'uppercase', 'lowercase', 'capitalize'].find((known) => known === value)
  },
  transform: (value) => {
    const text = String(value)
    const rotations = [...text.matchAll(/rotate\w*\(\s*([^)]*?)\s*\)/gi)]
    if (rotations.length === 0) return text
    return rotations.every(([, angle = '']) => Number.parseFloat(angle) === 0) ? SKIPPED : undefined
  },
  transformOrigin: String,
  lang: String,
  objectFit: String,
  border: String,
  borderTop: String,
  borderRight: String,
  borderBottom: String,
  borderLeft: String,
  borderStyle: solidOnly,
  borderTopStyle: solidOnly,
  borderRightStyle: solidOnly,
  borderBottomStyle: solidOnly,
  borderLeftStyle: solidOnly,
  // Pictures draw their own shadows.
  shadowColor: () => SKIPPED,
  shadowWidth: () => SKIPPED,
}

function solidOnly(value: unknown): Converted {
  return value === 'solid' ? SKIPPED : undefined
}

function convertLength(
  property: string,
  value: unknown,
  context: LengthContext,
  record: Style,
): Converted {
  if (value === 'auto') return property.startsWith('margin') ? value : SKIPPED
  const texts = typeof value === 'string' ? value.trim().split(/\s+/) : []
  if (texts.length > 1) {
    const parts = texts.map((text) => convertLength(property, text, context, record))
    return parts.every((part) => typeof part === 'number') ? parts.join(' ') : undefined
  }
  const length = toPoints(value, context)
  if (typeof length !== 'string' || percentages.has(property)) return length
  if (!radii.has(property)) return undefined
  const sides = [toPoints(record.width, context), toPoints(record.height, context)]
  if (!sides.every((side) => typeof side === 'number')) return undefined
  return (Number.parseFloat(length) / 100) * Math.min(...sides)
}

function convertKeyword(property: keyof typeof KEYWORDS, value: unknown): Converted {
  const word = String(value).trim()
  if (property === 'alignSelf' && word === 'auto') return SKIPPED
  const known = KEYWORD_ALIASES.get(word) ?? word
  return KEYWORDS[property].find((accepted) => accepted === known)
}

const finite = (number: number) => (Number.isFinite(number) ? number : undefined)

const BACKGROUND_FIRST = new Set(['backgroundColor' as const, ...COLOR_PROPERTIES])

/** The engine draws translucent colours wrongly, so they are mixed with what lies behind them. */
export function flattenTranslucentColors(
  style: EngineStyle,
  backdrop: Rgb,
): { style: EngineStyle; backdrop: Rgb } {
  const flat = { ...style }
  let behind = backdrop
  for (const property of BACKGROUND_FIRST) {
    const value = flat[property]
    const color = value === undefined ? undefined : colorWithAlpha(value)
    if (!color) continue
    // Without a colour the engine draws a border in black.
    if (color.alpha <= 0 && !property.startsWith('border')) {
      delete flat[property]
      continue
    }
    const mixed = mix(color, color.alpha, behind)
    if (color.alpha < 1) flat[property] = hexColor(mixed)
    if (property === 'backgroundColor') behind = mixed
  }
  return { style: flat, backdrop: behind }
}

function mix(color: Rgb, alpha: number, behind: Rgb): Rgb {
  if (alpha >= 1) return { red: color.red, green: color.green, blue: color.blue }
  const over = (part: keyof Rgb) => color[part] * alpha + behind[part] * (1 - alpha)
  return { red: over('red'), green: over('green'), blue: over('blue') }
}
