import startModule from '@formepdf/core/pkg-web/forme.js'
import { findBuiltInFonts } from './built-in-fonts'
import type { LayoutResult } from './engine-nodes'
import { tellsTextLoss } from './layout-checks'

/** A text of JSON in pieces, encoded or not. */
export type Json = readonly (string | Uint8Array)[]

/** Lays out a document. */
export type EngineProgram = (json: Json) => LayoutResult

/**
 * Copies each piece into the engine's memory as it is. The engine's own calls take a whole text, and
 * read through its fonts, the largest part of it, with every document.
 */
export async function startEngineProgram(module: WebAssembly.Module): Promise<EngineProgram> {
  const {
    memory,
    render_pdf_with_layout: render,
    __wbindgen_malloc: allocate,
    __wbindgen_realloc: reallocate,
    __wbindgen_externrefs: references,
    __externref_table_dealloc: forget,
  } = await startModule({ module_or_path: module })
  const builtInFonts = findBuiltInFonts(memory)
  builtInFonts.show(false)

  function taken(reference: number): unknown {
    const value: unknown = references.get(reference)
    forget(reference)
    return value
  }

  function run(json: Json): LayoutResult {
    const room = json.reduce((sum, piece) => sum + longest(piece), 0)
    const start = allocate(room, 1) >>> 0
    const text = new Uint8Array(memory.buffer, start, room)
    let length = 0
    for (const piece of json) {
      if (typeof piece === 'string')
        length += encoder.encodeInto(piece, text.subarray(length)).written
      else {
        text.set(piece, length)
        length += piece.length
      }
    }
    const [result, error, failed] = render(reallocate(start, room, length, 1) >>> 0, length, 0, 0)
    // The engine throws plain texts.
    if (failed) throw new Error(String(taken(error)))
    const { warnings = [], ...laidOut } = taken(result) as Answer
    return { ...laidOut, warnings }
  }

  return (json) => {
    const result = run(json)
    if (!result.warnings.some(tellsTextLoss)) return result
    builtInFonts.show(true)
    try {
      return run(json)
    } finally {
      builtInFonts.show(false)
    }
  }
}

type Answer = Omit<LayoutResult, 'warnings'> & { warnings?: string[] }

const encoder = new TextEncoder()

/** A letter takes up to three bytes. */
const longest = (piece: string | Uint8Array) =>
  typeof piece === 'string' ? piece.length * 3 : piece.length
