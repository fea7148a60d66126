import type { ResumeDocument } from '@/web/model/resume/document'
import type { ResumeSectionKey } from '@/web/model/resume/sections'
import { boldWeight } from '@/web/resume-renderer/fonts/plan'
import type { SemanticNodeKind } from '@/web/resume-renderer/semantic/catalogue'
import type { SemanticNode, SemanticNodeKey } from '@/web/resume-renderer/semantic/node'
import {
  type NodeStyleRecord,
  plainRecord,
  type StructuralStyle,
  type StyleValue,
} from './node-style'

const textKinds: readonly SemanticNodeKind[] = [
  'name',
  'headline',
  'section-heading',
  'combined-text',
  'field',
  'link',
  'rich-heading',
  'paragraph',
  'list-marker',
  'list-item-content',
  'strong',
  'emphasis',
  'underline',
  'strike',
  'code',
  'text-span',
  'mark',
  'hard-break',
]
const headingKinds: readonly SemanticNodeKind[] = ['name', 'section-heading', 'rich-heading']

/** What the editor's settings say of each node: inheritance and relative units start from it. */
export function buildBaseStyles(
  document: ResumeDocument,
  tree: SemanticNode,
): ReadonlyMap<SemanticNodeKey, NodeStyleRecord> {
  const records = new Map<SemanticNodeKey, NodeStyleRecord>()
  const waiting = [tree]
  for (let node = waiting.pop(); node; node = waiting.pop()) {
    const style = styleOf(document, node)
    records.set(node.key, { ...plainRecord, style, structural: structureOf(document, node) })
    waiting.push(...node.children)
  }
  return records
}

/** The part of them that templates don't know themselves: how pages and sections break. */
export function buildBaseStructure(
  document: ResumeDocument,
  tree: SemanticNode,
): [SemanticNodeKey, NodeStyleRecord][] {
  const own: NodeStyleRecord = { ...plainRecord, structural: structureOf(document, tree) }
  const within = tree.kind === 'section' ? [] : tree.children
  return [[tree.key, own], ...within.flatMap((child) => buildBaseStructure(document, child))]
}

function styleOf({ picture, metadata }: ResumeDocument, node: SemanticNode) {
  const { colors } = metadata.design
  const { body, heading } = metadata.typography
  const regular = body.fontWeights[0] ?? '400'
  if (node.kind === 'page') {
    return {
      color: colors.text,
      'background-color': colors.background,
      'font-size': body.fontSize,
      'font-weight': regular,
      'line-height': body.lineHeight,
    }
  }
  if (node.kind === 'picture') {
    return {
      width: picture.size,
      height: picture.size,
      'object-fit': 'cover',
      'aspect-ratio': picture.aspectRatio,
      'border-radius': picture.borderRadius,
      'border-color': picture.borderColor,
      'border-width': picture.borderWidth,
      '-resume-shadow-color': picture.shadowColor,
      '-resume-shadow-width': picture.shadowWidth,
      transform: `rotate(${picture.rotation}deg)`,
    }
  }
  const style: Record<string, StyleValue> = {}
  if (textKinds.includes(node.kind)) {
    const isHeading = headingKinds.includes(node.kind)
    const isBold = node.kind === 'strong' || node.roles.includes('primary-text')
    const bold = boldWeight(body.fontFamily, body.fontWeights) ?? body.fontWeights.at(-1) ?? '600'
    const text = isHeading ? heading : body
    Object.assign(style, {
      color: colors.text,
      'font-size': text.fontSize,
      'font-weight': isHeading ? (heading.fontWeights.at(-1) ?? '600') : isBold ? bold : regular,
      'line-height': text.lineHeight,
    })
  }
  const isContactLink = node.kind === 'contact-item' && node.roles.includes('structured-link')
  if (node.kind === 'link' || isContactLink) {
    style['text-decoration'] = metadata.page.hideLinkUnderline ? 'none' : 'underline'
  }
  return style
}

const pageSizes = { a4: 'A4', letter: 'LETTER', 'free-form': { width: 595.28 } } as const

function structureOf(document: ResumeDocument, { kind, id = '' }: SemanticNode): StructuralStyle {
  if (kind === 'page') return { pageSize: pageSizes[document.metadata.page.format] }
  if (kind !== 'section') return {}
  const section =
    id === 'summary'
      ? document.summary
      : Object.hasOwn(document.sections, id)
        ? document.sections[id as ResumeSectionKey]
        : document.customSections.find((added) => added.id === id)
  return {
    ...(section?.keepTogether && { breakInside: 'avoid' as const }),
    ...(section?.startOnNewPage && { breakBefore: 'page' as const }),
  }
}
