import { type Element, isTag, type ParentNode } from 'domhandler'
import type { FunctionComponent, ReactNode } from 'react'
import { Link, Text, View } from '@/web/resume-renderer/drawing/primitives'
import type { Style } from '@/web/resume-renderer/drawing/style'
import {
  classesOf,
  hasAncestor,
  INDENT_POINTS,
  indentLevel,
  isElement,
  MARK_CLASS,
} from '@/web/resume-renderer/rich-text/elements'
import { type HtmlElementProps, HtmlText } from '@/web/resume-renderer/rich-text/HtmlText'
import {
  applyRenderedRichOrder,
  listItemKeys,
  richNodeKeyOfElement,
} from '@/web/resume-renderer/rich-text/nodes'
import { parseRichText } from '@/web/resume-renderer/rich-text/normalize'
import { nodeKeys } from '@/web/resume-renderer/semantic/node'
import { type BlockStyles, shrinkingText } from './base-styles'
import { numberOf } from './primitives'
import { useRender } from './render-context'
import { boxFlow, textFlow, useCurrentNodeKey, useSemanticResolver } from './semantic-runtime'
import { useTemplateStyles } from './template-context'

/** The share of a line's height above and below each paragraph and list item, at the most. */
const PROSE_SPACING = 0.2

const boldTags = ['b', 'strong', 'h1', 'h2', 'h3', 'h4', 'h5', 'h6']

/** One field of the current item that the author wrote with paragraphs, lists and marks. */
export function RichTextField({ field, html }: { field: string; html: string }) {
  const render = useRender()
  const tree = useSemanticResolver()
  const styles = useTemplateStyles()
  const fieldKey = tree.fieldKey(useCurrentNodeKey(), field)
  const richKey = nodeKeys.richText(fieldKey, field)
  if (!tree.isNodeVisible(richKey)) return null
  const fragment = parseRichText(html, render.rtl ? 'rtl' : 'ltr')
  applyRenderedRichOrder(fragment, richKey, tree.orderByRenderedKeys)
  const presentation = tree.resolveNode(richKey)

  const { fontSize, lineHeight } = render.typography.body
  // Points stand closer than entries do.
  const gap = Math.min(PROSE_SPACING * fontSize * lineHeight, render.spacing.itemGapY / 8)
  const spacing = { marginTop: gap, marginBottom: gap }
  const bold = { ...styles.bold, ...shrinkingText }
  const stylesheet = {
    ...Object.fromEntries(boldTags.map((tag) => [tag, bold])),
    li: spacing,
    p: { ...styles.richParagraph, ...shrinkingText, ...spacing },
    a: {
      ...styles.link,
      ...shrinkingText,
      textDecoration: render.metadata.page.hideLinkUnderline ? 'none' : 'underline',
    },
  }
  return (
    <View {...boxFlow(presentation)} style={[tree.resolveNode(fieldKey).style, presentation.style]}>
      <HtmlText fragment={fragment} stylesheet={stylesheet} renderers={renderers} />
    </View>
  )
}

function useElementNode(element: Element) {
  return useSemanticResolver().resolveNode(richNodeKeyOfElement(element) ?? '')
}

function InlineText({ element, style, children }: HtmlElementProps) {
  const node = useElementNode(element)
  return (
    <Text {...textFlow(node)} style={[style, node.style, shrinkingText]}>
      {children}
    </Text>
  )
}

/**
 * The layout paints nothing behind running text, on which the white text of a dark mark would
 * vanish: marks are underlined.
 */
function Span({ element, style, children }: HtmlElementProps) {
  const isMark = classesOf(element).includes(MARK_CLASS)
  const marked = { backgroundColor: undefined, color: undefined, textDecoration: 'underline' }
  return (
    <InlineText element={element} style={isMark ? [...style, marked] : style}>
      {children}
    </InlineText>
  )
}

function Heading(props: HtmlElementProps) {
  return (
    <Indented {...props}>
      <InlineText {...props} style={[...props.style, indentedBlock(props.element)]} />
    </Indented>
  )
}

function Block({ element, style, children }: HtmlElementProps) {
  const node = useElementNode(element)
  return (
    <View {...boxFlow(node)} style={[style, node.style]}>
      {children}
    </View>
  )
}

function List(props: HtmlElementProps) {
  return (
    <Indented {...props}>
      <Block {...props} style={[...props.style, indentedBlock(props.element)]} />
    </Indented>
  )
}

function Anchor({ element, style, children }: HtmlElementProps) {
  const node = useElementNode(element)
  return (
    <Link src={element.attribs.href} {...textFlow(node)} style={[style, node.style, shrinkingText]}>
      {children}
    </Link>
  )
}

const LineBreak = () => <Text>{'\n'}</Text>

function Rule({ element, style }: HtmlElementProps) {
  const line = { borderTopWidth: 0.5, borderTopColor: useRender().colors.text, marginVertical: 4 }
  return <View style={[line, style, useElementNode(element).style]} />
}

function Paragraph(props: HtmlElementProps) {
  const { direction } = useRender()
  const { element } = props
  const margins = hasAncestor(element, 'li') ? noMargins : edgeMargins(element)
  return (
    <Indented {...props}>
      <InlineText
        {...props}
        style={[...props.style, indentedBlock(element), margins, direction.text]}
      />
    </Indented>
  )
}

const noMargins: Style = { marginTop: 0, marginBottom: 0 }

/** Nothing stands above the first paragraph or list item of a field, or below the last. */
function edgeMargins(element: Element): Style {
  let root: ParentNode = element
  while (root.parent) root = root.parent
  const blocks = root.children.flatMap((child) => {
    if (!isTag(child)) return []
    return child.name === 'ul' || child.name === 'ol' ? child.children.filter(isTag) : child
  })
  return {
    ...(element === blocks[0] && { marginTop: 0 }),
    ...(element === blocks.at(-1) && { marginBottom: 0 }),
  }
}

function indentOf(element: Element): number {
  const level = element.attribs['data-indent'] ?? element.attribs['data-paragraph-indent']
  return hasAncestor(element, 'li') ? 0 : (indentLevel(level) ?? 0) * INDENT_POINTS
}

/** An indent that `Indented` draws is no margin as well. */
const indentedBlock = (element: Element): Style =>
  indentOf(element) > 0 ? { marginLeft: 0, marginRight: 0 } : {}

/** The indent gives way first in a narrow column, and leaves the text at least half of it. */
function Indented({ element, children }: { element: Element; children: ReactNode }) {
  const { direction } = useRender()
  const indent = indentOf(element)
  if (indent === 0) return children
  return (
    <View style={direction.row}>
      <View style={{ flexBasis: indent, flexShrink: 1 }} />
      <View style={{ flexBasis: '50%', flexGrow: 1, flexShrink: 0 }}>{children}</View>
    </View>
  )
}

function ListItem({ element, style, children }: HtmlElementProps) {
  const { direction } = useRender()
  const tree = useSemanticResolver()
  const styles = useTemplateStyles()
  const key = richNodeKeyOfElement(element) ?? ''
  const keys = listItemKeys(key)
  const item = tree.resolveNode(key)
  const marker = tree.resolveNode(keys.marker)
  const content = tree.resolveNode(keys.content)
  const parts = [
    {
      nodeKey: keys.marker,
      value: (
        <Text
          key="marker"
          data-resume-list-marker
          {...textFlow(marker)}
          style={[styles.richListItemMarker, markerWidth(element, styles), marker.style]}
        >
          {markerOf(element)}
        </Text>
      ),
    },
    {
      nodeKey: keys.content,
      value: (
        <View
          key="content"
          data-resume-list-content
          {...textFlow(content)}
          style={[styles.richListItemContent, content.style, shrinkingText]}
        >
          {children}
        </View>
      ),
    },
  ]
  return (
    <View
      data-resume-list-item
      {...boxFlow(item)}
      style={[...style, styles.richListItemRow, direction.row, edgeMargins(element), item.style]}
    >
      {tree.orderByRenderedKeys(parts)}
    </View>
  )
}

const siblingItems = ({ parent }: Element): Element[] =>
  (parent?.children ?? []).filter((child) => isElement(child, 'li'))

const isOrdered = ({ parent }: Element): boolean => parent !== null && isElement(parent, 'ol')

/** Of a list that goes on after something else, the first number is its own. */
const firstNumber = ({ parent }: Element): number =>
  (parent && isTag(parent) && Number.parseInt(parent.attribs['start'] ?? '', 10)) || 1

const markerOf = (item: Element): string =>
  isOrdered(item) ? `${firstNumber(item) + siblingItems(item).indexOf(item)}.` : '•'

/** Every number of a list has room for its widest. */
function markerWidth(item: Element, { text }: BlockStyles): Style {
  if (!isOrdered(item)) return {}
  const digits = String(firstNumber(item) + siblingItems(item).length - 1).length
  return { width: undefined, minWidth: digits * (numberOf(text.fontSize) ?? 0), flexShrink: 0 }
}

const renderers: Record<string, FunctionComponent<HtmlElementProps>> = {
  ...forTags(['h1', 'h2', 'h3', 'h4', 'h5', 'h6'], Heading),
  ...forTags(['b', 'strong', 'em', 'i', 'u', 's', 'strike', 'code'], InlineText),
  ...forTags(['ul', 'ol'], List),
  span: Span,
  blockquote: Block,
  a: Anchor,
  br: LineBreak,
  hr: Rule,
  p: Paragraph,
  li: ListItem,
}

function forTags(tags: string[], renderer: FunctionComponent<HtmlElementProps>) {
  return Object.fromEntries(tags.map((tag) => [tag, renderer]))
}
