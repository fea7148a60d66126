import type { ResumeDocument } from '@/web/model/resume/document'

/** A stored colour as colour fields take it: #rrggbb. */
export function hexColor(color: string): string {
  if (color.startsWith('#')) return color.slice(0, 7)
  const parts = color.match(/[\d.]+/g)?.slice(0, 3) ?? []
  if (parts.length < 3) return '#000000'
  const digits = parts.map((part) => {
    const value = Math.min(255, Math.round(Number(part) || 0))
    return value.toString(16).padStart(2, '0')
  })
  return `#${digits.join('')}`
}

export type HeadingBorder = 'default' | 'none' | 'thin' | 'thick'

const borderWidths = { none: 0, thin: 0.5, thick: 1.5 } as const

const BORDER = /^section-heading \{ border-bottom-width: ([\d.]+)pt;/

/** Empty for a stylesheet of another origin. */
export function headingBorderOf({ metadata }: ResumeDocument): HeadingBorder | undefined {
  if (!metadata.stylesheet) return 'default'
  const width = Number(BORDER.exec(metadata.stylesheet.source.text)?.[1] ?? Number.NaN)
  return (['none', 'thin', 'thick'] as const).find((border) => borderWidths[border] === width)
}

/** The colour is the template's, which knows its grounds; its own border needs no stylesheet. */
export function setHeadingBorder({ metadata }: ResumeDocument, border: HeadingBorder): void {
  if (border === 'default') {
    delete metadata.stylesheet
    return
  }
  const width = `border-bottom-width: ${borderWidths[border]}pt`
  const text = `section-heading { ${width}; border-bottom-style: solid; }`
  metadata.stylesheet = { mode: 'semantic', source: { languageVersion: 1, text } }
}

export const densities = [
  { value: 'tight', label: '紧凑', fontSize: 9, lineHeight: 1.35 },
  { value: 'usual', label: '标准', fontSize: 10, lineHeight: 1.5 },
  { value: 'loose', label: '宽松', fontSize: 11, lineHeight: 1.7 },
] as const
/** Empty for sizes of the user's own. */
export type Density = (typeof densities)[number]['value'] | ''

export const densityOf = (text: { fontSize: number; lineHeight: number }): Density =>
  densities.find(
    ({ fontSize, lineHeight }) => fontSize === text.fontSize && lineHeight === text.lineHeight,
  )?.value ?? ''

export function setDensity({ metadata }: ResumeDocument, density: Density): void {
  const chosen = densities.find(({ value }) => value === density)
  if (!chosen) return
  const { fontSize, lineHeight } = chosen
  Object.assign(metadata.typography.body, { fontSize, lineHeight })
}
