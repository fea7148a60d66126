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
    picture.close()
    return {
      url: await dataAddress(file),
      aspectRatio: Math.min(2.5, Math.max(0.5, width / height)),
    }
  } catch {
    throw refused()
  }
}

const refused = () => new Error('请选择不超过 2MB 的 PNG、JPEG 或 WebP 照片')

function dataAddress(file: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader()
    reader.addEventListener('load', () => resolve(reader.result as string))
    reader.addEventListener('error', () => reject(refused()))
    reader.readAsDataURL(file)
  })
}
