import type { VisualCaptchaRegion } from '@/web/model/applications/visual-captcha'

interface Size {
  width: number
  height: number
}

/** The region holds only for the viewport it was measured in; otherwise the whole page is shown. */
export function captchaRegionForFrame(
  region: VisualCaptchaRegion | null | undefined,
  frame: Size,
): VisualCaptchaRegion | null {
  const fits = region?.viewportWidth === frame.width && region.viewportHeight === frame.height
  return region && fits ? region : null
}

const clamp = (fraction: number) => Math.min(1, Math.max(0, fraction))

/** A point of the cut-out view as a point of the whole page, in fractions. */
export function mapCaptchaPoint(
  x: number,
  y: number,
  region?: Pick<VisualCaptchaRegion, 'x' | 'y' | 'width' | 'height'> | null,
): { x: number; y: number } {
  if (!region) return { x: clamp(x), y: clamp(y) }
  return {
    x: region.x + clamp(x) * region.width,
    y: region.y + clamp(y) * region.height,
  }
}
