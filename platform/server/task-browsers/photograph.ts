import type { TaskBrowser } from './browser'

/** Longer pages are cut off: a picture must stay one that a phone can open. */
const TALLEST = 10_000

export interface Photo {
  /** JPEG */
  picture: Uint8Array
  title: string
  /** Epoch milliseconds. */
  takenAt: number
}

interface Metrics {
  cssContentSize: { width: number; height: number }
}

/** The whole page that a task's browser shows. */
export async function photograph({ front }: TaskBrowser, takenAt: number): Promise<Photo> {
  const metrics = (await front.page.send('Page.getLayoutMetrics')) as unknown as Metrics
  const { width, height } = metrics.cssContentSize
  const { data } = await front.page.send('Page.captureScreenshot', {
    format: 'jpeg',
    quality: 80,
    captureBeyondViewport: true,
    clip: { x: 0, y: 0, width, height: Math.min(height, TALLEST), scale: 1 },
  })
  return { picture: Buffer.from(data as string, 'base64'), title: front.title, takenAt }
}
