import dataAddress from '@/platform/chromium/in-page/data-address.js'

export default function workOnPictures() {
  /** Cuts and scales a picture; both sides speak Base64. */
  async function convert({ data, area, size, type, quality }) {
    const bytes = Uint8Array.from(atob(data), (character) => character.charCodeAt(0))
    const { x, y, width, height } = area
    const bitmap = await createImageBitmap(new Blob([bytes]), x, y, width, height, {
      resizeWidth: size.width,
      resizeHeight: size.height,
      resizeQuality: 'high',
    })
    const canvas = new OffscreenCanvas(size.width, size.height)
    canvas.getContext('2d')?.drawImage(bitmap, 0, 0)
    return encode(canvas, { type, quality: quality / 100 })
  }

  /** Puts the parts of a large picture together. */
  async function join(pieces, { width, height }) {
    let canvas
    for (const { data, ...piece } of pieces) {
      const bytes = Uint8Array.from(atob(data), (character) => character.charCodeAt(0))
      const bitmap = await createImageBitmap(new Blob([bytes]))
      const density = bitmap.width / piece.width
      canvas ??= new OffscreenCanvas(Math.round(width * density), Math.round(height * density))
      canvas.getContext('2d')?.drawImage(bitmap, piece.x * density, piece.y * density)
    }
    return encode(canvas, { type: 'image/png' })
  }

  async function encode(canvas, format) {
    return (await dataAddress(await canvas.convertToBlob(format))).split(',')[1]
  }

  return { convert, join }
}
