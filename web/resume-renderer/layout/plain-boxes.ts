import type { EngineStyle } from '@/web/resume-renderer/drawing/style-values'
import { isRow } from './box-adaptations'
import { paddingOf } from './box-style'
import type { EngineBox, EngineNode } from './engine-nodes'

interface Content {
  style: EngineStyle
  children: EngineNode[]
}

/**
 * A column within a column that adds nothing of its own gives way to its children. The engine
 * measures what stands in a box again for each box around it, and places what follows a box wrong
 * when a page was started within.
 */
export function withoutPlainBoxes(content: Content): Content {
  if (isRow(content.style) || content.style.alignItems !== undefined) return content
  const { style, children } = withoutTopPadding(content)
  if (BORDERS.some((name) => style[name] !== undefined) || paddingOf(style).top > 0) {
    return { style, children }
  }
  return {
    style,
    children: children.flatMap((child) => (isPlain(child) ? contentsOf(child) : child)),
  }
}

const BORDERS = ['borderWidth', 'borderTopWidth'] as const

/** Each page that is started within a box would begin with the box's padding. */
function withoutTopPadding({ style, children }: Content): Content {
  const { top } = paddingOf(style)
  const [first, ...others] = children
  if (top === 0 || !first || !isFlowing(first) || !others.every(isFlowing)) {
    return { style, children }
  }
  return {
    style: { ...style, paddingTop: 0 },
    children: [withMargin(first, 'Top', top), ...others],
  }
}

/** A box that may be told by nothing but what stands in it. */
const PLAIN: readonly string[] = [
  'breakBefore',
  'columnGap',
  'flexDirection',
  'marginBottom',
  'marginTop',
  'minOrphanLines',
  'minWidowLines',
  'paddingTop',
  'position',
] satisfies (keyof EngineStyle)[]

export type Flowing = Exclude<EngineNode, string | { type: 'fixed' }>

type PlainBox = Omit<EngineBox, 'children'> & { children: Flowing[] }

function isPlain(node: EngineNode): node is PlainBox {
  if (typeof node === 'string' || node.type !== 'box' || node.href) return false
  const { style, children } = node
  return (
    !isRow(style) &&
    style.position !== 'absolute' &&
    !style.paddingTop &&
    children.length > 0 &&
    // What grows would grow into the room of the outer box.
    children.every((child) => isFlowing(child) && !(child.style.flexGrow ?? child.style.flex)) &&
    Object.entries(style).every(([name, value]) => value === undefined || PLAIN.includes(name)) &&
    isFlowing(node)
  )
}

export const isFlowing = (node: EngineNode): node is Flowing =>
  typeof node !== 'string' &&
  node.type !== 'fixed' &&
  node.style.position !== 'absolute' &&
  MARGINS.every((name) => typeof (node.style[name] ?? 0) === 'number')

const MARGINS = ['marginTop', 'marginBottom', 'marginVertical', 'margin'] as const

function contentsOf({ style, children }: PlainBox): Flowing[] {
  const { marginTop = 0, marginBottom = 0, breakBefore } = style
  return children.map((child, index) => {
    const isLast = index === children.length - 1
    const outer = isLast ? withMargin(child, 'Bottom', Number(marginBottom)) : child
    if (index > 0) return outer
    const first = withMargin(outer, 'Top', Number(marginTop))
    return breakBefore ? { ...first, style: { ...first.style, breakBefore } } : first
  })
}

function withMargin<Node extends Flowing>(node: Node, side: 'Top' | 'Bottom', added: number): Node {
  if (added === 0) return node
  return { ...node, style: { ...node.style, [`margin${side}`]: marginOf(node, side) + added } }
}

const marginOf = ({ style }: Flowing, side: 'Top' | 'Bottom') =>
  Number(style[`margin${side}`] ?? style.marginVertical ?? style.margin ?? 0)

/**
 * The engine drops the margin above what starts a page, but not that of a box that is kept whole:
 * what stands above such a box takes it over, unless a part of the box reaches into its margin.
 */
export function marginsAboveWhole({ style, children }: Content): Content {
  if (isRow(style)) return { style, children }
  const placed: EngineNode[] = []
  for (const child of children) {
    const above = placed.at(-1)
    if (above && isFlowing(above) && isFlowing(child) && isWhole(child) && !startsPage(child)) {
      placed[placed.length - 1] = withMargin(above, 'Bottom', marginOf(child, 'Top'))
      placed.push({ ...child, style: { ...child.style, marginTop: 0 } })
    } else placed.push(child)
  }
  return { style, children: placed }
}

const isWhole = (node: Flowing) =>
  node.style.wrap === false &&
  (!('children' in node) || node.children.every((child) => isFlowing(child)))

/**
 * A box in which a page is started becomes one box on each page: the engine would take it for one
 * that ends where it began, and go on from there.
 */
export function splitAtBreaks(box: EngineBox): EngineBox[] {
  const { style, children } = box
  const at = children.findIndex((child, index) => index > 0 && startsPage(child))
  if (at < 0 || isRow(style) || style.position === 'absolute' || style.wrap === false) return [box]
  const rest: EngineStyle = { ...style, paddingTop: 0, marginTop: 0, breakBefore: true }
  return [
    { ...box, children: children.slice(0, at) },
    ...splitAtBreaks({ ...box, style: rest, children: children.slice(at) }),
  ]
}

/**
 * Of a column in which a page is started, the engine stretches what stands in it down to the foot of
 * the first page: best a box that nobody sees.
 */
export function columnOverPages({ style, children }: Content): EngineNode[] {
  if (isRow(style) || !children.some((child, index) => index > 0 && startsPage(child))) {
    return children
  }
  return splitAtBreaks({ type: 'box', style: {}, children })
}

export const startsPage = (node: EngineNode) =>
  typeof node !== 'string' && node.type !== 'fixed' && node.style.breakBefore === true
