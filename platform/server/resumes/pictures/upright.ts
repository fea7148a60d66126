import { type Canvas, createCanvas } from '@napi-rs/canvas'
import type { Recognition } from './recognition'
import type { FoundLines, TextStrip } from './strips'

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

interface Standing extends FoundLines {
  page: Canvas
}

/** A page as one reads it, with its lines: photos may lie on their side or upside down. */
export async function upright(picture: Canvas, known: Recognition): Promise<Standing> {
  const first = await known.find(picture)
  const standing = first.strips.filter(({ width, height }) => height > width * 1.5)
  const isOnSide = standing.length > first.strips.length / 2
  const page = isOnSide ? turned(picture, 1) : picture
  const found = isOnSide ? await known.find(page) : first
  const longest = found.strips.toSorted((a, b) => b.width - a.width).slice(0, 3)
  const certainty = await certaintyOf(page, longest, known)
  if (certainty > SURE) return { page, ...found }
  const { width, height } = page
  const other = turned(page, 2)
  const sameLines = longest.map((line) => ({ ...line, x: width - line.x, y: height - line.y }))
  const isUpsideDown = (await certaintyOf(other, sameLines, known)) > certainty
  return isUpsideDown ? { page: other, ...(await known.find(other)) } : { page, ...found }
}
