import address from '@formepdf/core/pkg-web/forme_bg.wasm?url'

/** The layout engine before it starts. A page compiles it once for all its workers. */
export async function compileEngine(): Promise<WebAssembly.Module> {
  const response = await fetch(address)
  if (!response.ok) throw new Error(`Layout engine: HTTP ${response.status}`)
  return response.headers.get('content-type') === 'application/wasm'
    ? WebAssembly.compileStreaming(response)
    : WebAssembly.compile(await response.arrayBuffer())
}
