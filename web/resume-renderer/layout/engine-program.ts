import startModule from '@formepdf/core/pkg-web/forme.js'
import type { LayoutResult } from './engine-nodes'

/** Lays out a document: its pieces, one after another, are a text of JSON. */
export type EngineProgram = (json: readonly Uint8Array[]) => LayoutResult

/**
 * Copies each piece into the engine's memory as it is. The engine's own calls take a whole text, and
 * read through its fonts, the largest part of it, with every document.
 */
export async function startEngineProgram(module: WebAssembly.Module): Promise<EngineProgram> {
  const {
    memory,
    render_pdf_with_layout: render,
    __wbindgen_malloc: allocate,
    __wbindgen_externrefs: references,
    __externref_table_dealloc: forget,
  } = await startModule({ module_or_path: module })

  function taken(reference: number): unknown {
    const value: unknown = references.get(reference)
    forget(reference)
    return value
  }

  return (json) => {
    const length = json.reduce((sum, piece) => sum + piece.length, 0)
    const start = allocate(length, 1) >>> 0
    const text = new Uint8Array(memory.buffer, start, length)
    let at = 0
    for (const piece of json) {
      text.set(piece, at)
      at += piece.length
    }
    const [result, error, failed] = render(start, length, 0, 0)
    // The engine throws plain texts.
    if (failed) throw new Error(String(taken(error)))
    const { warnings = [], ...laidOut } = taken(result) as Answer
    return { ...laidOut, warnings }
  }
}

type Answer = Omit<LayoutResult, 'warnings'> & { warnings?: string[] }
