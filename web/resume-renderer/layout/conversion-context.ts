import type { Rgb } from '@/web/resume-renderer/drawing/colors'
import { type EngineStyle, toPoints } from '@/web/resume-renderer/drawing/style-values'
import { isRow } from './box-adaptations'
import { type Edges, edges, paddingOf } from './box-style'
import { A4, type EngineBox, FREE_FORM_HEIGHT, type LIST_ROLES } from './engine-nodes'

/** What an element's place in the drawing means for it. */
export interface ConversionContext {
  fontSize: number
  pageWidth: number
  pageHeight: number
  /** Of the innermost box around that has a width of its own. */
  columnWidth: number
  inText: boolean
  parentPadding: Edges
  insideRow: boolean
  rowParent: boolean
  backdrop: Rgb
  /** Takes the page's repeated boxes; only while its direct children are converted. */
  repeated?: EngineBox[]
  nodeKey?: string
  listItem?: { index: number; role: keyof typeof LIST_ROLES }
}

const LETTER = { width: 612, height: 792 }
export const WHITE: Rgb = { red: 255, green: 255, blue: 255 }

export function pageContext(size: unknown): ConversionContext {
  const { width, height } = pageSize(size)
  return {
    fontSize: 12,
    pageWidth: width,
    pageHeight: height,
    columnWidth: width,
    inText: false,
    parentPadding: edges(0),
    insideRow: false,
    rowParent: false,
    backdrop: WHITE,
  }
}

function pageSize(size: unknown): { width: number; height: number } {
  if (size === 'LETTER') return LETTER
  if (typeof size !== 'object' || size === null || !('width' in size)) return A4
  return {
    width: Number(size.width),
    height: 'height' in size ? Number(size.height) : FREE_FORM_HEIGHT,
  }
}

export function childContext(
  context: ConversionContext,
  style: EngineStyle,
  backdrop: Rgb,
): ConversionContext {
  const row = isRow(style)
  return {
    ...context,
    repeated: undefined,
    fontSize: style.fontSize ?? context.fontSize,
    backdrop,
    columnWidth: share(style.width, context.columnWidth),
    parentPadding: paddingOf(style),
    insideRow: context.insideRow || row,
    rowParent: row,
  }
}

function share(width: number | string | undefined, whole: number): number {
  if (typeof width === 'string') return (Number.parseFloat(width) / 100) * whole
  return width ?? whole
}

export function points(value: unknown, context: ConversionContext) {
  const length = toPoints(value, context)
  return typeof length === 'number' ? length : undefined
}

/** A free-form page is the only one, however long. */
export const hasPages = ({ pageHeight }: ConversionContext) => pageHeight !== FREE_FORM_HEIGHT
