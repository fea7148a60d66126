import { parseRgbColor, toHexColor } from '@/web/resume-renderer/drawing/colors'

/** A tint of a design colour; opaque when the colour can't be read. */
export function withAlpha(color: string, factor: number): string {
  const parsed = parseRgbColor(color)
  if (!parsed) return toHexColor(color)
  const { red, green, blue, alpha } = parsed
  return `rgba(${red}, ${green}, ${blue}, ${Math.min(1, Math.max(0, alpha * factor))})`
}
