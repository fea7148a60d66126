import type { EngineStyle } from '@/web/resume-renderer/drawing/style-values'
import { isRow } from './box-adaptations'
import { pick, without } from './box-style'
import type { ConversionContext } from './conversion-context'
import type { EngineBox, EngineNode } from './engine-nodes'
import { readMark } from './page-map'
import { type Flowing, isFlowing, startsPage } from './plain-boxes'

interface Content {
  style: EngineStyle
  children: EngineNode[]
}

/** A longer text would leave too much of a page empty when it moves on as a whole. */
const MOST_LINES = 4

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

const HEADING = /.*\/(section-heading|item-header|field-(name|position|phone|language|fluency))/

/** The key of the heading that a box belongs to. */
function headingOf(node: EngineNode | undefined): string | undefined {
  if (!node || typeof node === 'string') return undefined
  return HEADING.exec(readMark(node.marker?.file)?.key ?? '')?.[0]
}

/** Guessed, for Chinese letters: the engine alone knows how long a text becomes. */
export const isShort = (
  node: EngineNode | undefined,
  { fontSize, columnWidth }: ConversionContext,
) => lengthOf(node) * fontSize <= MOST_LINES * columnWidth

function lengthOf(node: EngineNode | undefined): number {
  if (!node || typeof node === 'string') return node?.length ?? 0
  const parts = node.type === 'text' ? node.runs : 'children' in node ? node.children : []
  return parts.reduce((length, part) => length + lengthOf(part), 0)
}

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
