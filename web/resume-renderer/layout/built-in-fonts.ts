/**
 * The engine brings fonts of its own for characters that no other font has, and reads every one of
 * their letters with each document: a quarter of its work on a page. Hidden, they seem to have none.
 */
export function findBuiltInFonts(memory: WebAssembly.Memory) {
  const bytes = new DataView(memory.buffer)
  const maps = characterMaps(memory).map((at) => ({ at, count: bytes.getUint16(at + 2) }))
  return {
    show(shown: boolean) {
      const now = new DataView(memory.buffer)
      for (const { at, count } of maps) now.setUint16(at + 2, shown ? count : 0)
    },
  }
}

const CMAP = 0x636d_6170
const TRUETYPE = 0x0001_0000

/** Where each font's table begins that leads from characters to glyphs. */
function characterMaps(memory: WebAssembly.Memory): number[] {
  const all = new Uint8Array(memory.buffer)
  const bytes = new DataView(memory.buffer)
  const found: number[] = []
  const last = all.length - 16
  for (let at = all.indexOf(0x63); at >= 0 && at < last; at = all.indexOf(0x63, at + 1)) {
    if (bytes.getUint32(at) !== CMAP) continue
    // A font begins with a list of its tables, 16 bytes for each.
    let font = at - 12
    while (font > at - 512 && bytes.getUint32(font) !== TRUETYPE) font -= 16
    if (bytes.getUint32(font) === TRUETYPE) found.push(font + bytes.getUint32(at + 8))
  }
  return found
}
