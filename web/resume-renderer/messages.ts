import type { PageMap } from './layout/page-map'

/** The first message to a worker. Without a compiled engine the worker compiles its own. */
export interface WorkerStart {
  engine: WebAssembly.Module | undefined
}

/** From a page to the rendering worker. */
export interface RenderRequest {
  id: number
  /** The document as text, which takes less of the page's time than the document itself. */
  json: string
}

/** Durations in milliseconds. */
export interface RenderMetrics {
  /** Planning and loading the fonts, and loading the icons. */
  resourcesMs: number
  treeMs: number
  imagesMs: number
  /** Over all passes. */
  convertMs: number
  engineMs: number
  /** Runs of the layout engine. */
  passes: number
  totalMs: number
  /** From the request's arrival to its reply. */
  workerMs: number
}

export type RenderReply =
  | {
      id: number
      buffer: ArrayBuffer
      pageMap: PageMap
      /** What no font has. */
      leftOut: string[]
      metrics: RenderMetrics
    }
  | { id: number; error: string }
