const encoder = new TextEncoder()
const DIGITS = encoder.encode('ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/')

/** As encoded text: fonts are cut while someone types, and `btoa` would take four times as long. */
export function toBase64(bytes: Uint8Array): Uint8Array {
  const text = new Uint8Array(Math.ceil(bytes.length / 3) * 4)
  let at = 0
  for (let from = 0; from < bytes.length; from += 3) {
    const group =
      ((bytes[from] ?? 0) << 16) | ((bytes[from + 1] ?? 0) << 8) | (bytes[from + 2] ?? 0)
    for (let shift = 18; shift >= 0; shift -= 6) text[at++] = DIGITS[(group >> shift) & 63] ?? 0
  }
  return text.fill(0x3d, text.length - ((3 - (bytes.length % 3)) % 3))
}
