export const PHOTO_TYPES = ['image/png', 'image/jpeg', 'image/webp']
const LARGEST_PHOTO = 2_097_152

/** As a data address, which travels inside the résumé. */
export function readPhoto(file: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const refuse = () => reject(new Error('请选择不超过 2MB 的 PNG、JPEG 或 WebP 照片'))
    if (!PHOTO_TYPES.includes(file.type) || file.size > LARGEST_PHOTO) {
      refuse()
      return
    }
    const reader = new FileReader()
    reader.addEventListener('load', () => resolve(reader.result as string))
    reader.addEventListener('error', refuse)
    reader.readAsDataURL(file)
  })
}
