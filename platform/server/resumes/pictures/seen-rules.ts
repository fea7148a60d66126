import type { Canvas } from '@napi-rs/canvas'
import type { PageText } from '@/platform/server/resumes/pages/page-text'
import type { Box } from '@/platform/server/resumes/pages/shapes'
import type { Point } from './strips'

/** How far beside a thin line its ground is to be seen, and how much darker than that the line is. */
const BESIDE = [3, 5]
const DARKER = 8
/** Pixels of a line that are looked at together: noise in photos is as strong as faint lines. */
const TOGETHER = 5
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

/** The same picture with the noise along each row evened out. */
function smoothed({ light, width, height }: Grey): Grey {
  const other = new Uint8ClampedArray(light)
  for (let row = 0; row < light.length; row += width) {
    let sum = 0
    for (let x = 0; x < width; x++) {
      sum += light[row + x]! - (x < TOGETHER ? 0 : light[row + x - TOGETHER]!)
      if (x >= TOGETHER - 1) other[row + x - (TOGETHER >> 1)] = sum / TOGETHER
    }
  }
  return { light: other, width, height }
}

interface Run {
  from: number
  to: number
  /** Where it begins, where it is now, and where on average. */
  first: number
  at: number
  sum: number
  count: number
}

/** Stretches of level lines, which may rise or fall a little. */
function levelRuns(grey: Grey): Run[] {
  const { light, width, height } = smoothed(grey)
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
      if (!run) runs.push((run = { from: x, to: x, first: y, at: y, sum: 0, count: 0 }))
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

/** Strokes of letters look like a line, or like the end of one, but stand within words. */
function withoutLetters(line: Line, texts: PageText[]): Line {
  let { from, to } = line
  for (const { x, y, width, size } of texts) {
    const isWithin =
      line.at > x + size * 0.3 &&
      line.at < x + width - size * 0.3 &&
      y > line.from + size * 0.5 &&
      y - size * 0.5 < line.to
    if (!isWithin) continue
    if (y - size * 0.4 < (line.from + line.to) / 2) from = Math.max(from, y + size * 0.2)
    else to = Math.min(to, y - size)
  }
  return { ...line, from, to }
}

/** So do level strokes of letters beside each other. */
const isStroke = ({ from, to, at }: Line, { x, y, width, size }: PageText) =>
  at > y - size * 0.8 && at < y && Math.min(to, x + width) - Math.max(from, x) > (to - from) / 2

/** Photos never lie quite straight: what nearly reaches an upright line of a table does. */
function reaching(line: Line, upright: Line[], letters: number): Line {
  const beside = upright.filter(
    ({ from, to }) => from < line.at + letters && to > line.at - letters,
  )
  const nearest = (place: number, outwards: 1 | -1) => {
    const ways = beside.map(({ at }) => (at - place) * outwards)
    const way = Math.min(...ways.filter((one) => one > -letters / 2 && one < letters * 3))
    return Number.isFinite(way) ? place + way * outwards : place
  }
  return { ...line, from: nearest(line.from, -1), to: nearest(line.to, 1) }
}

/** The thin lines of tables in a picture of a page with these texts, `laid` on an even sheet. */
export function rulesSeenOn(page: Canvas, texts: PageText[], laid: (place: Point) => Point): Box[] {
  const sizes = texts.map(({ size }) => size).toSorted((a, b) => a - b)
  const letters = sizes[Math.floor(sizes.length / 2)]
  if (!letters) return []
  const grey = greyOf(page)
  const level = linesOf(levelRuns(grey), letters * 5, letters * 20)
    .filter((line) => !texts.some((text) => isStroke(line, text)))
    .toSorted((a, b) => a.at - b.at)
  const upright = linesOf(levelRuns(turned(grey)), letters * 1.6, letters * 1.5)
    .map((line) => withoutLetters(line, texts))
    .filter(({ from, to }) => to - from > letters * 1.2)
    .flatMap((line) => betweenLevels(line, level, letters * 0.6))
    .map(({ from, to, at }) => ({
      from: laid({ x: at, y: from }).y,
      to: laid({ x: at, y: to }).y,
      at: laid({ x: at, y: (from + to) / 2 }).x,
    }))
  if (upright.length === 0) return []
  const levels = level.map(({ from, to, at }) => ({
    from: laid({ x: from, y: at }).x,
    to: laid({ x: to, y: at }).x,
    at: laid({ x: from, y: at }).y,
  }))
  // The outer ones may lie beyond what is seen.
  const edges = [
    Math.min(...levels.map(({ from }) => from)),
    Math.max(...levels.map(({ to }) => to)),
  ].map((at) => ({ at, from: levels[0]!.at, to: levels.at(-1)!.at }))
  const uprights = [...upright, ...edges]
  const more = letters * 0.5
  return [
    ...levels
      .map((line) => reaching(line, uprights, letters))
      .map(({ from, to, at }) => ({ x: from - more, end: to + more, y: at, bottom: at })),
    ...uprights.map(({ from, to, at }) => ({ x: at, end: at, y: from, bottom: to })),
  ]
}
