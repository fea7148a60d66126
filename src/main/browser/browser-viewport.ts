import { z } from 'zod'
import type { Page, Rectangle } from '@/platform/shell'

/** What the client runs in the page's own world counts as the user's doing, and this is not. */
const WORLD = 2102
const FIT_DELAY = 120
const SMALLEST_ZOOM = 0.25
/** Content that sticks out this little is left alone. */
const TOLERANCE = 2

const Measured = z.object({
  content: z.number().min(0),
  client: z.number().min(0),
  scrollBar: z.number().min(0),
})
export type Measured = z.infer<typeof Measured>

// A covered page may paint no frames, so time alone settles it too.
const settled = `new Promise((resolve) => {
  setTimeout(resolve, 80)
  requestAnimationFrame(() => requestAnimationFrame(resolve))
})`

const measure = `${settled}.then(() => {
  const { scrollWidth, clientWidth } = document.documentElement
  return {
    content: Math.max(scrollWidth, document.body ? document.body.scrollWidth : 0),
    client: clientWidth,
    scrollBar: Math.max(0, innerWidth - clientWidth),
  }
})`

/** The zoom at which the whole width of a page fits its view. */
export function fittingZoom(width: number, { content, client, scrollBar }: Measured): number {
  if (content <= client + TOLERANCE) return 1
  const zoom = (width - scrollBar - 1) / content
  return Math.floor(Math.min(1, Math.max(SMALLEST_ZOOM, zoom)) * 1000) / 1000
}

/** Zooms a tab's page down until its content is as wide as the view it is shown in. */
export class BrowserViewport {
  /** Of the view; 0 until it was first placed. */
  width = 0
  #pending = false
  #running: Promise<void> | null = null
  #timer: NodeJS.Timeout | undefined

  /** `invalidate` hears of every change that moves the page's elements. */
  constructor(
    readonly contents: Page,
    readonly invalidate: () => void,
  ) {
    contents.on('domReady', () => this.requestFit())
    contents.on('loadFinished', () => this.requestFit())
    contents.on('navigated', ({ sameDocument }) => {
      if (sameDocument) this.requestFit()
    })
    contents.on('destroyed', () => {
      clearTimeout(this.#timer)
      this.#pending = false
    })
  }

  resize({ width }: Rectangle): void {
    if (width <= 0 || width === this.width) return
    this.width = width
    this.invalidate()
    this.requestFit()
  }

  requestFit(): void {
    if (this.contents.destroyed) return
    this.#pending = true
    clearTimeout(this.#timer)
    this.#timer = setTimeout(() => void this.ready(), FIT_DELAY)
  }

  /** Settles when no fit is running or asked for; never fails. */
  async ready(): Promise<void> {
    clearTimeout(this.#timer)
    while (this.#running || (this.#pending && !this.contents.destroyed)) {
      this.#running ??= this.#fitOnce()
      await this.#running
    }
  }

  async fit(): Promise<void> {
    const page = this.contents
    if (this.width === 0 || page.loadingMainFrame) return
    if (page.zoomFactor !== 1) await this.#zoom(1)
    const measured = Measured.parse(await page.runIsolated(WORLD, [measure]))
    if (page.destroyed) return
    const zoom = fittingZoom(this.width, measured)
    if (zoom === 1) return
    await this.#zoom(zoom)
    await page.runIsolated(WORLD, [settled])
  }

  async #fitOnce(): Promise<void> {
    this.#pending = false
    // The page may go elsewhere while it is measured; its next load asks for a new fit.
    await this.fit().catch(() => {})
    this.#running = null
  }

  async #zoom(factor: number): Promise<void> {
    this.invalidate()
    await this.contents.setZoomFactor(factor)
  }
}
