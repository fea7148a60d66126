import type { LaidOutBox, LaidOutPage, Layout } from './engine-nodes'
import { type KeyedPart, parseSemanticNodeKey } from './node-key'

interface Rectangle {
  x: number
  y: number
  width: number
  height: number
}

/** A header, section or entry on one page; places in points from the page's top left corner. */
export type PageMapNode = KeyedPart & Rectangle & { key: string; page: number }

export interface PageMap {
  pages: { width: number; height: number }[]
  nodes: PageMapNode[]
}

/** The engine gives such places to boxes that it could not lay out. */
export const isUnplaced = (value: number) => !(Math.abs(value) < 1_000_000)

const isPlaced = ({ x, y, width, height }: Rectangle) => ![x, y, width, height].some(isUnplaced)

/** Finds out what a click on the printed résumé means. */
export function buildPageMap({ pages }: Layout): PageMap {
  const found = pages.map(partsOf)
  return {
    pages: pages.map(({ width, height }) => ({ width, height })),
    nodes: found.flatMap(({ own, contents }, page) =>
      [...contents].flatMap(([key, rectangle]): PageMapNode[] => {
        const part = parseSemanticNodeKey(key)
        return part ? [{ ...part, key, page, ...(own.get(key) ?? rectangle) }] : []
      }),
    ),
  }
}

function partsOf(page: LaidOutPage) {
  const own = new Map<string, Rectangle>()
  const contents = new Map<string, Rectangle>()
  for (const box of boxesOf(page)) {
    const shown = markedKey(box)
    if (!shown || !isPlaced(box)) continue
    const { x, y, width, height } = box
    if (shown.own && !own.has(shown.key)) own.set(shown.key, { x, y, width, height })
    for (let key = shown.key; key; key = key.slice(0, Math.max(0, key.lastIndexOf('/')))) {
      const boxBefore = contents.get(key)
      contents.set(key, boxBefore ? around(boxBefore, box) : { x, y, width, height })
    }
  }
  return { own, contents }
}

/** The résumé node that a box shows itself, or stands in. */
export function markedKey(box: LaidOutBox): { key: string; own: boolean } | undefined {
  return readMark(box.sourceLocation?.file)
}

export function readMark(file = ''): { key: string; own: boolean } | undefined {
  if (file.startsWith('resume-node:')) return { key: file.slice('resume-node:'.length), own: true }
  if (file.startsWith('resume-in:')) return { key: file.slice('resume-in:'.length), own: false }
  return undefined
}

/** All boxes of a page, each before those within it. */
export function boxesOf({ elements }: LaidOutPage): LaidOutBox[] {
  const boxes: LaidOutBox[] = []
  const collect = (box: LaidOutBox) => {
    boxes.push(box)
    for (const child of box.children) collect(child)
  }
  for (const box of elements) collect(box)
  return boxes
}

function around(a: Rectangle, b: Rectangle): Rectangle {
  const x = Math.min(a.x, b.x)
  const y = Math.min(a.y, b.y)
  return {
    x,
    y,
    width: Math.max(a.x + a.width, b.x + b.width) - x,
    height: Math.max(a.y + a.height, b.y + b.height) - y,
  }
}
