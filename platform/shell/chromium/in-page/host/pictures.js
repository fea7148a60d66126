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
    canvas.getContext('2d').drawImage(bitmap, 0, 0)
    const blob = await canvas.convertToBlob({ type, quality: quality / 100 })
    const reader = new FileReader()
    const read = new Promise((resolve) => reader.addEventListener('load', resolve))
    reader.readAsDataURL(blob)
    await read
    return reader.result.split(',')[1]
  }

  return { convert }
}
