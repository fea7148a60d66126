import type { PixelCapture } from '@/web/model/browsers/recording'
import { CUSTOM_EVENT, type TimedEvent } from '@/web/model/browsers/replay-actions'

const STEP_MS = 200
/** How long a page that stands still is shown. */
const LONGEST_STILL_MS = 1500
/** Longer recordings are photographed less often. */
const MOST_FRAMES = 3000

/** A picture of the replay, and when the video shows it. */
export interface FilmFrame {
  /** Milliseconds since the start of the recording. */
  at: number
  /** Seconds in the video. */
  from: number
  lasts: number
}

/** Pictures where something changes. Nobody wants to watch an agent think: long waits are cut short. */
export function planFilm(
  events: readonly TimedEvent[],
  pixels: readonly PixelCapture[],
  mostFrames = MOST_FRAMES,
): FilmFrame[] {
  const start = events[0]?.timestamp
  if (start === undefined) return []
  const changes = [...events.filter(({ type }) => type !== CUSTOM_EVENT), ...pixels]
  const offsets = changes.map(({ timestamp }) => Math.max(0, timestamp - start))
  const stepsOf = (ms: number) => [...new Set(offsets.map((at) => Math.ceil((at + 1) / ms) * ms))]
  let step = STEP_MS
  while (stepsOf(step).length > mostFrames) step *= 2
  const moments = stepsOf(step).toSorted((a, b) => a - b)
  let from = 0
  return moments.map((at, index) => {
    const still = (moments[index + 1] ?? Infinity) - at
    const lasts = Math.min(still, LONGEST_STILL_MS) / 1000
    from += lasts
    return { at, from: from - lasts, lasts }
  })
}
