import { setTimeout as sleep } from 'node:timers/promises'
import { evaluate, type Params, type Session } from '@/platform/chromium/protocol'
import type { Picture, Rectangle, Size } from '@/platform/shell/port'
import type { Attached, Home } from './frame'
import type { PicturePiece } from './host-page'
import { createPicture } from './picture'

export interface CameraParts {
  /** Of the page's frame. */
  id: string
  opened: Promise<Home & Attached>
}

/** Takes pictures of a page, also while others cover it. */
export class Camera {
  #lifts = 0
  #isPainting = false
  #paintsUntil = 0
  /** The page is on its way to another document, and this settles when it has come to rest. */
  #journey: { over: Promise<void>; end: () => void } | null = null

  constructor(readonly parts: CameraParts) {}

  listen(session: Session, mainFrame: string): void {
    session.on('Page.frameStartedNavigating', ({ frameId, navigationType }) => {
      if (frameId === mainFrame && !/sameDocument/i.test(navigationType)) this.#leave()
    })
    session.on('Page.frameNavigated', ({ frame }) => {
      if (frame.id === mainFrame) this.#rest()
    })
    // One that was refused, or became a download, brings no document.
    session.on('Page.frameStoppedLoading', ({ frameId }) => {
      if (frameId === mainFrame) this.#rest()
    })
  }

  #leave(): void {
    if (this.#journey) return
    let end = () => {}
    const over = new Promise<void>((resolve) => (end = resolve))
    this.#journey = { over, end }
  }

  #rest(): void {
    this.#journey?.end()
    this.#journey = null
  }

  async capture(): Promise<Picture> {
    const { session, host } = await this.parts.opened
    const part = await host.call('visiblePart', this.parts.id)
    const takeWhole = () => this.#shoot(() => session.send('Page.captureScreenshot'))
    const { data } = await this.#lifted(() => (part ? this.#takeInParts(part) : takeWhole()))
    return createPicture({ data: data as string, host })
  }

  /** Answers what `send` asks of the browser, which must be one picture. */
  take(send: () => Promise<Params>): Promise<Params> {
    return this.#lifted(() => this.#shoot(send))
  }

  /**
   * The browser forgets a picture that it is about to take when another document comes into the page.
   * So none is asked for on the way there, and a forgotten one is asked for again.
   */
  async #shoot(send: () => Promise<Params>): Promise<Params> {
    const { session } = await this.parts.opened
    const latest = performance.now() + PATIENCE_MS
    for (;;) {
      // A slow site may keep the page on its way for long; until then it shows the old document.
      await Promise.race([this.#journey?.over, sleep(LONGEST_JOURNEY_MS, null, { ref: false })])
      const picture = await unlessForgotten(session, send())
      if (picture) return picture
      if (performance.now() > latest) throw new Error('The page does not come to rest')
      await sleep(PAUSE_MS)
    }
  }

  /** Of a view that is larger than the window the browser paints only as much as has room there. */
  async #takeInParts(most: Size): Promise<Params> {
    const { session, host } = await this.parts.opened
    const pieces: PicturePiece[] = []
    const whole = await measure(session)
    for (let y = 0; y < whole.height; y += most.height) {
      for (let x = 0; x < whole.width; x += most.width) {
        const width = Math.min(most.width, whole.width - x)
        const height = Math.min(most.height, whole.height - y)
        const clip = { x: whole.x + x, y: whole.y + y, width, height, scale: 1 }
        const send = () => session.send('Page.captureScreenshot', { clip })
        const { data } = await this.#shoot(send)
        pieces.push({ x, y, width, data: data as string })
      }
    }
    return { data: await host.call('join', pieces, whole) }
  }

  /**
   * After an input the browser draws a page that nobody sees about once a second, and all that opens
   * or moves in it waits for that. Taking a picture ends it for a moment.
   */
  keepPainting(): void {
    this.#paintsUntil = performance.now() + PAINTS_FOR_MS
    if (!this.#isPainting) this.#paintIn(AFTER_INPUT_MS)
  }

  #paintIn(time: number): void {
    this.#isPainting = true
    setTimeout(async () => {
      await this.#paintUnseen().catch(() => {})
      this.#isPainting = performance.now() < this.#paintsUntil
      if (this.#isPainting) this.#paintIn(BETWEEN_PAINTS_MS)
    }, time).unref()
  }

  async #paintUnseen(): Promise<void> {
    const { host, session } = await this.parts.opened
    if (this.#journey || !(await host.call('isUnseen', this.parts.id))) return
    // A picture of a part would move the page in its view, so it is one of the whole.
    await this.#lifted(async () => {
      await unlessForgotten(session, session.send('Page.captureScreenshot', ROUGH))
    })
  }

  /** Lets the browser show a covered page, so that there is a picture of it, until `lower`. */
  async lift(): Promise<void> {
    const { host } = await this.parts.opened
    if (this.#lifts++ === 0) await host.call('lift', this.parts.id, true)
  }

  lower(): void {
    if (--this.#lifts > 0) return
    const lowering = this.parts.opened.then(({ host }) => host.call('lift', this.parts.id, false))
    lowering.catch(() => {})
  }

  async #lifted<T>(take: () => Promise<T>): Promise<T> {
    await this.parts.opened
    try {
      await this.lift()
      return await take()
    } finally {
      this.lower()
    }
  }
}

const AFTER_INPUT_MS = 10
const BETWEEN_PAINTS_MS = 400
/** An agent's next input follows sooner, or the model is thinking. */
const PAINTS_FOR_MS = 5000
const ROUGH = { format: 'jpeg', quality: 1, optimizeForSpeed: true }
const LONGEST_JOURNEY_MS = 1500
const PATIENCE_MS = 15_000
const PAUSE_MS = 50

/** Null when another document has come meanwhile. */
function unlessForgotten(session: Session, picture: Promise<Params>): Promise<Params | null> {
  return new Promise((resolve, reject) => {
    const remove = session.on('Page.frameNavigated', ({ frame }) => {
      if (frame.parentId === undefined) resolve(null)
    })
    const fail = (error: Error) => {
      // Asked in the very moment of the change.
      if (/not attached to an active page/i.test(error.message)) resolve(null)
      else reject(error)
    }
    picture.then(resolve, fail).finally(remove)
  })
}

const VIEWPORT = '[visualViewport.pageLeft, visualViewport.pageTop, innerWidth, innerHeight]'

/** The browser cuts in the view's pixels, which the page's zoom and the window's make of its own. */
async function measure(session: Session): Promise<Rectangle> {
  const { cssVisualViewport } = await session.send('Page.getLayoutMetrics')
  const { zoom } = cssVisualViewport as { zoom: number }
  const sides = (await evaluate(session, VIEWPORT)) as [number, number, number, number]
  const [x, y, width, height] = sides.map((side) => side * zoom) as typeof sides
  return { x, y, width, height }
}
