export const PHOTO_TYPES = ['image/png', 'image/jpeg', 'image/webp']
const LARGEST_PHOTO = 2_097_152

export interface ChosenPhoto {
  /** A data address, which travels inside the résumé. */
  url: string
  /** Width by height, as far as a résumé's frame goes. */
  aspectRatio: number
}

export async function readPhoto(file: Blob): Promise<ChosenPhoto> {
  if (!PHOTO_TYPES.includes(file.type) || file.size > LARGEST_PHOTO) throw refused()
  try {
    const picture = await createImageBitmap(file)
    const { width, height } = picture
    const isForPress = hasPressColors(new Uint8Array(await file.arrayBuffer()))
    const url = isForPress ? redrawn(picture) : await dataAddress(file)
    picture.close()
    return { url, aspectRatio: Math.min(2.5, Math.max(0.5, width / height)) }
  } catch {
    throw refused()
  }
}

const refused = () => new Error('请选择不超过 2MB 的 PNG、JPEG 或 WebP 照片')

/**
 * Photo studios hand out JPEG files in the four colours of a printing press (CMYK), which PDF
 * readers show as noise. The frame's header tells the number of colours.
 */
export function hasPressColors(file: Uint8Array): boolean {
  if (file[0] !== 0xff || file[1] !== 0xd8) return false
  for (let at = 2; file[at] === 0xff;) {
    const marker = file[at + 1] ?? 0
    const isFrame = marker >= 0xc0 && marker <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(marker)
    if (isFrame) return file[at + 9] === 4
    at += 2 + (file[at + 2] ?? 0) * 256 + (file[at + 3] ?? 0)
  }
  return false
}

function redrawn(picture: ImageBitmap): string {
  const canvas = document.createElement('canvas')
  Object.assign(canvas, { width: picture.width, height: picture.height })
  canvas.getContext('2d')?.drawImage(picture, 0, 0)
  return canvas.toDataURL('image/jpeg', 0.92)
}

function dataAddress(file: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader()
    reader.addEventListener('load', () => resolve(reader.result as string))
    reader.addEventListener('error', () => reject(refused()))
    reader.readAsDataURL(file)
  })
}
