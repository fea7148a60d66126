export interface Rgb {
  red: number
  green: number
  blue: number
}

export interface Rgba extends Rgb {
  alpha: number
}

const NAMED_COLORS: Record<string, string> = {
  transparent: 'rgba(0, 0, 0, 0)',
  black: '#000000',
  white: '#ffffff',
  gray: '#808080',
  grey: '#808080',
  silver: '#c0c0c0',
  red: '#ff0000',
  maroon: '#800000',
  orange: '#ffa500',
  yellow: '#ffff00',
  olive: '#808000',
  lime: '#00ff00',
  green: '#008000',
  teal: '#008080',
  aqua: '#00ffff',
  cyan: '#00ffff',
  blue: '#0000ff',
  navy: '#000080',
  fuchsia: '#ff00ff',
  magenta: '#ff00ff',
  purple: '#800080',
  pink: '#ffc0cb',
  brown: '#a52a2a',
  gold: '#ffd700',
  indigo: '#4b0082',
  violet: '#ee82ee',
  crimson: '#dc143c',
  coral: '#ff7f50',
  salmon: '#fa8072',
  tomato: '#ff6347',
  khaki: '#f0e68c',
  beige: '#f5f5dc',
  ivory: '#fffff0',
  lavender: '#e6e6fa',
  turquoise: '#40e0d0',
  tan: '#d2b48c',
  chocolate: '#d2691e',
  darkgray: '#a9a9a9',
  darkgrey: '#a9a9a9',
  lightgray: '#d3d3d3',
  lightgrey: '#d3d3d3',
  dimgray: '#696969',
  dimgrey: '#696969',
  whitesmoke: '#f5f5f5',
  gainsboro: '#dcdcdc',
  darkblue: '#00008b',
  darkgreen: '#006400',
  darkred: '#8b0000',
  slategray: '#708090',
  slategrey: '#708090',
  steelblue: '#4682b4',
  royalblue: '#4169e1',
  skyblue: '#87ceeb',
  lightblue: '#add8e6',
}

/** The colour as the layout engine reads it, or nothing when it can't. */
export function normalizeColor(value: unknown): string | undefined {
  if (typeof value !== 'string') return undefined
  const text = value.trim()
  if (/^#([\da-f]{3}|[\da-f]{6}|[\da-f]{8})$/i.test(text)) return text
  if (/^#[\da-f]{4}$/i.test(text)) return `#${doubled(text.slice(1))}`
  const parts = functionParts(text)
  if (!parts)
    return Object.hasOwn(NAMED_COLORS, text.toLowerCase())
      ? NAMED_COLORS[text.toLowerCase()]
      : undefined
  if (parts.length === 3) return `rgb(${parts.join(', ')})`
  return parts.length === 4 ? `rgba(${parts.join(', ')})` : undefined
}

/** Reads what `normalizeColor` writes. */
export function colorWithAlpha(color: string): Rgba | undefined {
  const hex = /^#([\da-f]+)$/i.exec(color)?.[1]
  if (hex) {
    const digits = hex.length < 6 ? doubled(hex) : hex
    const [red, green, blue, alpha = 255] = (digits.match(/../g) ?? []).map((pair) =>
      Number.parseInt(pair, 16),
    )
    if (red === undefined || green === undefined || blue === undefined) return undefined
    return { red, green, blue, alpha: alpha / 255 }
  }
  const numbers = /^rgba?\(([^)]*)\)$/i.exec(color)?.[1]?.split(',').map(Number)
  if (!numbers || numbers.length < 3 || numbers.some(Number.isNaN)) return undefined
  const [red = 0, green = 0, blue = 0, alpha = 1] = numbers
  return { red, green, blue, alpha }
}

/** The résumé's own design colours: whole components, hexadecimal with three or six digits. */
export function parseRgbColor(text: string): Rgba | undefined {
  const whole = /^\s*rgba?\(\s*(\d+)\s*,\s*(\d+)\s*,\s*(\d+)\s*(?:,\s*([\d.]+)\s*)?\)\s*$/i.exec(
    text,
  )
  if (whole) {
    const [red = 0, green = 0, blue = 0] = whole.slice(1, 4).map(Number)
    return { red, green, blue, alpha: whole[4] === undefined ? 1 : Number(whole[4]) }
  }
  const hex = text.trim()
  return /^#([\da-f]{3}|[\da-f]{6})$/i.test(hex) ? colorWithAlpha(hex) : undefined
}

/** A design colour as six hexadecimal digits, without its alpha. */
export function toHexColor(text: string, unreadable = '#000000'): string {
  const plain = parseRgbColor(text)
  if (plain) return hexColor(plain)
  const form = /rgba?\([^)]*\)/i.exec(text)?.[0]
  const color = form && colorWithAlpha(normalizeColor(form) ?? '')
  return color ? hexColor(color) : unreadable
}

export function hexColor({ red, green, blue }: Rgb): string {
  const pairs = [red, green, blue].map((part) =>
    Math.min(255, Math.max(0, Math.round(part)))
      .toString(16)
      .padStart(2, '0'),
  )
  return `#${pairs.join('')}`
}

function functionParts(text: string): string[] | undefined {
  const inside = /^rgba?\(([^)]*)\)$/i.exec(text)?.[1]
  if (inside === undefined) return undefined
  return inside
    .split(/[\s,/]+/)
    .filter((part) => part !== '')
    .map((part, index) => {
      if (!part.endsWith('%')) return part
      const share = Number.parseFloat(part) / 100
      return String(index < 3 ? share * 255 : share)
    })
}

const doubled = (digits: string) => digits.replaceAll(/./g, '$&$&')
