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

export const densities = [
  { label: '紧凑', fontSize: 9, lineHeight: 1.35 },
  { label: '标准', fontSize: 10, lineHeight: 1.5 },
  { label: '宽松', fontSize: 11, lineHeight: 1.7 },
] as const
