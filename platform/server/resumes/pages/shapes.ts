export type Matrix = [number, number, number, number, number, number]
export type Point = [x: number, y: number]

export const UNMOVED: Matrix = [1, 0, 0, 1, 0, 0]

export const times = ([a, b, c, d, e, f]: Matrix, [g, h, i, j, k, l]: Matrix): Matrix => [
  a * g + c * h,
  b * g + d * h,
  a * i + c * j,
  b * i + d * j,
  a * k + c * l + e,
  b * k + d * l + f,
]

export const placed = ([a, b, c, d, e, f]: Matrix, [x, y]: Point): Point => [
  a * x + c * y + e,
  b * x + d * y + f,
]

/** How many numbers follow each drawing command: move, line, curve, quadratic curve, close. */
const NUMBERS = [2, 2, 6, 4, 0]

/** The points of each closed shape of a path. */
export function shapesOf(path: ArrayLike<number>): Point[][] {
  const shapes: Point[][] = []
  for (let at = 0; at < path.length;) {
    const command = path[at++]!
    if (command === 0 || shapes.length === 0) shapes.push([])
    const end = at + (NUMBERS[command] ?? 0)
    for (; at < end; at += 2) shapes.at(-1)!.push([path[at]!, path[at + 1]!])
  }
  return shapes
}

/** What something covers of a page: from `x` to `end`, from `y` down to `bottom`. */
export interface Box {
  x: number
  end: number
  y: number
  bottom: number
}

export const widthOf = ({ x, end }: Box) => end - x
export const heightOf = ({ y, bottom }: Box) => bottom - y
export const isUpright = (rule: Box) => heightOf(rule) > widthOf(rule)

export function boxAround(points: Point[]): Box {
  const xs = points.map(([x]) => x)
  const ys = points.map(([, y]) => y)
  return { x: Math.min(...xs), end: Math.max(...xs), y: Math.min(...ys), bottom: Math.max(...ys) }
}

const isThin = (box: Box) =>
  (widthOf(box) < 2 && heightOf(box) > 6) || (heightOf(box) < 2 && widthOf(box) > 6)

/** The thin lines that a shape is, or that make it a frame. */
export function rulesOf(shape: Point[]): Box[] {
  if (shape.length < 2) return []
  const whole = boxAround(shape)
  const isFrame = shape.length <= 5 && widthOf(whole) >= 2 && heightOf(whole) >= 2
  const sides = shape.map((point, at) => boxAround([point, shape[(at + 1) % shape.length]!]))
  return (isFrame ? sides : [whole]).filter(isThin)
}

/** Whether a shape is as small, and about as wide as high, as the bullets of a list. */
export function isDot(box: Box): boolean {
  const [width, height] = [widthOf(box), heightOf(box)]
  return width < height * 1.6 && height < width * 1.6 && width > 1 && width < 9
}
