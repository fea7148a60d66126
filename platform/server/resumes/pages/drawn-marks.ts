import { PICTURE } from '@/platform/server/resumes/text-line'
import type { Drawing } from './drawing'
import type { PageText } from './page-text'
import { type Box, heightOf, widthOf } from './shapes'

/** Dots close to each other are a dotted line or tell how well something is known. */
const isOfRow = (dot: Box, dots: Box[]) =>
  dots.some((other) => {
    const distance = Math.hypot(other.x - dot.x, other.y - dot.y)
    return distance > 0.5 && distance < Math.max(widthOf(dot), widthOf(other)) * 3
  })

/** Browsers and editors draw the bullets of a list instead of writing them. */
export function drawnBullets({ dots }: Drawing, texts: PageText[]): PageText[] {
  const single = dots.filter((dot) => !isOfRow(dot, dots))
  return single.flatMap((dot) => {
    const middle = (dot.y + dot.bottom) / 2
    const width = widthOf(dot)
    const beside = texts.filter(({ y, size }) => middle < y + size * 0.1 && middle > y - size * 0.9)
    const gap = (text: PageText) => text.x - dot.end
    const next = beside
      .filter((text) => gap(text) > -1 && gap(text) < text.size * 2.5)
      .toSorted((a, b) => a.x - b.x)[0]
    if (!next || width > next.size * 0.7) return []
    const isWithinText = beside.some(
      (text) => text.x < dot.x && text.x + text.width > dot.x - next.size,
    )
    return isWithinText ? [] : [{ ...next, text: '•', x: dot.x, width }]
  })
}

/** Designers draw their headings: pictures as high as letters, with nothing beside them. */
export function drawnHeadings({ pictures }: Drawing, texts: PageText[]): PageText[] {
  const sizes = texts.map(({ size }) => size).toSorted((a, b) => a - b)
  const usual = sizes[Math.floor(sizes.length / 2)] ?? 10
  const isLine = (box: Box) =>
    heightOf(box) > usual * 0.8 &&
    heightOf(box) < usual * 4 &&
    widthOf(box) > heightOf(box) * 1.5 &&
    widthOf(box) < 260
  const isBeside = ({ x, end, y, bottom }: Box) =>
    texts.some(
      (text) =>
        text.y > y &&
        text.y < bottom + (bottom - y) * 0.1 &&
        text.x < end + usual * 3 &&
        text.x + text.width > x - usual,
    )
  const headings = pictures.filter((picture) => isLine(picture) && !isBeside(picture))
  if (headings.length < 2) return []
  return headings.map((box) => ({
    text: PICTURE,
    x: box.x,
    y: box.y + heightOf(box) * 0.8,
    width: Math.min(widthOf(box), usual * 4),
    size: usual * 1.2,
    look: 'Picture',
  }))
}
