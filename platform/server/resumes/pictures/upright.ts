import { type Canvas, createCanvas } from '@napi-rs/canvas'
import type { Recognition } from './recognition'

function turned(page: Canvas, quarters: 1 | 2): Canvas {
  const [width, height] = quarters === 1 ? [page.height, page.width] : [page.width, page.height]
  const whole = createCanvas(width, height)
  const context = whole.getContext('2d')
  context.translate(width / 2, height / 2)
  context.rotate((quarters * Math.PI) / 2)
  context.drawImage(page, -page.width / 2, -page.height / 2)
  return whole
}

/** Photos may lie on their side or upside down. */
export async function upright(picture: Canvas, { find, read }: Recognition): Promise<Canvas> {
  const { strips } = await find(picture)
  const standing = strips.filter(({ width, height }) => height > width * 1.5)
  const isOnSide = standing.length > strips.length / 2
  const page = isOnSide ? turned(picture, 1) : picture
  const lines = isOnSide ? (await find(page)).strips : strips
  const longest = lines.toSorted((a, b) => b.width - a.width).slice(0, 3)
  let certainty = 0
  for (const line of longest) certainty += (await read(page, line)).certainty / longest.length
  return certainty < 0.8 ? turned(page, 2) : page
}
