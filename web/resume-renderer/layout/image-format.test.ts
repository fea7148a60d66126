import { expect, test } from 'vitest'
import { sniffImageFormat } from './image-format'

/** A JPEG's head with a camera's note on how it was held, and a frame of 400 by 200. */
const jpeg = (byteOrder: 'II' | 'MM', orientation: number, colors: number) => {
  const pair = (value: number) =>
    byteOrder === 'II' ? [value & 255, value >> 8] : [value >> 8, value & 255]
  const long = (value: number) =>
    byteOrder === 'II' ? [...pair(value), 0, 0] : [0, 0, ...pair(value)]
  const letters = (text: string) => Array.from(text, (letter) => letter.charCodeAt(0))
  const note = [...pair(0x01_12), ...pair(3), ...long(1), ...pair(orientation), 0, 0]
  const tiff = [...letters(byteOrder), ...pair(42), ...long(8), ...pair(1), ...note, ...long(0)]
  const exif = [...letters('Exif'), 0, 0, ...tiff]
  const frame = [0xff, 0xc0, 0, 17, 8, 0, 200, 1, 144, colors]
  return new Uint8Array([0xff, 0xd8, 0xff, 0xe1, 0, exif.length + 2, ...exif, ...frame])
}

test.each([
  ['II', 1, 3, { isTurned: false, isForPress: false }],
  ['II', 6, 3, { isTurned: true, isForPress: false }],
  ['MM', 8, 4, { isTurned: true, isForPress: true }],
] as const)('a photo held as %s %s, in %s colours, says so', (order, held, colors, found) => {
  expect(sniffImageFormat(jpeg(order, held, colors))).toEqual({
    format: 'jpeg',
    width: 400,
    height: 200,
    ...found,
  })
})
