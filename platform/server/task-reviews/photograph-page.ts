import type { TaskBrowsers } from '@/platform/server/task-browsers/task-browsers'
import type { StoredTask } from '@/platform/server/tasks/kinds'

/** Longer pages are cut off: a picture must stay one that a phone can open. */
const TALLEST = 10_000

interface Metrics {
  cssContentSize: { width: number; height: number }
}

/** The whole page on which a task stands; no picture when it has no browser. */
export async function photographPage(
  browsers: TaskBrowsers,
  task: StoredTask,
): Promise<{ picture: Uint8Array | null; title: string }> {
  if (!browsers.exist || task.browserProvider === 'desktop') return { picture: null, title: '' }
  try {
    const { front } = await browsers.reach(task)
    const metrics = (await front.page.send('Page.getLayoutMetrics')) as unknown as Metrics
    const { width, height } = metrics.cssContentSize
    const { data } = await front.page.send('Page.captureScreenshot', {
      format: 'jpeg',
      quality: 80,
      captureBeyondViewport: true,
      clip: { x: 0, y: 0, width, height: Math.min(height, TALLEST), scale: 1 },
    })
    return { picture: Buffer.from(data as string, 'base64'), title: front.title }
  } catch {
    return { picture: null, title: '' }
  }
}
