export const imageMediaTypes = {
  png: 'image/png',
  jpeg: 'image/jpeg',
  webp: 'image/webp',
} as const

interface ImageFormat {
  format: keyof typeof imageMediaTypes
  width: number
  height: number
  /** A photo as its camera was held; a note beside it says how to turn it upright. */
  isTurned?: boolean
  /** In the four colours of a printing press, as photo studios hand out. */
  isForPress?: boolean
}

/** Recognises a picture by its first bytes, whatever its address or its server say. */
export function sniffImageFormat(bytes: Uint8Array): ImageFormat | undefined {
  if (byte(bytes, 0) === 0x89 && text(bytes, 1, 3) === 'PNG') {
    return { format: 'png', width: uint32(bytes, 16), height: uint32(bytes, 20) }
  }
  if (byte(bytes, 0) === 0xff && byte(bytes, 1) === 0xd8) return jpegSize(bytes)
  if (text(bytes, 0, 4) === 'RIFF' && text(bytes, 8, 4) === 'WEBP') return webpSize(bytes)
  return undefined
}

const NOT_FRAMES = new Set([0xc4, 0xc8, 0xcc])

function jpegSize(bytes: Uint8Array): ImageFormat | undefined {
  let at = 2
  let isTurned = false
  while (bytes.length - at >= 10) {
    if (byte(bytes, at) !== 0xff) return undefined
    const marker = byte(bytes, at + 1)
    if (marker >= 0xc0 && marker <= 0xcf && !NOT_FRAMES.has(marker)) {
      const [width, height] = [uint16(bytes, at + 7), uint16(bytes, at + 5)]
      return { format: 'jpeg', width, height, isTurned, isForPress: byte(bytes, at + 9) === 4 }
    }
    if (marker === 0xe1 && text(bytes, at + 4, 4) === 'Exif') isTurned = saysTurned(bytes, at + 10)
    at += 2 + uint16(bytes, at + 2)
  }
  return undefined
}

const ORIENTATION = 0x01_12
const UPRIGHT = 1

function saysTurned(bytes: Uint8Array, start: number): boolean {
  const isLittleEndian = text(bytes, start, 2) === 'II'
  const read = isLittleEndian ? uint16LittleEndian : uint16
  const notes = start + read(bytes, start + (isLittleEndian ? 4 : 6))
  for (let note = 0; note < read(bytes, notes); note += 1) {
    const at = notes + 2 + note * 12
    if (read(bytes, at) === ORIENTATION) return read(bytes, at + 8) > UPRIGHT
  }
  return false
}

function webpSize(bytes: Uint8Array): ImageFormat | undefined {
  const format = 'webp'
  switch (text(bytes, 12, 4)) {
    case 'VP8 ':
      return {
        format,
        width: uint16LittleEndian(bytes, 26) & 0x3fff,
        height: uint16LittleEndian(bytes, 28) & 0x3fff,
      }
    case 'VP8L': {
      const packed = uint16LittleEndian(bytes, 21) + uint16LittleEndian(bytes, 23) * 0x1_0000
      return {
        format,
        width: (packed & 0x3fff) + 1,
        height: ((packed >>> 14) & 0x3fff) + 1,
      }
    }
    case 'VP8X':
      return {
        format,
        width: uint24LittleEndian(bytes, 24) + 1,
        height: uint24LittleEndian(bytes, 27) + 1,
      }
    default:
      return undefined
  }
}

/** A byte beyond the end counts as 0. */
const byte = (bytes: Uint8Array, at: number) => bytes[at] ?? 0
const uint16 = (bytes: Uint8Array, at: number) => byte(bytes, at) * 0x100 + byte(bytes, at + 1)
const uint32 = (bytes: Uint8Array, at: number) =>
  uint16(bytes, at) * 0x1_0000 + uint16(bytes, at + 2)
const uint16LittleEndian = (bytes: Uint8Array, at: number) =>
  byte(bytes, at) + byte(bytes, at + 1) * 0x100
const uint24LittleEndian = (bytes: Uint8Array, at: number) =>
  uint16LittleEndian(bytes, at) + byte(bytes, at + 2) * 0x1_0000

const text = (bytes: Uint8Array, at: number, length: number) =>
  String.fromCodePoint(...Array.from({ length }, (_, index) => byte(bytes, at + index)))
