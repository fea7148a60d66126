import type { PixelCapture } from './recording'

/** How long after its capture a picture may still stand for its element. */
const MAX_AGE = 60_000
/** A picture taken this shortly after the moment shown already fits it. */
const TAKEN_AHEAD = 250

export interface TimedPixels extends PixelCapture {
  /** Since the start of the recording. */
  offsetMs: number
}

/** How the replayed page lies on the screen. */
export interface ReplayedPlace {
  /** Screen pixels for each pixel of the recorded page. */
  scaleX: number
  scaleY: number
  scrollX: number
  scrollY: number
}

/** A picture to lay over the replayed page, in screen pixels. */
export interface PixelOverlay {
  key: string
  src: string
  left: number
  top: number
  width: number
  height: number
}

export function pixelFrameCandidates(
  pixels: readonly PixelCapture[] | undefined,
  start?: number | null,
): TimedPixels[] {
  if (!Array.isArray(pixels) || !Number.isFinite(start)) return []
  return (pixels as PixelCapture[])
    .filter(({ timestamp, image }) => Number.isFinite(timestamp) && image)
    .map((frame) => ({ ...frame, offsetMs: frame.timestamp - start! }))
    .toSorted((a, b) => a.offsetMs - b.offsetMs)
}

/** The newest picture of each element that fits the moment and the page. */
export function visiblePixelFrames(
  candidates: readonly TimedPixels[],
  offset: number,
  pageUrl: string,
  maxAge = MAX_AGE,
): TimedPixels[] {
  const now = Number.isFinite(offset) ? offset : 0
  const page = pageUrl.trim()
  const newest = new Map<string, TimedPixels>()
  for (const frame of candidates) {
    if (frame.offsetMs > now + TAKEN_AHEAD || frame.offsetMs < now - maxAge) continue
    if (page && frame.pageUrl && frame.pageUrl !== page) continue
    if (frame.offsetMs >= (newest.get(frame.id)?.offsetMs ?? -Infinity)) newest.set(frame.id, frame)
  }
  return [...newest.values()].toSorted((a, b) => (a.id < b.id ? -1 : 1))
}

export function placePixelFrames(
  frames: readonly TimedPixels[],
  { scaleX, scaleY, scrollX, scrollY }: ReplayedPlace,
): PixelOverlay[] {
  if (!(scaleX > 0 && scaleY > 0)) return []
  return frames
    .map((frame) => ({
      key: `${frame.id}:${frame.timestamp}`,
      src: `data:image/jpeg;base64,${frame.image}`,
      left: (frame.x + frame.scrollX - scrollX) * scaleX,
      top: (frame.y + frame.scrollY - scrollY) * scaleY,
      width: frame.width * scaleX,
      height: frame.height * scaleY,
    }))
    .filter(
      ({ left, top, width, height }) =>
        width >= 1 && height >= 1 && left + width >= 0 && top + height >= 0,
    )
}
