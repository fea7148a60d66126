import { z } from 'zod'
import type { Page, Picture, Rectangle, View } from '@/platform/shell'
import type { TaskTab } from '@/src/main/tasks'
import { inCssPixels, viewportClip } from './screenshot-clip'

/** Scripts run where the page's own cannot change what they stand on. */
const WORLD = 1202
const MOST_PIXELS = 16_000

const Clip = z.object({
  x: z.number().default(0),
  y: z.number().default(0),
  width: z.number(),
  height: z.number(),
})
const Place = z.object({ x: z.number(), y: z.number(), dpr: z.number().positive() })

const PLACE = `({
  x: visualViewport.pageLeft, y: visualViewport.pageTop, dpr: devicePixelRatio
})`
const SCROLLED = `({ x: scrollX, y: scrollY, dpr: devicePixelRatio })`
const PAINTED = `new Promise((resolve) => {
  setTimeout(resolve, 100)
  requestAnimationFrame(() => requestAnimationFrame(resolve))
})`

const read = async (page: Page, script: string) =>
  Place.parse(await page.runIsolated(WORLD, [script]))
/** A page hears of its view's new size a moment later, and cannot scroll as far before. */
const scrollTo = (page: Page, height: number, x: number, y: number) =>
  page.runIsolated(WORLD, [
    `new Promise((resolve) => {
      const end = performance.now() + 1000
      const scroll = () => {
        scrollTo({ left: ${x}, top: ${y}, behavior: 'instant' })
        const isSized = Math.abs(innerHeight - ${height / page.zoomFactor}) < 2
        if (isSized || performance.now() > end) resolve()
        else setTimeout(scroll, 20)
      }
      scroll()
    })`,
  ])

/** A hidden view never tells its page a new size, so it is shown for one turn of the loop. */
function place(view: View, bounds: Rectangle, visible: boolean): void {
  view.bounds = bounds
  view.visible = true
  view.visible = visible
}

/** The first picture of a covered page may still show what was there before. */
async function takeFresh(page: Page): Promise<Picture> {
  await page.capture()
  await page.runIsolated(WORLD, [PAINTED])
  return page.capture()
}

async function cut(page: Page, picture: Picture, clip: Rectangle | null): Promise<Picture> {
  const { dpr, ...scroll } = await read(page, PLACE)
  if (!clip) return picture.resize(inCssPixels(picture.size, dpr))
  const { rect, output } = viewportClip(clip, scroll, dpr, picture.size)
  return picture.crop(rect).resize(output)
}

function wholePage(view: View, clip: unknown): Rectangle {
  const wanted = Clip.safeParse(clip).data
  const isFit = (side: number) => side > 0 && side * view.page.zoomFactor <= MOST_PIXELS
  if (wanted && isFit(wanted.width) && isFit(wanted.height)) return wanted
  throw new Error('整页截图尺寸无效或过大')
}

/** A PNG as Base64 text, of the visible part, of one element, or of the whole page. */
export async function takeScreenshot(
  tab: TaskTab,
  { clip, captureBeyondViewport }: Record<string, unknown>,
  restoreLayout: () => void,
): Promise<string> {
  const { view } = tab
  const { page, bounds, visible } = view
  const whole = captureBeyondViewport && clip ? wholePage(view, clip) : null
  const part = whole || !clip ? null : Clip.parse(clip)
  const scrolled = whole && (await read(page, SCROLLED))
  try {
    if (whole) {
      const zoom = page.zoomFactor
      const width = Math.ceil(whole.width * zoom)
      tab.captureBounds = { ...bounds, width, height: Math.ceil(whole.height * zoom) }
      view.bounds = tab.captureBounds
      await scrollTo(page, tab.captureBounds.height, whole.x, whole.y)
    }
    place(view, tab.captureBounds ?? bounds, visible)
    const picture = await cut(page, await takeFresh(page), part)
    return Buffer.from(await picture.toPng()).toString('base64')
  } finally {
    delete tab.captureBounds
    if (!page.destroyed) {
      place(view, bounds, visible)
      if (scrolled) await scrollTo(page, bounds.height, scrolled.x, scrolled.y).catch(() => {})
    }
    restoreLayout()
  }
}
