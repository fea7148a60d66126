import type { PDFPageProxy } from 'pdfjs-dist/legacy/build/pdf.mjs'
import type { PageText } from './page-lines'

type Matrix = [number, number, number, number, number, number]
type Point = [x: number, y: number]

const times = ([a, b, c, d, e, f]: Matrix, [g, h, i, j, k, l]: Matrix): Matrix => [
  a * g + c * h,
  b * g + d * h,
  a * i + c * j,
  b * i + d * j,
  a * k + c * l + e,
  b * k + d * l + f,
]
const placed = ([a, b, c, d, e, f]: Matrix, [x, y]: Point): Point => [
  a * x + c * y + e,
  b * x + d * y + f,
]

/** How many numbers follow each drawing command: move, line, curve, quadratic curve, close. */
const NUMBERS = [2, 2, 6, 4, 0]

/** The points of each closed shape of a path. */
function shapesOf(path: ArrayLike<number>): Point[][] {
  const shapes: Point[][] = []
  for (let at = 0; at < path.length;) {
    const command = path[at++]!
    if (command === 0 || shapes.length === 0) shapes.push([])
    const end = at + (NUMBERS[command] ?? 0)
    for (; at < end; at += 2) shapes.at(-1)!.push([path[at]!, path[at + 1]!])
  }
  return shapes
}

interface Mark {
  x: number
  y: number
  width: number
  height: number
}

function boundsOf(points: Point[]): Mark {
  const xs = points.map(([x]) => x)
  const ys = points.map(([, y]) => y)
  const [x, y] = [Math.min(...xs), Math.min(...ys)]
  return { x, y, width: Math.max(...xs) - x, height: Math.max(...ys) - y }
}

/** Everything small and about as wide as high that a page draws. */
async function smallMarks(page: PDFPageProxy): Promise<Mark[]> {
  const { OPS } = await import('pdfjs-dist/legacy/build/pdf.mjs')
  const { fnArray, argsArray } = await page.getOperatorList()
  const marks: Mark[] = []
  const saved: Matrix[] = []
  let matrix: Matrix = [1, 0, 0, 1, 0, 0]
  for (const [at, operation] of fnArray.entries()) {
    const given = argsArray[at] as unknown[] | null
    if (operation === OPS.save) saved.push(matrix)
    else if (operation === OPS.restore) matrix = saved.pop() ?? matrix
    else if (operation === OPS.transform) matrix = times(matrix, given as unknown as Matrix)
    else if (operation === OPS.paintFormXObjectBegin) {
      saved.push(matrix)
      if (given?.[0]) matrix = times(matrix, given[0] as Matrix)
    } else if (operation === OPS.paintFormXObjectEnd) matrix = saved.pop() ?? matrix
    else if (operation === OPS.constructPath) {
      const [path] = (given?.[1] ?? []) as (ArrayLike<number> | null)[]
      for (const shape of path ? shapesOf(path) : []) {
        const mark = boundsOf(shape.map((point) => placed(matrix, point)))
        const isSquare = mark.width < mark.height * 1.6 && mark.height < mark.width * 1.6
        if (isSquare && mark.width > 1 && mark.width < 9) marks.push(mark)
      }
    }
  }
  return marks
}

/** Dots close to each other are a dotted line or tell how well something is known. */
const isOfRow = (mark: Mark, marks: Mark[]) =>
  marks.some((other) => {
    const distance = Math.hypot(other.x - mark.x, other.y - mark.y)
    return distance > 0.5 && distance < Math.max(mark.width, other.width) * 3
  })

/** Browsers and editors draw the bullets of a list instead of writing them. */
export async function drawnBullets(
  page: PDFPageProxy,
  pageHeight: number,
  texts: PageText[],
): Promise<PageText[]> {
  const marks = await smallMarks(page)
  const single = marks.filter((mark) => !isOfRow(mark, marks))
  return single.flatMap(({ x, y, width, height }) => {
    const middle = pageHeight - y - height / 2
    const beside = texts.filter(
      (text) => middle < text.y + text.size * 0.1 && middle > text.y - text.size * 0.9,
    )
    const gap = (text: PageText) => text.x - x - width
    const next = beside
      .filter((text) => gap(text) > -1 && gap(text) < text.size * 2.5)
      .toSorted((a, b) => a.x - b.x)[0]
    if (!next || width > next.size * 0.7) return []
    const isWithinText = beside.some((text) => text.x < x && text.x + text.width > x - next.size)
    return isWithinText ? [] : [{ ...next, text: '•', x, width }]
  })
}
