export interface Point {
  x: number
  y: number
}

/** A stretch of text in a picture: its middle, its length and height, and how steeply it runs. */
export interface TextStrip {
  x: number
  y: number
  width: number
  height: number
  slope: number
  /** How thick the core of its letters is on average, which tells their size. */
  core: number
  /** Points along its middle, from left to right. */
  spine: Point[]
}

/** Lines of a page seen at an angle meet far off: their slope changes evenly down the page. */
export interface Lean {
  slope: number
  /** How much it changes for each pixel further down. */
  change: number
}

export interface FoundLines {
  strips: TextStrip[]
  lean: Lean
}

interface Blob {
  /** Places of its pixels in the map. */
  pixels: number[]
  middle: Point
  slope: number
  length: number
}

/** How likely a pixel belongs to text. */
const TEXT = 0.3
/** How likely a whole stretch is text, on average. */
const SURE = 0.55
/** Letters that reach below their line make a straight one seem to lean by as much. */
const STRAIGHT = 0.003
/** The map shows the core of each line; its letters reach this much further. */
const GROWTH = 1.5

function blobsOf(map: Float32Array, width: number, height: number): Blob[] {
  const seen = new Uint8Array(map.length)
  const blobs: Blob[] = []
  for (let start = 0; start < map.length; start++) {
    if (seen[start] || map[start]! < TEXT) continue
    seen[start] = 1
    const pixels = [start]
    let likely = 0
    for (let next = 0; next < pixels.length; next++) {
      const at = pixels[next]!
      likely += map[at]!
      const x = at % width
      for (let row = at - x - width; row <= at - x + width; row += width) {
        if (row < 0 || row >= width * height) continue
        for (let side = Math.max(0, x - 1); side <= Math.min(width - 1, x + 1); side++) {
          if (seen[row + side] || map[row + side]! < TEXT) continue
          seen[row + side] = 1
          pixels.push(row + side)
        }
      }
    }
    if (pixels.length > 12 && likely / pixels.length > SURE) blobs.push(blobOf(pixels, width))
  }
  return blobs
}

function blobOf(pixels: number[], width: number): Blob {
  const count = pixels.length
  const middle = { x: 0, y: 0 }
  for (const at of pixels) {
    middle.x += (at % width) / count
    middle.y += Math.floor(at / width) / count
  }
  let [across, along] = [0, 0]
  for (const at of pixels) {
    const x = (at % width) - middle.x
    across += x * (Math.floor(at / width) - middle.y)
    along += x * x
  }
  return { pixels, middle, slope: across / (along || 1), length: Math.sqrt((along / count) * 12) }
}

/** How far its points are apart, in pixels of the map. */
const VERTEBRA = 16

function spineOf({ pixels }: Blob, width: number): Point[] {
  const parts = new Map<number, { y: number; count: number }>()
  for (const at of pixels) {
    const place = Math.floor((at % width) / VERTEBRA)
    const part = parts.get(place) ?? { y: 0, count: 0 }
    parts.set(place, { y: part.y + Math.floor(at / width), count: part.count + 1 })
  }
  // The outer ones hold ends of letters only.
  return Array.from(parts, ([place, { y, count }]) => ({
    x: (place + 0.5) * VERTEBRA,
    y: y / count,
  }))
    .toSorted((a, b) => a.x - b.x)
    .slice(1, -1)
}

/** Long lines tell it best; what runs otherwise, as a stamp does, is left out. */
function leanOf(blobs: Blob[], height: number): Lean {
  let known = blobs.filter(({ length, pixels }) => length ** 2 > pixels.length * 6)
  let lean: Lean = { slope: 0, change: 0 }
  for (const tolerance of [0.02, 0.01, 0]) {
    const weight = known.reduce((sum, { length }) => sum + length, 0)
    if (known.length < 3) break
    const mean = (of: (blob: Blob) => number) =>
      known.reduce((sum, blob) => sum + of(blob) * blob.length, 0) / weight
    const y = mean(({ middle }) => middle.y)
    const slope = mean((blob) => blob.slope)
    const spread = mean(({ middle }) => (middle.y - y) ** 2)
    const change = mean((blob) => (blob.middle.y - y) * (blob.slope - slope)) / (spread || 1)
    lean = { slope: slope - change * y, change }
    known = known.filter(
      (blob) => Math.abs(blob.slope - lean.slope - change * blob.middle.y) < tolerance,
    )
  }
  const steepest = Math.max(Math.abs(lean.slope), Math.abs(lean.slope + lean.change * height))
  return steepest < STRAIGHT ? { slope: 0, change: 0 } : lean
}

/** The lines of text in a map that tells of each pixel how likely it belongs to one. */
export function findStrips(map: Float32Array, width: number, height: number): FoundLines {
  const blobs = blobsOf(map, width, height)
  const lean = leanOf(blobs, height)
  const strips = blobs.map((blob): TextStrip => {
    const { pixels, middle } = blob
    const slope = lean.slope + lean.change * middle.y
    const [cos, sin] = [Math.cos(Math.atan(slope)), Math.sin(Math.atan(slope))]
    let [left, right, top, bottom] = [0, 0, 0, 0]
    for (const at of pixels) {
      const [x, y] = [(at % width) - middle.x, Math.floor(at / width) - middle.y]
      const [along, across] = [x * cos + y * sin, y * cos - x * sin]
      left = Math.min(left, along)
      right = Math.max(right, along)
      top = Math.min(top, across)
      bottom = Math.max(bottom, across)
    }
    const [long, high] = [right - left + 1, bottom - top + 1]
    const growth = (long * high * GROWTH) / (2 * (long + high))
    const [along, across] = [(left + right) / 2, (top + bottom) / 2]
    return {
      x: middle.x + along * cos - across * sin,
      y: middle.y + along * sin + across * cos,
      width: long + 2 * growth,
      height: high + 2 * growth,
      slope,
      core: pixels.length / long,
      spine: spineOf(blob, width),
    }
  })
  return { strips: strips.filter((strip) => Math.min(strip.width, strip.height) > 5), lean }
}
