import type { EngineStyle } from '@/web/resume-renderer/drawing/style-values'
import type { Edges } from './box-style'

/** Says which résumé node a box stands for. It comes back with every box that was laid out for it. */
export interface SourceMarker {
  file: string
  line: number
  column: number
  /** The number of a box that asks to be kept whole. */
  whole?: number
}

/** What a marker's column says of a box within a list item. */
export const LIST_ROLES = { marker: 2, content: 3, item: 4 } as const

export const A4 = { width: 595.28, height: 841.89 }

/** A free-form page is first laid out this high, to measure its content. */
export const FREE_FORM_HEIGHT = 14_400

/** One font face as the engine takes it. */
export interface LoadedFont {
  family: string
  /** 100, 200, … 900 */
  weight: number
  italic: boolean
  /** The file in base64, as encoded text. */
  src: Uint8Array
}

export interface EngineDocument {
  metadata: { title?: string; author?: string; subject?: string; creator?: string; lang?: string }
  pages: EnginePage[]
}

export interface EnginePage {
  width: number
  height: number
  margin: Edges
  style: EngineStyle
  children: EngineNode[]
  /** Boxes at a fixed place of the page, repeated on every page that the content needs. */
  repeated: EngineBox[]
}

export type EngineNode = string | EngineBox | EngineText | EngineImage | EngineDrawing | EngineFixed

export interface EngineBox {
  type: 'box'
  style: EngineStyle
  children: EngineNode[]
  href?: string
  marker?: SourceMarker
}

export interface EngineText {
  type: 'text'
  style: EngineStyle
  runs: (string | EngineText)[]
  href?: string
  marker?: SourceMarker
}

export interface EngineImage {
  type: 'image'
  style: EngineStyle
  /** A data address, as encoded text. */
  src: Uint8Array
  width?: number
  height?: number
  marker?: SourceMarker
}

export interface EngineDrawing {
  type: 'drawing'
  style: EngineStyle
  width: number
  height: number
  content: string
  viewBox?: string
  marker?: SourceMarker
}

/** Repeated at the head of every page. */
export interface EngineFixed {
  type: 'fixed'
  children: EngineNode[]
  marker?: SourceMarker
}

export interface LaidOutBox {
  x: number
  y: number
  width: number
  height: number
  nodeType: string
  /** Only lines have it. */
  textContent?: string | null
  sourceLocation?: SourceMarker
  children: LaidOutBox[]
}

export interface LaidOutPage {
  width: number
  height: number
  /** What lies between the margins. */
  contentX: number
  contentY: number
  contentWidth: number
  contentHeight: number
  elements: LaidOutBox[]
}

export interface Layout {
  pages: LaidOutPage[]
}

export interface LayoutResult {
  pdf: Uint8Array
  layout: Layout
  warnings: string[]
}
