import { readFileSync } from 'node:fs'
import { PNG } from 'pngjs'

/** Width, height, and each pixel as alpha, red, green and blue: what panels want of a picture. */
export type IconPixels = [number, number, Buffer]

export function readIcon(path: string): IconPixels {
  const { width, height, data } = PNG.sync.read(readFileSync(path))
  const pixels = Buffer.alloc(data.length)
  for (let at = 0; at < data.length; at += 4) {
    pixels.writeUInt32BE(((data.readUInt32BE(at) >>> 8) | (data[at + 3]! << 24)) >>> 0, at)
  }
  return [width, height, pixels]
}
