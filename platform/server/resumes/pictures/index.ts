import { createRequire } from 'node:module'

/** What reads pictures, or null where it can't be installed. */
export const findPictureReader = () => import('./picture-pages').catch(() => null)

/** The same without loading it, which takes a while. */
export function canReadPictures(): boolean {
  try {
    return createRequire(import.meta.url).resolve('onnxruntime-node') !== ''
  } catch {
    return false
  }
}
