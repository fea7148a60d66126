import { randomUUID } from 'node:crypto'
import { ChromiumDebugger } from '@/platform/chromium/debugger'
import { evaluate, pageCall, type Params, type Session } from '@/platform/chromium/protocol'
import type { Picture, Rectangle, Size } from '@/platform/shell/port'
import type { BridgeEnd } from './bridge-end'
import type { Engine } from './engine'
import type { HostPage, PicturePiece } from './host-page'
import awaitZoom from './in-page/await-zoom.js?raw'
import type { Keyboard } from './keyboard'
import { createPicture } from './picture'
import type { StrayKey } from './services'

/** The window in which a frame was made, and stays. */
export interface Home {
  host: HostPage
  keyboard: Keyboard
  engine: Engine
}

export interface Attached {
  session: Session
  targetId: string
}

const catchKeys = (except: string) =>
  `shellAwaitsKey = ${JSON.stringify(except)}; shellCatchesUntil = Infinity`
/** A key may still be on its way through the browser when the keyboard is back. */
const STOP_CATCHING = 'globalThis.shellCatchesUntil = performance.now() + 150'

/** A page's place in a window: its frame, the connection to it, and its part in the one keyboard. */
export class PageFrame {
  readonly id = randomUUID()
  home: Home | null = null
  zoomFactor = 1
  /** Everything asked of the page before it has a frame waits for this. */
  readonly opened: Promise<Home & Attached>
  #open: (frame: Home & Attached) => void = () => {}
  #fail: (reason: unknown) => void = () => {}
  #lifts = 0
  #isPainting = false
  #paintsUntil = 0

  constructor(
    readonly attach: (home: Home) => Promise<Attached>,
    readonly bridge: BridgeEnd,
  ) {
    this.opened = new Promise((resolve, reject) => {
      this.#open = resolve
      this.#fail = reject
    })
    this.opened.catch(() => {})
  }

  openIn(home: Home): void {
    if (this.home) return
    this.home = home
    this.attach(home).then((attached) => this.#open({ ...home, ...attached }), this.#fail)
  }

  end(): void {
    // Whoever still waits for the frame would wait for ever.
    this.#fail(new Error('The page is gone'))
  }

  async session(): Promise<Session> {
    return (await this.opened).session
  }

  /**
   * The protocol's own command would reload the window that the page is in, and with it end all others.
   * This one also brings back a page whose process has ended.
   */
  async reload(): Promise<void> {
    const { host } = await this.opened
    await host.call('reload', this.id)
  }

  createDebugger(): ChromiumDebugger {
    return new ChromiumDebugger({
      open: async () => {
        const { engine, targetId } = await this.opened
        return engine.attach(targetId)
      },
      reload: () => this.reload(),
      lifted: (take) => this.#lifted(take),
      used: () => this.#keepPainting(),
      drive: async ({ needsFocus, text, key, send }) => {
        const { keyboard } = await this.opened
        return keyboard.drive(this.id, {
          needsFocus,
          send,
          catchKeys: async () => {
            if (key !== null) await this.bridge.ask(catchKeys(key))
          },
          stopCatching: () => this.bridge.tell(STOP_CATCHING),
          ...(text !== undefined && { sendUnfocused: () => this.bridge.insertText(text) }),
        })
      },
    })
  }

  /** A key that the user pressed for this page while another had the keyboard. */
  async press(key: StrayKey): Promise<void> {
    const { session, keyboard } = await this.opened
    const text = key.key.length === 1 ? { text: key.key } : {}
    const send = async () => {
      await session.send('Input.dispatchKeyEvent', { type: 'keyDown', ...key, ...text })
      return session.send('Input.dispatchKeyEvent', { type: 'keyUp', ...key })
    }
    await keyboard.drive(this.id, { needsFocus: true, send })
  }

  async zoom(factor: number): Promise<void> {
    const { host, session } = await this.opened
    const by = factor / this.zoomFactor
    this.zoomFactor = factor
    const before = await evaluate(session, 'devicePixelRatio')
    await host.call('setZoom', this.id, factor)
    // The page learns of it a little later, and what is measured in between would be wrong.
    await evaluate(session, pageCall(awaitZoom, Number(before) * by))
  }

  async print(): Promise<void> {
    const { host } = await this.opened
    await host.call('print', this.id)
  }

  async capture(): Promise<Picture> {
    const { session, host } = await this.opened
    const takeWhole = () => session.send('Page.captureScreenshot')
    const part = await host.call('visiblePart', this.id)
    const { data } = await this.#lifted(() => (part ? this.#takeInParts(part) : takeWhole()))
    return createPicture({ data: data as string, host })
  }

  /** Of a view that is larger than the window the browser paints only as much as has room there. */
  async #takeInParts(most: Size): Promise<Params> {
    const { session, host } = await this.opened
    const pieces: PicturePiece[] = []
    const whole = await measure(session)
    for (let y = 0; y < whole.height; y += most.height) {
      for (let x = 0; x < whole.width; x += most.width) {
        const width = Math.min(most.width, whole.width - x)
        const height = Math.min(most.height, whole.height - y)
        const clip = { x: whole.x + x, y: whole.y + y, width, height, scale: 1 }
        const { data } = await session.send('Page.captureScreenshot', { clip })
        pieces.push({ x, y, width, data: data as string })
      }
    }
    return { data: await host.call('join', pieces, whole) }
  }

  /**
   * After an input the browser draws a page that nobody sees about once a second, and all that opens
   * or moves in it waits for that. Taking a picture ends it for a moment.
   */
  #keepPainting(): void {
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
    const { host, session } = await this.opened
    // A picture of a part would move the page in its view, so it is one of the whole.
    const take = () => session.send('Page.captureScreenshot', ROUGH)
    if (await host.call('isUnseen', this.id)) await this.#lifted(take)
  }

  /** Lets the browser show a covered page, so that there is a picture of it, until `lower`. */
  async lift(): Promise<void> {
    const { host } = await this.opened
    if (this.#lifts++ === 0) await host.call('lift', this.id, true)
  }

  lower(): void {
    if (--this.#lifts === 0) this.home?.host.call('lift', this.id, false).catch(() => {})
  }

  async #lifted(take: () => Promise<Params>): Promise<Params> {
    await this.lift()
    try {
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

const VIEWPORT = '[visualViewport.pageLeft, visualViewport.pageTop, innerWidth, innerHeight]'

/** The browser cuts in the view's pixels, which the page's zoom and the window's make of its own. */
async function measure(session: Session): Promise<Rectangle> {
  const { cssVisualViewport } = await session.send('Page.getLayoutMetrics')
  const { zoom } = cssVisualViewport as { zoom: number }
  const sides = (await evaluate(session, VIEWPORT)) as [number, number, number, number]
  const [x, y, width, height] = sides.map((side) => side * zoom) as typeof sides
  return { x, y, width, height }
}
