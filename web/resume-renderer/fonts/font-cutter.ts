import moduleAddress from 'harfbuzzjs/dist/harfbuzz-subset.wasm?url'
import { type FontCutter, createFontCutter } from './cut-font'

let starting: Promise<FontCutter> | undefined

export function startFontCutter(): Promise<FontCutter> {
  starting ??= loadSubsetter().catch((error: unknown) => {
    starting = undefined
    throw error
  })
  return starting
}

async function loadSubsetter(): Promise<FontCutter> {
  const response = await fetch(moduleAddress)
  if (!response.ok) throw new Error(`Font cutter: HTTP ${response.status}`)
  return createFontCutter(await WebAssembly.compile(await response.arrayBuffer()))
}
