import type { EngineStyle } from '@/web/resume-renderer/drawing/style-values'
import { isRow } from './box-adaptations'
import { pick, without } from './box-style'
import type { ConversionContext } from './conversion-context'
import type { EngineBox, EngineNode, EngineText } from './engine-nodes'
import { readMark } from './page-map'
import { type Flowing, isFlowing, startsPage } from './plain-boxes'

interface Content {
  style: EngineStyle
  children: EngineNode[]
}

/** A longer text would leave too much of a page empty when it moves on as a whole. */
const MOST_LINES = 5

/**
 * A heading and a short text right below it stay on one page. That keeps most headings from standing
 * alone at a page's foot without another run of the engine.
 */
export function headingWithText(content: Content, context: ConversionContext): Content {
  const { style, children } = content
  const heading = headingOf(children[0])
  if (heading === undefined || isRow(style) || style.alignItems !== undefined) return content
  const after = children.findIndex((child) => headingOf(child) !== heading)
  const kept = children.slice(0, after + 1)
  const mayMove = kept.every(
    (child, index): child is Flowing =>
      isFlowing(child) && !child.style.flexGrow && (index === 0 || !startsPage(child)),
  )
  if (after < 0 || !mayMove || !isShort(kept[after], context)) return content
  return { style, children: [together(kept), ...children.slice(after + 1)] }
}

/**
 * In a row with a mark, such as a timeline's dot, nothing moves on by itself: the mark would stay
 * behind. There only another run of the engine starts a page with the row.
 */
export function besideMark({ style, children }: Content, context: ConversionContext): EngineNode[] {
  if (!isRow(style) || children.every((child) => linesOf(child, context) > 0)) return children
  return children.map((child) => {
    if (typeof child === 'string' || child.type !== 'box') return child
    const [first, ...others] = child.children
    if (!first || !isFlowing(first) || first.style.wrap !== false) return child
    return { ...child, children: [{ ...first, style: without(first.style, ['wrap']) }, ...others] }
  })
}

const HEADING = /.*\/(section-heading|item-header|field-(name|position|phone|language|fluency))/

/** The key of the heading that a box belongs to. */
function headingOf(node: EngineNode | undefined): string | undefined {
  if (!node || typeof node === 'string') return undefined
  return HEADING.exec(readMark(node.marker?.file)?.key ?? '')?.[0]
}

export const isShort = (node: EngineNode | undefined, context: ConversionContext) =>
  linesOf(node, context) <= MOST_LINES

/** Guessed, for Chinese letters: the engine alone knows how high a box becomes. */
function linesOf(node: EngineNode | undefined, context: ConversionContext): number {
  if (!node) return 0
  if (typeof node === 'string' || node.type === 'text') {
    return Math.ceil((lettersOf(node) * context.fontSize) / context.columnWidth)
  }
  if (!('children' in node)) return 0
  const lines = node.children.map((child) => linesOf(child, context))
  const isInRow = 'style' in node && isRow(node.style)
  return isInRow ? Math.max(0, ...lines) : lines.reduce((sum, count) => sum + count, 0)
}

const lettersOf = (text: string | EngineText): number =>
  typeof text === 'string' ? text.length : text.runs.reduce((sum, run) => sum + lettersOf(run), 0)

/** What a page starts with needs no margin: it moves to the outer box. */
function together(kept: Flowing[]): EngineBox {
  const [first, ...others] = kept
  if (!first) return { type: 'box', style: {}, children: [] }
  const outer = ['marginTop', 'breakBefore'] as const
  return {
    type: 'box',
    style: { ...pick(first.style, outer), position: 'relative', wrap: false },
    children: [{ ...first, style: without(first.style, outer) }, ...others],
  }
}
