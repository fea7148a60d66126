import { type Canvas, createCanvas } from '@napi-rs/canvas'
import type { Recognition } from './recognition'
import type { TextStrip } from './strips'

function turned(page: Canvas, quarters: 1 | 2): Canvas {
  const [width, height] = quarters === 1 ? [page.height, page.width] : [page.width, page.height]
  const whole = createCanvas(width, height)
  const context = whole.getContext('2d')
  context.translate(width / 2, height / 2)
  context.rotate((quarters * Math.PI) / 2)
  context.drawImage(page, -page.width / 2, -page.height / 2)
  return whole
}

/** How surely the longest lines are read. */
async function certaintyOf(page: Canvas, lines: TextStrip[], { read }: Recognition) {
  let certainty = 0
  for (const line of lines) certainty += (await read(page, line)).certainty / lines.length
  return certainty
}

/** More is reached upside down by chance only. */
const SURE = 0.9

/** Photos may lie on their side or upside down. */
export async function upright(picture: Canvas, known: Recognition): Promise<Canvas> {
  const { strips } = await known.find(picture)
  const standing = strips.filter(({ width, height }) => height > width * 1.5)
  const isOnSide = standing.length > strips.length / 2
  const page = isOnSide ? turned(picture, 1) : picture
  const lines = isOnSide ? (await known.find(page)).strips : strips
  const longest = lines.toSorted((a, b) => b.width - a.width).slice(0, 3)
  const certainty = await certaintyOf(page, longest, known)
  if (certainty > SURE) return page
  const { width, height } = page
  const other = turned(page, 2)
  const sameLines = longest.map((line) => ({ ...line, x: width - line.x, y: height - line.y }))
  return (await certaintyOf(other, sameLines, known)) > certainty ? other : page
}
