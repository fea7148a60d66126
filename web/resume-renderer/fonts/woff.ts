const WOFF_SIGNATURE = 0x774f4646 // "wOFF"

export const isWoff = (bytes: Uint8Array) =>
  bytes.length >= 12 && view(bytes).getUint32(0) === WOFF_SIGNATURE

/** Unpacks a WOFF 1.0 file into the plain font that the layout engine reads. */
export async function woffToSfnt(woff: Uint8Array): Promise<Uint8Array> {
  const source = view(woff)
  const count = source.getUint16(12)
  const tables = await Promise.all(
    Array.from({ length: count }, async (_, index) => {
      const entry = 44 + 20 * index
      const offset = source.getUint32(entry + 4)
      const packed = source.getUint32(entry + 8)
      const data = woff.subarray(offset, offset + packed)
      return {
        tag: source.getUint32(entry),
        checksum: source.getUint32(entry + 16),
        data: packed < source.getUint32(entry + 12) ? await inflate(data) : data,
      }
    }),
  )
  const head = 12 + 16 * count
  const font = new Uint8Array(tables.reduce((size, { data }) => size + padded(data.length), head))
  const target = view(font)
  const entrySelector = Math.floor(Math.log2(Math.max(1, count)))
  const searchRange = 16 * 2 ** entrySelector
  target.setUint32(0, source.getUint32(4))
  target.setUint16(4, count)
  target.setUint16(6, searchRange)
  target.setUint16(8, entrySelector)
  target.setUint16(10, 16 * count - searchRange)
  let offset = head
  for (const [index, { tag, checksum, data }] of tables.entries()) {
    const record = 12 + 16 * index
    target.setUint32(record, tag)
    target.setUint32(record + 4, checksum)
    target.setUint32(record + 8, offset)
    target.setUint32(record + 12, data.length)
    font.set(data, offset)
    offset += padded(data.length)
  }
  return font
}

async function inflate(data: Uint8Array): Promise<Uint8Array> {
  const stream = new Blob([data as Uint8Array<ArrayBuffer>])
    .stream()
    .pipeThrough(new DecompressionStream('deflate'))
  return new Uint8Array(await new Response(stream).arrayBuffer())
}

const padded = (length: number) => Math.ceil(length / 4) * 4

const view = (bytes: Uint8Array) => new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength)
