import type { EngineStyle } from '@/web/resume-renderer/drawing/style-values'
import { type Edges, edges, paddingOf, pick, without } from './box-style'
import type { EngineBox, EngineImage, EngineNode } from './engine-nodes'

/**
 * The layout engine lacks some of the web's boxes, or splits them badly over pages. Each function
 * rewrites one such box into an equal one that the engine draws right, and leaves all others alone.
 */

interface Content {
  style: EngineStyle
  children: EngineNode[]
}

export const CONTAINER_PROPERTIES = [
  'display',
  'flexDirection',
  'flexWrap',
  'justifyContent',
  'alignItems',
  'alignContent',
  'gap',
  'rowGap',
  'columnGap',
] as const

const OFFSETS = ['top', 'right', 'bottom', 'left'] as const

export const isRow = ({ flexDirection }: EngineStyle) =>
  flexDirection === 'row' || flexDirection === 'row-reverse'

/**
 * Gaps between the boxes of a column become margins, which may fall at a page's end. What starts a
 * page needs none.
 */
export function columnGap({ style, children }: Content): Content {
  const gap = style.rowGap ?? style.gap
  if (isRow(style) || typeof gap !== 'number' || gap === 0) return { style, children }
  const rest = without(style, ['rowGap', 'gap'])
  if (style.gap !== undefined) rest.columnGap ??= style.gap
  const side = style.flexDirection === 'column-reverse' ? 'Bottom' : 'Top'
  let first = true
  return {
    style: rest,
    children: children.map((child) => {
      if (!isInFlow(child)) return child
      if (first) {
        first = false
        return child
      }
      const margin = marginOf(child.style, side)
      if (margin === 'auto' || child.style.breakBefore) return child
      return { ...child, style: { ...child.style, [`margin${side}`]: margin + gap } }
    }),
  }
}

function marginOf(style: EngineStyle, side: 'Top' | 'Bottom'): number | 'auto' {
  const own = style[`margin${side}`] ?? style.marginVertical
  if (own === 'auto' || typeof own === 'number') return own
  if (style.margin === 'auto') return 'auto'
  return edges(style.margin)[side === 'Top' ? 'top' : 'bottom']
}

type Flowing = Exclude<EngineNode, string | { type: 'fixed' }>

const isInFlow = (child: EngineNode): child is Flowing =>
  typeof child !== 'string' && child.type !== 'fixed' && child.style.position !== 'absolute'

export function rowReverse({ style, children }: Content): Content {
  if (style.flexDirection !== 'row-reverse') return { style, children }
  const flowing = children.filter(isInFlow)
  const grows = flowing.some((child) => (child.style.flexGrow ?? child.style.flex ?? 0) > 0)
  let justifyContent = style.justifyContent ?? 'flex-start'
  if (justifyContent === 'space-between' && flowing.length < 2) justifyContent = 'flex-start'
  return {
    style: {
      ...style,
      flexDirection: 'row',
      justifyContent: grows ? style.justifyContent : swapped(justifyContent),
    },
    children: children.toReversed(),
  }
}

function swapped(justify: NonNullable<EngineStyle['justifyContent']>) {
  if (justify === 'flex-start') return 'flex-end'
  return justify === 'flex-end' ? 'flex-start' : justify
}

/** A bar along the whole box becomes a border, which the engine splits over pages. */
export function timelineBar({ style, children }: Content): Content {
  const bar = children.find(isTimelineBar)
  if (!bar) return { style, children }
  const { left, width, backgroundColor } = bar.style
  const margin = left + width / 2
  const content: EngineBox = {
    type: 'box',
    style: {
      position: 'relative',
      flexGrow: 1,
      ...pick(style, CONTAINER_PROPERTIES),
      marginLeft: -(margin + width),
    },
    children: children.filter((child) => child !== bar),
  }
  return {
    style: without(style, CONTAINER_PROPERTIES),
    children: [
      {
        type: 'box',
        style: {
          flexGrow: 1,
          marginLeft: margin,
          borderLeftWidth: width,
          borderLeftColor: backgroundColor,
        },
        children: [content],
      },
    ],
  }
}

type TimelineBar = EngineBox & {
  style: { left: number; width: number; backgroundColor: string }
}

function isTimelineBar(child: EngineNode): child is TimelineBar {
  if (typeof child === 'string' || child.type !== 'box') return false
  const { position, height, top, bottom, left, width, backgroundColor } = child.style
  return (
    position === 'absolute' &&
    height === undefined &&
    top === 0 &&
    bottom === 0 &&
    typeof left === 'number' &&
    typeof width === 'number' &&
    width > 0 &&
    backgroundColor !== undefined
  )
}

const SIDES = ['Top', 'Right', 'Bottom', 'Left'] as const

/** The engine draws thick borders half outside the box, so a box of its own draws them. */
export function thickBorder(content: Content): Content {
  const border = evenBorder(content.style)
  const { width, height } = content.style
  if (!border || typeof width !== 'number' || typeof height !== 'number') return content
  const padding = paddingOf(content.style)
  const radius = typeof content.style.borderRadius === 'number' ? content.style.borderRadius : 0
  const half = border.width / 2
  const drawn: EngineStyle = {
    position: 'absolute',
    left: half - padding.left - border.width,
    top: half - padding.top - border.width,
    width: width - border.width,
    height: height - border.width,
    borderWidth: border.width,
    borderColor: border.color,
  }
  if (radius > 0) drawn.borderRadius = Math.max(0, radius - half)
  return {
    style: {
      ...without(content.style, [
        'borderWidth',
        'borderColor',
        ...SIDES.flatMap((side) => [`border${side}Width`, `border${side}Color`] as const),
        'padding',
        'paddingHorizontal',
        'paddingVertical',
      ]),
      paddingTop: padding.top + border.width,
      paddingRight: padding.right + border.width,
      paddingBottom: padding.bottom + border.width,
      paddingLeft: padding.left + border.width,
    },
    children: [...content.children, { type: 'box', style: drawn, children: [] }],
  }
}

/** The border when it is thick and the same on all sides. */
function evenBorder(style: EngineStyle): { width: number; color: string } | undefined {
  const widths = new Set(SIDES.map((side) => style[`border${side}Width`] ?? style.borderWidth))
  const colors = new Set(SIDES.map((side) => style[`border${side}Color`] ?? style.borderColor))
  const [width] = widths
  const [color] = colors
  if (widths.size > 1 || colors.size > 1 || typeof width !== 'number' || color === undefined) {
    return undefined
  }
  return width >= 1.5 ? { width, color } : undefined
}

const RULE = ['borderTopWidth', 'borderTopColor'] as const

/**
 * The engine draws a border again on each page that a box goes on to, as if another section began
 * there. A rule above a column moves to its beginning, where that is kept whole.
 */
export function ruleAbove(style: EngineStyle, arrange: (style: EngineStyle) => Content): Content {
  if (style.borderTopWidth === undefined || hasOtherBorders(style) || isRow(style)) {
    return arrange(style)
  }
  const content = arrange(without(style, RULE))
  const [first, ...others] = content.children
  if (!first || !isFlowingBox(first) || first.style.wrap !== false) return arrange(style)
  const { marginTop = 0, ...rest } = first.style
  const ruled = { ...rest, ...pick(style, RULE), paddingTop: marginTop }
  return { style: content.style, children: [{ ...first, style: ruled }, ...others] }
}

const isFlowingBox = (node: EngineNode): node is EngineBox =>
  isInFlow(node) && node.type === 'box' && node.style.paddingTop === undefined

const hasOtherBorders = (style: EngineStyle) =>
  [style.borderWidth, style.borderRightWidth, style.borderBottomWidth, style.borderLeftWidth].some(
    (width) => width !== undefined,
  )

type Placed = EngineBox | EngineImage

/** A percentage offset becomes a spacer beside the box. */
export function percentageOffset(box: Placed, warn: (text: string) => void): Placed {
  const { left, right, top, bottom, position } = box.style
  const fromLeft = typeof left === 'string'
  if (!fromLeft && typeof right !== 'string') return box
  const inner = { ...box, style: without(box.style, OFFSETS) }
  if (position !== 'absolute' || (fromLeft && typeof right === 'string')) {
    warn('view: percentage offsets are only supported on one side of an absolute box')
    return inner
  }
  const spacer: EngineBox = {
    type: 'box',
    style: { width: fromLeft ? left : right, flexShrink: 0 },
    children: [],
  }
  const content = {
    ...inner,
    style: { ...inner.style, position: 'relative' as const, flexShrink: 0 },
  }
  return {
    type: 'box',
    style: {
      position: 'absolute',
      flexDirection: 'row',
      alignItems: 'flex-start',
      justifyContent: fromLeft ? 'flex-start' : 'flex-end',
      left: 0,
      right: 0,
      ...pick({ top, bottom }, ['top', 'bottom']),
    },
    children: fromLeft ? [spacer, content] : [content, spacer],
  }
}

/** A box held at one side keeps its own width instead of stretching to the other. */
export function oneSidedOffset(box: Placed): Placed {
  const { left, right, top, bottom, position, width } = box.style
  if (position !== 'absolute' || width !== undefined) return box
  if ((left === undefined) === (right === undefined)) return box
  return {
    type: 'box',
    style: {
      position: 'absolute',
      flexDirection: 'row',
      alignItems: 'flex-start',
      justifyContent: right === undefined ? 'flex-start' : 'flex-end',
      left: left ?? 0,
      right: right ?? 0,
      ...pick({ top, bottom }, ['top', 'bottom']),
    },
    children: [{ ...box, style: { ...without(box.style, OFFSETS), position: 'relative' } }],
  }
}

const MOVED_TO_STRUT = [
  'flex',
  'flexGrow',
  'flexShrink',
  'alignSelf',
  'margin',
  'marginTop',
  'marginRight',
  'marginBottom',
  'marginLeft',
  'marginHorizontal',
  'marginVertical',
] as const

/** A strut holds a box in a row open to its least width. */
export function minimumWidth<Box extends Exclude<EngineNode, string | { type: 'fixed' }>>(
  box: Box,
  rowParent: boolean,
): Box | EngineBox {
  const { minWidth, width, flexBasis, position } = box.style
  if (!rowParent || typeof minWidth !== 'number' || minWidth <= 0) return box
  if (width !== undefined || flexBasis !== undefined || position === 'absolute') return box
  return {
    type: 'box',
    style: { position: 'relative', ...pick(box.style, MOVED_TO_STRUT) },
    children: [
      { ...box, style: without(box.style, ['minWidth', ...MOVED_TO_STRUT]) },
      { type: 'box', style: { width: minWidth, height: 0 }, children: [] },
    ],
  }
}

interface PageFrame {
  width: number
  height: number
  margin: Edges
}

/** A box repeated on every page is cut into slices no higher than a page's content. */
export function pageFixedSlices(box: EngineBox, page: PageFrame): EngineBox[] {
  const { style } = box
  const width = measure(style.width, page.width)
  const height = measure(style.height, page.height)
  const right = measure(style.right, page.width) ?? 0
  const bottom = measure(style.bottom, page.height) ?? 0
  const left =
    measure(style.left, page.width) ??
    (width === undefined || style.right === undefined ? 0 : page.width - right - width)
  const top =
    measure(style.top, page.height) ??
    (height === undefined || style.bottom === undefined ? 0 : page.height - bottom - height)
  const total = height ?? page.height - top - bottom
  const slice = Math.max(1, page.height - page.margin.top - page.margin.bottom)
  const bare = without(style, [...OFFSETS, 'width', 'height'])
  const slices: EngineBox[] = []
  for (let from = 0; from < total; from += slice) {
    slices.push({
      ...box,
      style: {
        ...bare,
        position: 'absolute',
        left: left - page.margin.left,
        top: top + from - page.margin.top,
        width: width ?? page.width - left - right,
        height: Math.min(slice, total - from),
      },
      marker: { file: 'resume-fixed', line: 1, column: 1 },
    })
  }
  return slices
}

function measure(value: number | string | undefined, whole: number): number | undefined {
  if (typeof value !== 'string') return value
  return value.endsWith('%') ? (Number.parseFloat(value) / 100) * whole : undefined
}
