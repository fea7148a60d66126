import { type ChildNode, type Element, isTag, isText, type ParentNode } from 'domhandler'
import { Fragment, type FunctionComponent, type ReactNode } from 'react'
import { Text, View } from '@/web/resume-renderer/drawing/primitives'
import type { Style } from '@/web/resume-renderer/drawing/style'
import { classesOf, keepsWhitespace } from './elements'

export interface HtmlElementProps {
  element: Element
  /** The tag's own style, the stylesheet's, the element's: later ones win. */
  style: Style[]
  children: ReactNode
}

interface HtmlDrawing {
  /** Styles by tag, or by class with a dot before it. */
  stylesheet: Record<string, Style>
  /** Draw the elements of a tag; others become plain boxes and texts. */
  renderers: Record<string, FunctionComponent<HtmlElementProps>>
}

const inlineTags = new Set(
  'span br b strong i em u s strike mark code sub sup q cite abbr dfn small label'.split(' '),
)

const bold: Style = { fontWeight: 'bold' }
const italic: Style = { fontStyle: 'italic' }
const struck: Style = { textDecoration: 'line-through' }
const underlined: Style = { textDecoration: 'underline' }
const cell: Style = { flexGrow: 1, flexShrink: 1 }
const row: Style = { flexDirection: 'row' }

const tagStyles: Record<string, Style> = {
  ...Object.fromEntries(
    ['h1', 'h2', 'h3', 'h4', 'h5', 'h6', 'b', 'strong'].map((tag) => [tag, bold]),
  ),
  ...Object.fromEntries(['i', 'em', 'cite'].map((tag) => [tag, italic])),
  s: struck,
  strike: struck,
  u: underlined,
  a: underlined,
  li: row,
  tr: row,
  td: cell,
  th: { ...cell, ...bold },
}

/** A resume's HTML as boxes and texts of the page. */
export function HtmlText({ fragment, ...drawing }: HtmlDrawing & { fragment: ParentNode }) {
  return drawChildren(fragment, drawing, false)
}

const camelCase = (name: string): string =>
  name.toLowerCase().replaceAll(/-([a-z])/g, (_, letter: string) => letter.toUpperCase())

/** An element's own declarations; what the page can't draw is left out when it is laid out. */
function parseInlineStyle(text = ''): Style {
  const declarations = text.split(';').flatMap((declaration): [string, string | string[]][] => {
    const colon = declaration.indexOf(':')
    const name = camelCase(declaration.slice(0, Math.max(0, colon)).trim())
    const value = declaration.slice(colon + 1).trim()
    if (!name || !value) return []
    if (name === 'background') return [['backgroundColor', value]]
    if (name !== 'fontFamily') return [[name, value]]
    return [[name, value.split(',').map((family) => family.trim().replaceAll(/^["']|["']$/g, ''))]]
  })
  return Object.fromEntries(declarations) as Style
}

function styleOf(element: Element, stylesheet: HtmlDrawing['stylesheet']): Style[] {
  const selectors = [element.name, ...classesOf(element).map((name) => `.${name}`)]
  return [
    tagStyles[element.name],
    ...Object.entries(stylesheet).map(([selector, style]) =>
      selectors.includes(selector) ? style : undefined,
    ),
    parseInlineStyle(element.attribs.style),
  ].filter((style) => style !== undefined)
}

const isInlineElement = (node: ParentNode): boolean => isTag(node) && inlineTags.has(node.name)

function isBlock(node: ChildNode): boolean {
  if (!isTag(node)) return false
  const { display } = parseInlineStyle(node.attribs.style)
  return (
    (node.name !== 'a' && !isInlineElement(node)) ||
    display === 'flex' ||
    display === 'block' ||
    node.children.some(isBlock)
  )
}

const SPACES = /[\t\n\f\r ]+/g

/** As a browser: none beside blocks, one between words. */
function collapse(text: string, parent: ParentNode, before?: ChildNode, after?: ChildNode): string {
  const opens = !isInlineElement(parent) && (!before || isBlock(before))
  const collapsed = text.replaceAll(SPACES, ' ')
  const started = opens ? collapsed.replace(/^ /, '') : collapsed
  return after && isBlock(after) ? started.replace(/ $/, '') : started
}

function drawChildren(parent: ParentNode, drawing: HtmlDrawing, keepsSpaces: boolean): ReactNode {
  const keeps = keepsSpaces || (isTag(parent) && keepsWhitespace(parent))
  const groups: { block: boolean; nodes: ChildNode[]; drawn: ReactNode[] }[] = []
  for (const [index, node] of parent.children.entries()) {
    const drawn = isText(node)
      ? keeps
        ? node.data
        : collapse(node.data, parent, parent.children[index - 1], parent.children[index + 1])
      : isTag(node) && (
          <HtmlElement key={index} element={node} drawing={drawing} keepsSpaces={keeps} />
        )
    if (!drawn) continue
    const block = isBlock(node)
    if (groups.at(-1)?.block !== block) groups.push({ block, nodes: [], drawn: [] })
    groups.at(-1)!.nodes.push(node)
    groups.at(-1)!.drawn.push(drawn)
  }
  return groups.map(({ block, nodes, drawn }, index) => {
    const [first, ...others] = nodes
    const isOneElement = others.length === 0 && first && isTag(first)
    // Texts within a text flow on by themselves.
    const flows = block || isInlineElement(parent) || isOneElement
    return flows ? <Fragment key={index}>{drawn}</Fragment> : <Text key={index}>{drawn}</Text>
  })
}

function HtmlElement({
  element,
  drawing,
  keepsSpaces,
}: {
  element: Element
  drawing: HtmlDrawing
  keepsSpaces: boolean
}) {
  const style = styleOf(element, drawing.stylesheet)
  const children = drawChildren(element, drawing, keepsSpaces)
  const Renderer = drawing.renderers[element.name]
  if (Renderer) {
    return (
      <Renderer element={element} style={style}>
        {children}
      </Renderer>
    )
  }
  return isBlock(element) ? (
    <View style={style}>{children}</View>
  ) : (
    <Text style={style}>{children}</Text>
  )
}
