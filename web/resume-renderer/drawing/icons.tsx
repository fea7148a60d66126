import { colorWithAlpha, hexColor, normalizeColor } from './colors'
import { Svg } from './primitives'
import { type StyleList, mergeStyle } from './style'

let icons: Readonly<Record<string, string>> = {}
let loading: Promise<void> | undefined

/** Icons are drawn at once, so whoever draws waits for this first. It loads once. */
export function loadIconSet(): Promise<void> {
  loading ??= loadIcons()
  return loading
}

async function loadIcons() {
  icons = (await import('virtual:resume-icons')).default
}

interface IconGlyphProps {
  /** As résumé documents store it: "graduation-cap". */
  name: string
  size?: number
  color?: string
  opacity?: number | string
  display?: string
  style?: StyleList
}

export function IconGlyph(props: IconGlyphProps) {
  const { name, size = 16, color = 'currentColor', display } = props
  const markup = Object.hasOwn(icons, name) ? icons[name] : undefined
  if (markup === undefined || display === 'none') return null
  const { opacity: styled, ...style } = mergeStyle(props.style)
  const fill = fillOf(color === 'currentColor' ? (style.color ?? '#000000') : color)
  const alpha = fill.alpha * finite(props.opacity ?? styled ?? 1)
  const attributes = `fill="${fill.color}"${alpha < 1 ? ` fill-opacity="${alpha}"` : ''}`
  return (
    <Svg
      viewBox="0 0 256 256"
      width={size}
      height={size}
      content={markup.replaceAll('<path ', `<path ${attributes} `)}
      style={style}
    />
  )
}

function fillOf(value: string) {
  const color = colorWithAlpha(normalizeColor(value) ?? '#000000')
  return color ? { color: hexColor(color), alpha: color.alpha } : { color: '#000000', alpha: 1 }
}

function finite(value: number | string) {
  const number = Number(value)
  return Number.isFinite(number) ? number : 1
}
