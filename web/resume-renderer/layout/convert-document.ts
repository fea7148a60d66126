import { webAddress } from '@/web/model/resume/web-address'
import type { HostElement, HostNode } from '@/web/resume-renderer/drawing/element-tree'
import { type StyleList, mergeStyle } from '@/web/resume-renderer/drawing/style'
import {
  type EngineStyle,
  convertStyleValues,
  flattenTranslucentColors,
} from '@/web/resume-renderer/drawing/style-values'
import { withoutEmoji } from '@/web/resume-renderer/fonts/scripts'
import {
  columnGap,
  isRow,
  minimumWidth,
  oneSidedOffset,
  percentageOffset,
  rowReverse,
  ruleAbove,
  thickBorder,
  timelineBar,
} from './box-adaptations'
import { paddingOf, without } from './box-style'
import {
  type ConversionContext,
  WHITE,
  childContext,
  hasPages,
  pageContext,
  points,
} from './conversion-context'
import type { EngineBox, EngineDocument, EngineNode, EnginePage, EngineText } from './engine-nodes'
import { besideMark, headingWithText, isShort } from './headings'
import { type LoadedImage, placeImage } from './images'
import { type Counts, convertedOnce } from './kept-conversions'
import { canHyphenate, textsIn } from './long-words'
import { parseSemanticNodeKey } from './node-key'
import { columnOverPages, marginsAboveWhole, splitAtBreaks, withoutPlainBoxes } from './plain-boxes'
import { printable, withNarrowApostrophes } from './printable'
import { withMarker } from './source-markers'
import { hasBoxStyle, singleRun, splitTextStyle } from './text-box'

export interface ConversionOptions {
  images?: ReadonlyMap<string, LoadedImage>
  keepNestedRowsWhole?: boolean
  /** List items, counted through the document, that start a new page. */
  breakBeforeListItems?: ReadonlySet<number>
  /** Keys of sections and entries that start a new page. */
  breakBeforeSections?: ReadonlySet<string>
  /** The text's font is a Chinese one. */
  isChineseFont?: boolean
  /** Emoji are left out when there is no font for them. */
  withoutEmoji?: boolean
  /** Characters that no font has. */
  unprintable?: ReadonlySet<string>
  /** Addresses that are too long for a line, and how they stand on several. */
  brokenAddresses?: readonly (readonly [string, string])[]
  /** Boxes, counted through the document, that may split although they ask to be kept whole. */
  splitBoxes?: ReadonlySet<number>
}

interface Prepared {
  style: EngineStyle
  /** For the element's children. */
  inside: ConversionContext
}

/** Turns what a template has drawn into the layout engine's document. */
export function convertToEngineDocument(
  nodes: readonly HostNode[],
  options: ConversionOptions = {},
): { document: EngineDocument; warnings: string[] } {
  const root = nodes.find((node) => isElement(node) && node.type === 'Document')
  if (!root || !isElement(root)) throw new Error("The resume didn't render a <Document>.")
  return new Conversion(root, options).run()
}

class Conversion {
  readonly #root: HostElement
  readonly #options: ConversionOptions
  readonly #textDefaults: EngineStyle
  readonly #settings: string
  readonly #warnings = new Set<string>()
  #counts: Counts = { listItems: 0, boxes: 0 }

  constructor(root: HostElement, options: ConversionOptions) {
    this.#root = root
    this.#options = options
    const { hyphenation, language } = root.props
    this.#textDefaults = {
      lineBreaking: 'greedy',
      hyphens: hyphenation === 'auto' ? 'auto' : 'manual',
    }
    if (typeof language === 'string') this.#textDefaults.lang = language
    this.#settings = JSON.stringify([this.#textDefaults, options], (_, value: unknown) =>
      value instanceof Set ? [...value] : value,
    )
  }

  run() {
    const { title, author, subject, creator, language } = this.#root.props
    const metadata = Object.fromEntries(
      Object.entries({ title, author, subject, creator, lang: language }).flatMap(([name, value]) =>
        typeof value === 'string' && value !== '' ? [[name, printable(value)]] : [],
      ),
    )
    const pages = this.#root.children
      .filter((child) => isElement(child))
      .filter((child) => child.type === 'Page')
      .map((page) => this.#page(page))
    return { document: { metadata, pages }, warnings: [...this.#warnings] }
  }

  #page(element: HostElement): EnginePage {
    const context = pageContext(element.props.size)
    const merged = mergeStyle(element.props.style as StyleList)
    const all = convertStyleValues(merged, context).style
    const margin = paddingOf(all)
    const flat = flattenTranslucentColors(
      without(all, [
        'padding',
        'paddingHorizontal',
        'paddingVertical',
        'paddingTop',
        'paddingRight',
        'paddingBottom',
        'paddingLeft',
      ]),
      WHITE,
    )
    const key = element.props['data-resume-node']
    const inside = childContext(
      typeof key === 'string' && key !== '' ? { ...context, nodeKey: key } : context,
      flat.style,
      flat.backdrop,
    )
    const repeated: EngineBox[] = []
    const { style, children } = arranged(
      flat.style,
      this.#children(element.children, { ...inside, repeated }),
    )
    const { pageWidth: width, pageHeight: height } = context
    return { width, height, margin, style, children, repeated }
  }

  #printed(written: string): string {
    const { unprintable, isChineseFont, brokenAddresses = [] } = this.#options
    const text = isChineseFont ? withNarrowApostrophes(printable(written)) : printable(written)
    const known = this.#options.withoutEmoji ? withoutEmoji(text) : text
    const left = unprintable?.size
      ? Array.from(known, (letter) => (unprintable.has(letter) ? '' : letter)).join('')
      : known
    return brokenAddresses.reduce((all, [address, lines]) => all.replaceAll(address, lines), left)
  }

  #children(nodes: readonly HostNode[], context: ConversionContext): EngineNode[] {
    return nodes.flatMap((node) => this.#node(node, context))
  }

  #node(node: HostNode, outer: ConversionContext): EngineNode[] {
    if (!isElement(node)) {
      return [this.#printed(node.text)]
    }
    const context = this.#identified(node, outer)
    switch (node.type) {
      case 'View':
        return this.#part(node, context)
      case 'Text':
      case 'Link':
        return this.#text(node, context)
      case 'Image':
        return this.#image(node, context)
      case 'Svg':
        return this.#svg(node, context)
      default:
        this.#warnings.add(`Unknown element ${node.type}`)
        return []
    }
  }

  /** Notes which résumé node and which list item the element belongs to. */
  #identified({ props }: HostElement, outer: ConversionContext): ConversionContext {
    const context = { ...outer }
    const key = props['data-resume-node']
    if (typeof key === 'string' && key !== '') context.nodeKey = key
    if (props['data-resume-list-item']) {
      context.listItem = { index: this.#counts.listItems, role: 'item' }
      this.#counts.listItems += 1
    } else if (context.listItem) {
      if (props['data-resume-list-marker']) {
        context.listItem = { ...context.listItem, role: 'marker' }
      } else if (props['data-resume-list-content']) {
        context.listItem = { ...context.listItem, role: 'content' }
      }
    }
    return context
  }

  #part(element: HostElement, context: ConversionContext): EngineNode[] {
    if (context.repeated) return this.#view(element, context)
    const before = { ...this.#counts }
    const { nodes, after } = convertedOnce({ element, context, before }, this.#settings, () => ({
      nodes: this.#view(element, context),
      after: { ...this.#counts },
    }))
    this.#counts = { ...after }
    return nodes
  }

  #view(element: HostElement, context: ConversionContext): EngineNode[] {
    const prepared = this.#prepare(element, context)
    if (!prepared) return []
    const { box: number, style: base } = this.#baseStyle(element, prepared.style, context)
    const children = this.#children(element.children, prepared.inside)
    const arrange = (style: EngineStyle) =>
      headingWithText(arranged(style, children), prepared.inside)
    const content = timelineBar(isSection(element) ? ruleAbove(base, arrange) : arrange(base))
    if (hasPages(context) && this.#startsPage(element, context)) content.style.breakBefore = true
    if (isRow(prepared.style) && content.children.some(breaksBefore)) {
      content.style.breakBefore = true
      content.children = content.children.map(withoutBreak)
    }
    content.children = besideMark(content, context)
    if (context.rowParent) content.children = columnOverPages(content)
    if (this.#options.keepNestedRowsWhole && context.insideRow && isRow(prepared.style)) {
      this.#keepWhole(content.style, number)
    }
    const isListItem = element.props['data-resume-list-item']
    if (isListItem && content.children.every((child) => isShort(child, context))) {
      this.#keepWhole(content.style, number)
    }
    const box = withMarker(element, context, { type: 'box', ...thickBorder(content) }, number)
    if (element.props.fixed) {
      if (!context.repeated) return [box]
      if (box.style.position !== 'absolute') return [{ type: 'fixed', children: [box] }]
      context.repeated.push(box)
      return []
    }
    const pieces = context.rowParent ? [box] : splitAtBreaks(box)
    if (pieces.length > 1) return pieces
    const placed = oneSidedOffset(percentageOffset(box, (text) => this.#warnings.add(text)))
    return [minimumWidth(placed, context.rowParent)]
  }

  #startsPage({ props }: HostElement, { listItem }: ConversionContext) {
    const { breakBeforeSections, breakBeforeListItems } = this.#options
    const key = props['data-resume-node']
    return (
      (typeof key === 'string' && breakBeforeSections?.has(key)) ||
      (listItem?.role === 'item' &&
        Boolean(props['data-resume-list-item']) &&
        breakBeforeListItems?.has(listItem.index))
    )
  }

  #text(element: HostElement, context: ConversionContext): EngineNode[] {
    const prepared = this.#prepare(element, context)
    if (!prepared) return []
    const { box: number, style } = this.#baseStyle(element, prepared.style, context)
    const href =
      element.type === 'Link' && typeof element.props.src === 'string'
        ? webAddress(printable(element.props.src))
        : undefined
    const marked = <Node extends Exclude<EngineNode, string>>(node: Node) =>
      withMarker(element, context, node, number)

    if (!context.inText && isBlank(element)) {
      return [marked({ type: 'box', style, children: [] })]
    }
    if (!context.inText && !element.children.every(isInline)) {
      const children = this.#mixedContent(element.children, prepared.inside)
      return [
        marked({
          type: 'box',
          style: { ...style, flexDirection: style.flexDirection ?? 'column' },
          children,
          href,
        }),
      ]
    }
    const runs = this.#inline(element.children, { ...prepared.inside, inText: true })
    const full = { ...this.#textStyle(element.children), ...style }
    if (context.inText) return [marked({ type: 'text', style: full, runs, href })]
    if (!context.rowParent && !hasBoxStyle(full)) {
      const text = singleRun({ type: 'text', style: full, runs, href })
      return [minimumWidth(marked(text), context.rowParent)]
    }
    const styles = splitTextStyle(full)
    const text = marked(singleRun({ type: 'text', style: styles.text, runs, href }))
    const box = marked<EngineBox>({ type: 'box', style: styles.box, children: [text] })
    return [minimumWidth(box, context.rowParent)]
  }

  #textStyle(nodes: readonly HostNode[]): EngineStyle {
    const defaults = this.#textDefaults
    if (defaults.hyphens !== 'auto' || canHyphenate(textsIn(nodes).join(''))) return defaults
    return { ...defaults, hyphens: 'manual' }
  }

  #inline(nodes: readonly HostNode[], context: ConversionContext): EngineText['runs'] {
    return this.#children(nodes, context).filter(
      (node): node is string | EngineText => typeof node === 'string' || node.type === 'text',
    )
  }

  /** Texts beside pictures and boxes: each row of texts becomes one, the rest stands between them. */
  #mixedContent(nodes: readonly HostNode[], context: ConversionContext): EngineNode[] {
    const result: EngineNode[] = []
    let texts: HostNode[] = []
    const flush = () => {
      const [only] = texts
      if (texts.length === 1 && only && isElement(only)) result.push(...this.#node(only, context))
      else if (texts.length > 0) {
        const runs = this.#inline(texts, { ...context, inText: true })
        result.push({ type: 'text', style: this.#textStyle(texts), runs })
      }
      texts = []
    }
    for (const node of nodes) {
      if (isInline(node)) texts.push(node)
      else {
        flush()
        result.push(...this.#node(node, context))
      }
    }
    flush()
    return result
  }

  #image(element: HostElement, context: ConversionContext): EngineNode[] {
    const { src } = element.props
    const image = typeof src === 'string' ? this.#options.images?.get(src) : undefined
    const prepared = image && this.#prepare(element, context)
    if (!prepared) return []
    const placed = withMarker(element, context, placeImage(image, prepared.style))
    return [percentageOffset(placed, (text) => this.#warnings.add(text))]
  }

  #svg(element: HostElement, context: ConversionContext): EngineNode[] {
    const prepared = this.#prepare(element, context)
    if (!prepared) return []
    const { props } = element
    const { style } = prepared
    const width = points(props.width, context) ?? points(style.width, context) ?? 12
    const height = points(props.height, context) ?? points(style.height, context) ?? width
    const opacity = typeof props.opacity === 'number' ? { opacity: props.opacity } : {}
    return [
      withMarker(element, context, {
        type: 'drawing',
        width,
        height,
        content: typeof props.content === 'string' ? props.content : '',
        viewBox: typeof props.viewBox === 'string' ? props.viewBox : undefined,
        style: { ...style, ...opacity },
      }),
    ]
  }

  #prepare(element: HostElement, context: ConversionContext): Prepared | undefined {
    const merged = mergeStyle(element.props.style as StyleList)
    const { style: converted, dropped, hidden } = convertStyleValues(merged, context)
    for (const property of dropped) {
      this.#warnings.add(`${element.type.toLowerCase()}: ${property} isn't supported`)
    }
    if (hidden) return undefined
    const { style, backdrop } = flattenTranslucentColors(converted, context.backdrop)
    const inside = childContext(context, style, backdrop)
    if (style.position === 'absolute') {
      for (const side of ['top', 'right', 'bottom', 'left'] as const) {
        const offset = style[side]
        if (typeof offset === 'number') style[side] = offset - context.parentPadding[side]
      }
    }
    return { style, inside }
  }

  #baseStyle({ props }: HostElement, style: EngineStyle, context: ConversionContext) {
    const box = this.#counts.boxes
    this.#counts.boxes += 1
    const base: EngineStyle = {
      ...style,
      position: style.position ?? 'relative',
      // Of three lines the engine would leave one behind, rather than send one ahead.
      minOrphanLines: count(props.orphans) ?? 3,
      minWidowLines: count(props.widows) ?? 2,
    }
    if (props.break === true && hasPages(context)) base.breakBefore = true
    if (props.wrap === false) this.#keepWhole(base, box)
    return { box, style: base }
  }

  #keepWhole(style: EngineStyle, box: number) {
    if (!this.#options.splitBoxes?.has(box)) style.wrap = false
  }
}

const arranged = (style: EngineStyle, children: EngineNode[]) =>
  marginsAboveWhole(withoutPlainBoxes(rowReverse(columnGap({ style, children }))))

const count = (value: unknown) => (typeof value === 'number' ? value : undefined)

function isSection({ props }: HostElement) {
  const key = props['data-resume-node']
  return typeof key === 'string' && parseSemanticNodeKey(key)?.kind === 'section'
}

const isElement = (node: HostNode): node is HostElement => node.type !== '#text'

const isInline = (node: HostNode) =>
  !isElement(node) || node.type === 'Text' || node.type === 'Link'

function isBlank(node: HostNode): boolean {
  return isElement(node) ? isInline(node) && node.children.every(isBlank) : node.text === ''
}

const breaksBefore = (node: EngineNode) =>
  typeof node !== 'string' && node.type !== 'fixed' && node.style.breakBefore === true

function withoutBreak(node: EngineNode): EngineNode {
  if (typeof node === 'string' || node.type === 'fixed') return node
  return { ...node, style: without(node.style, ['breakBefore']) }
}
