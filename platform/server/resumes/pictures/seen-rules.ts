import type { Canvas } from '@napi-rs/canvas'
import type { PageText } from '@/platform/server/resumes/pages/page-text'
import type { Box } from '@/platform/server/resumes/pages/shapes'

/** How far beside a thin line its ground is to be seen, and how much darker than that the line is. */
const BESIDE = [3, 5]
const DARKER = 14
/** Where lines cross, or a camera saw nothing. */
const LONGEST_GAP = 8
/** How much of a stretch has to be seen. */
const SOLID = 0.88

interface Grey {
  light: Uint8ClampedArray
  width: number
  height: number
}

function greyOf(page: Canvas): Grey {
  const { width, height } = page
  const { data } = page.getContext('2d').getImageData(0, 0, width, height)
  const light = new Uint8ClampedArray(width * height)
  for (let at = 0; at < light.length; at++) {
    light[at] = (data[at * 4]! + data[at * 4 + 1]! * 2 + data[at * 4 + 2]!) / 4
  }
  return { light, width, height }
}

/** The same picture with rows for columns. */
function turned({ light, width, height }: Grey): Grey {
  const other = new Uint8ClampedArray(light.length)
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) other[x * height + y] = light[y * width + x]!
  }
  return { light: other, width: height, height: width }
}

interface Run {
  from: number
  to: number
  /** Where it is now, and where on average. */
  at: number
  sum: number
  count: number
}

/** Stretches of level lines, which may rise or fall a little. */
function levelRuns({ light, width, height }: Grey): Run[] {
  const runs: Run[] = []
  const latest: (Run | undefined)[] = Array.from({ length: height })
  const nearest = (x: number, y: number) =>
    [latest[y], latest[y - 1], latest[y + 1]].find((run) => run && x - run.to <= LONGEST_GAP)
  const [near, far] = BESIDE.map((rows) => rows * width) as [number, number]
  for (let x = 0; x < width; x++) {
    for (let y = BESIDE[1]!; y < height - BESIDE[1]!; y++) {
      const at = y * width + x
      const own = light[at]!
      // Of a line's own thickness only the darkest part counts.
      if (light[at - width]! < own || light[at + width]! <= own) continue
      const above = Math.max(light[at - near]!, light[at - far]!)
      const below = Math.max(light[at + near]!, light[at + far]!)
      if (Math.min(above, below) - own < DARKER) continue
      let run = nearest(x, y)
      if (!run) runs.push((run = { from: x, to: x, at: y, sum: 0, count: 0 }))
      if (run.at !== y) latest[run.at] = undefined
      latest[y] = run
      run.at = y
      run.to = x
      run.sum += y
      run.count++
    }
  }
  return runs
}

type Line = Pick<Run, 'from' | 'to' | 'at'>

/** Lines of at least `least` pixels. Letters that stand close to one may hide as much of it as `most`. */
function linesOf(runs: Run[], least: number, most: number): Line[] {
  const lines: Line[] = []
  for (const { from, to, sum, count } of runs.toSorted((a, b) => a.from - b.from)) {
    if (to - from < least || count < (to - from) * SOLID) continue
    const at = sum / count
    const line = lines.find((one) => Math.abs(one.at - at) < 4 && from - one.to < most)
    if (line) line.to = Math.max(to, line.to)
    else lines.push({ from, to, at })
  }
  return lines
}

/** An upright line of a table goes from one level line to another. */
function betweenLevels({ from, to, at }: Line, level: Line[], near: number): Line[] {
  const met = level.filter((line) => line.at > from - near && line.at < to + near)
  const [first, last] = [met[0], met.at(-1)]
  return first && last && last !== first ? [{ from: first.at, to: last.at, at }] : []
}

/** Strokes of letters below each other look like a line, but stand within words. */
const isWithin = ({ from, to, at }: Line, { x, y, width, size }: PageText) =>
  at > x + size * 0.3 && at < x + width - size * 0.3 && y > from + size * 0.5 && y - size * 0.5 < to

/** The thin lines of tables in a picture of a page with these texts. */
export function rulesSeenOn(page: Canvas, texts: PageText[]): Box[] {
  const sizes = texts.map(({ size }) => size).toSorted((a, b) => a - b)
  const letters = sizes[Math.floor(sizes.length / 2)]
  if (!letters) return []
  const grey = greyOf(page)
  const level = linesOf(levelRuns(grey), letters * 5, letters * 20).toSorted((a, b) => a.at - b.at)
  const upright = linesOf(levelRuns(turned(grey)), letters * 1.6, letters * 1.5)
    .flatMap((line) => betweenLevels(line, level, letters * 0.6))
    .filter((line) => !texts.some((text) => isWithin(line, text)))
  if (upright.length === 0) return []
  // The outer ones may lie beyond what is seen.
  const edges = [0, page.width].map((at) => ({ at, from: level[0]!.at, to: level.at(-1)!.at }))
  // Photos never lie quite straight: lines that nearly meet do.
  const more = letters * 0.5
  return [
    ...level.map(({ from, to, at }) => ({ x: from - more, end: to + more, y: at, bottom: at })),
    ...[...upright, ...edges].map(({ from, to, at }) => ({
      x: at,
      end: at,
      y: from,
      bottom: to,
    })),
  ]
}
