import type { Rectangle, Size } from '@/platform/shell'

const clamp = (value: number, least: number, most: number) =>
  Math.min(Math.max(Math.round(value), least), most)

/**
 * Cuts a part of the document (`clip`, in CSS pixels) out of a picture of the viewport: where it lies
 * in the picture, and the size that makes it CSS pixels again.
 */
export function viewportClip(
  clip: Rectangle,
  scroll: { x: number; y: number },
  dpr: number,
  size: Size,
): { rect: Rectangle; output: Size } {
  const x = clip.x - scroll.x
  const y = clip.y - scroll.y
  const left = clamp(x * dpr, 0, size.width - 1)
  const top = clamp(y * dpr, 0, size.height - 1)
  const width = clamp((x + clip.width) * dpr, left + 1, size.width) - left
  const height = clamp((y + clip.height) * dpr, top + 1, size.height) - top
  return { rect: { x: left, y: top, width, height }, output: inCssPixels({ width, height }, dpr) }
}

export function inCssPixels({ width, height }: Size, dpr: number): Size {
  return {
    width: Math.max(1, Math.round(width / dpr)),
    height: Math.max(1, Math.round(height / dpr)),
  }
}
