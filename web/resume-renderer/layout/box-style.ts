import type { EngineStyle } from '@/web/resume-renderer/drawing/style-values'

export interface Edges {
  top: number
  right: number
  bottom: number
  left: number
}

/** A number for all sides, or a text of one to four of them in the web's order. */
export function edges(value: number | string | undefined): Edges {
  const numbers = typeof value === 'string' ? value.trim().split(/\s+/).map(Number) : [value ?? 0]
  if (numbers.some((number) => !Number.isFinite(number))) return edges(0)
  const [top = 0, right = top, bottom = top, left = right] = numbers
  return { top, right, bottom, left }
}

export function paddingOf(style: EngineStyle): Edges {
  const all = edges(style.padding)
  const side = (...values: (number | string | undefined)[]) =>
    values.find((value) => typeof value === 'number')
  return {
    top: side(style.paddingTop, style.paddingVertical) ?? all.top,
    right: side(style.paddingRight, style.paddingHorizontal) ?? all.right,
    bottom: side(style.paddingBottom, style.paddingVertical) ?? all.bottom,
    left: side(style.paddingLeft, style.paddingHorizontal) ?? all.left,
  }
}

export function pick<Name extends keyof EngineStyle>(
  style: EngineStyle,
  names: readonly Name[],
): Pick<EngineStyle, Name> {
  const picked: EngineStyle = {}
  for (const name of names) if (style[name] !== undefined) picked[name] = style[name]
  return picked
}

export function without(style: EngineStyle, names: readonly (keyof EngineStyle)[]): EngineStyle {
  // Objects out of which something was deleted are slow to read.
  return Object.fromEntries(
    Object.entries(style).filter(([name]) => !names.includes(name as keyof EngineStyle)),
  )
}
