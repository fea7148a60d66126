import { type Canvas, createCanvas, type ImageData } from '@napi-rs/canvas'
import { type Bend, bendOf, sinkingAlong } from './bend'
import type { Lean, Point, TextStrip } from './strips'

/**
 * How a sheet lies in a picture, seen from its middle: a point (x, y) of the picture stands on the
 * sheet at ((x + ay) / w, (bx + y) / w), where w = 1 + px + qy.
 */
interface View {
  a: number
  b: number
  p: number
  q: number
}

const onSheet = ({ a, b, p, q }: View, { x, y }: Point): Point => {
  const w = 1 + p * x + q * y
  return { x: (x + a * y) / w, y: (b * x + y) / w }
}

/** The other way round: where something on the sheet is in the picture. */
function inPicture({ a, b, p, q }: View, { x: u, y: v }: Point): Point {
  const [xx, xy, yx, yy] = [u * p - 1, u * q - a, v * p - b, v * q - 1]
  const area = xx * yy - xy * yx
  return { x: (v * xy - u * yy) / area, y: (u * yx - v * xx) / area }
}

/** How many lines begin or end below each other: most of a page's do. */
function alignment(view: View, ends: Point[][], width: number): number {
  let score = 0
  for (const side of ends) {
    const places = side.map((point) => onSheet(view, point).x).toSorted((a, b) => a - b)
    const near = width / 200
    let from = 0
    for (const [at, place] of places.entries()) {
      while (place - places[from]! > near) from++
      score += at - from
    }
  }
  return score
}

const around = (middle: number, step: number, count: number) =>
  Array.from({ length: 2 * count + 1 }, (_, at) => middle + (at - count) * step)

/** Lines tell what is level, and their ends what is upright. */
function viewOf(strips: TextStrip[], { slope, change }: Lean, { width, height }: Canvas): View {
  const [middleX, middleY] = [width / 2, height / 2]
  const endsAt = (side: -1 | 1) =>
    strips.map(({ x, y, width: long, slope: own }) => ({
      x: x - middleX + (side * long) / 2,
      y: y - middleY + (side * long * own) / 2,
    }))
  const ends = [endsAt(-1), endsAt(1)]
  const [p, b] = [change, -(slope + change * middleY)]
  let best: View = { a: -b, b, p, q: 0 }
  let score = alignment(best, ends, width) * 1.05
  // A wide look first, then a close one.
  for (const [lean, narrowing, count] of [
    [0.012, 0.06 / height, 9],
    [0.002, 0.01 / height, 6],
  ] as const) {
    const { a: middleA, q: middleQ } = best
    for (const a of around(middleA, lean, count)) {
      for (const q of around(middleQ, narrowing, count)) {
        const view = { a, b, p, q }
        const own = alignment(view, ends, width)
        if (own > score) [best, score] = [view, own]
      }
    }
  }
  return best
}

/** Mixes the four pixels around a place. */
function copyPixel(from: ImageData, x: number, y: number, to: ImageData, at: number) {
  const [left, top] = [Math.floor(x), Math.floor(y)]
  if (left < 0 || top < 0 || left >= from.width - 1 || top >= from.height - 1) return
  const [right, bottom] = [x - left, y - top]
  const row = from.width * 4
  const first = top * row + left * 4
  for (let channel = 0; channel < 3; channel++) {
    const one = first + channel
    const above = from.data[one]! * (1 - right) + from.data[one + 4]! * right
    const below = from.data[one + row]! * (1 - right) + from.data[one + row + 4]! * right
    to.data[at + channel] = above * (1 - bottom) + below * bottom
  }
}

/** Shorter lines tell little of how a sheet is bent. */
const LONG_SPINE = 5

function bendSeen(view: View, strips: TextStrip[], { width, height }: Canvas): Bend | undefined {
  const half = width / 2
  const spines = strips
    .filter(({ spine }) => spine.length >= LONG_SPINE)
    .map(({ spine }) =>
      spine.map(({ x, y }) => {
        const point = onSheet(view, { x: x - half, y: y - height / 2 })
        return { x: point.x / half, y: point.y / half }
      }),
    )
  return spines.length < 3 ? undefined : bendOf(spines)
}

/** Lays a sheet that was pictured at an angle straight, and cuts off what lies around its text. */
export function straightened(page: Canvas, strips: TextStrip[], lean: Lean): Canvas {
  const { width, height } = page
  const view = viewOf(strips, lean, page)
  const bend = bendSeen(view, strips, page)
  if (!bend && Object.values(view).every((value) => value === 0)) return page
  const corners = strips.flatMap(({ x, y, width: long, height: high }) =>
    [-1, 1].flatMap((side) =>
      [-1, 1].map((edge) =>
        onSheet(view, {
          x: x - width / 2 + (side * long) / 2,
          y: y - height / 2 + (edge * high) / 2,
        }),
      ),
    ),
  )
  const [xs, ys] = [corners.map(({ x }) => x), corners.map(({ y }) => y)]
  const margin = width * 0.04
  const [left, top] = [Math.min(...xs) - margin, Math.min(...ys) - margin]
  const sheet = createCanvas(
    Math.round(Math.max(...xs) + margin - left),
    Math.round(Math.max(...ys) + margin - top),
  )
  const context = sheet.getContext('2d')
  const [from, to] = [
    page.getContext('2d').getImageData(0, 0, width, height),
    context.createImageData(sheet.width, sheet.height),
  ]
  to.data.fill(255)
  const half = width / 2
  for (let y = 0; y < sheet.height; y++) {
    const sinking = bend && sinkingAlong(bend, (y + top) / half)
    for (let x = 0; x < sheet.width; x++) {
      const sunk = sinking ? sinking((x + left) / half) * half : 0
      const place = inPicture(view, { x: x + left, y: y + top + sunk })
      copyPixel(from, place.x + width / 2, place.y + height / 2, to, (y * sheet.width + x) * 4)
    }
  }
  context.putImageData(to, 0, 0)
  return sheet
}
