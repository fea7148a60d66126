import type { PDFPageProxy } from 'pdfjs-dist/legacy/build/pdf.mjs'
import {
  type Box,
  boxAround,
  isDot,
  type Matrix,
  placed,
  type Point,
  rulesOf,
  shapesOf,
  times,
  UNMOVED,
} from './shapes'

/** What a page draws beside its text. */
export interface Drawing {
  /** Where letters begin, in which colour. */
  inks: { x: number; y: number; colour: string }[]
  pictures: Box[]
  /** Thin lines, as tables have them. */
  rules: Box[]
  dots: Box[]
}

/** Plans and maps draw them by the thousand. */
const MOST_RULES = 3000

/** Follows a page's drawing commands. `y` grows downwards in what it has drawn. */
function createPen(pageHeight: number) {
  const drawn: Drawing = { inks: [], pictures: [], rules: [], dots: [] }
  const saved: [Matrix, string][] = []
  let [matrix, colour] = [UNMOVED, '']
  let [text, leading] = [UNMOVED, 0]
  const onPage = (point: Point, from = matrix): Point => {
    const [x, y] = placed(from, point)
    return [x, pageHeight - y]
  }
  const moveText = (x: number, y: number) => {
    text = times(text, [1, 0, 0, 1, x, y])
  }
  return {
    drawn,
    moveText,
    save: () => void saved.push([matrix, colour]),
    restore() {
      ;[matrix, colour] = saved.pop() ?? [matrix, colour]
    },
    transform(by: Matrix) {
      matrix = times(matrix, by)
    },
    setColour(name: string) {
      colour = name
    },
    placeText(at: Matrix) {
      text = at
    },
    setLeading(height: number) {
      leading = height
    },
    nextLine: () => moveText(0, leading),
    write() {
      const [x, y] = onPage([0, 0], times(matrix, text))
      drawn.inks.push({ x, y, colour })
    },
    showPicture() {
      const corners: Point[] = [
        [0, 0],
        [1, 0],
        [0, 1],
        [1, 1],
      ]
      drawn.pictures.push(boxAround(corners.map((corner) => onPage(corner))))
    },
    /** A path that only cuts off what is drawn later has no lines of its own. */
    draw(path: ArrayLike<number>, isSeen: boolean) {
      const shapes = shapesOf(path).map((shape) => shape.map((point) => onPage(point)))
      drawn.dots.push(...shapes.map(boxAround).filter(isDot))
      if (isSeen && drawn.rules.length < MOST_RULES) drawn.rules.push(...shapes.flatMap(rulesOf))
    },
  }
}

type Pen = ReturnType<typeof createPen>
type Given = unknown[] | null

/** What the pen does at each command of the PDF reader. */
async function commands(): Promise<Map<number, (pen: Pen, given: Given) => void>> {
  const { OPS } = await import('pdfjs-dist/legacy/build/pdf.mjs')
  return new Map<number, (pen: Pen, given: Given) => void>([
    [OPS.save, (pen) => pen.save()],
    [OPS.restore, (pen) => pen.restore()],
    [OPS.transform, (pen, given) => pen.transform(given as unknown as Matrix)],
    [
      OPS.paintFormXObjectBegin,
      (pen, given) => {
        pen.save()
        if (given?.[0]) pen.transform(given[0] as Matrix)
      },
    ],
    [OPS.paintFormXObjectEnd, (pen) => pen.restore()],
    [OPS.setFillRGBColor, (pen, given) => pen.setColour(String(given?.[0]))],
    [
      OPS.constructPath,
      (pen, given) => {
        const [path] = (given?.[1] ?? []) as (ArrayLike<number> | null)[]
        if (path) pen.draw(path, given?.[0] !== OPS.endPath)
      },
    ],
    [OPS.beginText, (pen) => pen.placeText(UNMOVED)],
    [OPS.setTextMatrix, (pen, given) => pen.placeText(given?.[0] as Matrix)],
    [OPS.setLeading, (pen, given) => pen.setLeading(-(given?.[0] as number))],
    [OPS.moveText, (pen, given) => pen.moveText(...(given as [number, number]))],
    [
      OPS.setLeadingMoveText,
      (pen, given) => {
        const [x, y] = given as [number, number]
        pen.moveText(x, y)
        pen.setLeading(y)
      },
    ],
    [OPS.nextLine, (pen) => pen.nextLine()],
    [OPS.showText, (pen) => pen.write()],
    [OPS.paintImageXObject, (pen) => pen.showPicture()],
    [OPS.paintInlineImageXObject, (pen) => pen.showPicture()],
  ])
}

export async function drawingOf(page: PDFPageProxy, pageHeight: number): Promise<Drawing> {
  const [acts, { fnArray, argsArray }] = await Promise.all([commands(), page.getOperatorList()])
  const pen = createPen(pageHeight)
  for (const [at, operation] of fnArray.entries()) {
    acts.get(operation)?.(pen, argsArray[at] as Given)
  }
  return pen.drawn
}
