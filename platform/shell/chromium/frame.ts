import { randomUUID } from 'node:crypto'
import { ChromiumDebugger } from '@/platform/chromium/debugger'
import { evaluate, pageCall, type Session } from '@/platform/chromium/protocol'
import type { BridgeEnd } from './bridge-end'
import { Camera } from './camera'
import type { Engine } from './engine'
import type { HostPage } from './host-page'
import awaitZoom from './in-page/await-zoom.js?in-page'
import type { Keyboard } from './keyboard'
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
  /** A window has taken the page: it has its frame, or is about to get it. */
  isPlaced = false
  zoomFactor = 1
  /** Everything asked of the page before it has a frame waits for this. */
  readonly opened: Promise<Home & Attached>
  readonly camera: Camera
  #asleep = false
  #falling: Promise<void> = Promise.resolve()
  #open: (frame: Home & Attached) => void = () => {}
  #fail: (reason: unknown) => void = () => {}

  constructor(
    readonly attach: (home: Home) => Promise<Attached>,
    readonly bridge: BridgeEnd,
  ) {
    this.opened = new Promise((resolve, reject) => {
      this.#open = resolve
      this.#fail = reject
    })
    this.opened.catch(() => {})
    this.camera = new Camera(this)
  }

  openIn(home: Home): void {
    if (this.home) return
    this.isPlaced = true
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

  async focus(): Promise<void> {
    const { host } = await this.opened
    await host.call('keepKeyboard', this.id)
  }

  async stop(): Promise<void> {
    const { host } = await this.opened
    await host.call('stop', this.id)
  }

  get asleep(): boolean {
    return this.#asleep
  }
  set asleep(asleep: boolean) {
    if (asleep === this.#asleep) return
    this.#asleep = asleep
    this.#falling = this.#falling.then(() => this.#fall(asleep)).catch(() => {})
  }

  /** The browser freezes only pages that it knows to be out of sight. */
  async #fall(asleep: boolean): Promise<void> {
    const { session, host } = await this.opened
    await host.call('putAside', this.id, asleep)
    await session.send('Emulation.setFocusEmulationEnabled', { enabled: !asleep })
    await session.send('Page.setWebLifecycleState', { state: asleep ? 'frozen' : 'active' })
  }

  createDebugger(): ChromiumDebugger {
    return new ChromiumDebugger({
      open: async () => {
        const { engine, targetId } = await this.opened
        return engine.attach(targetId)
      },
      reload: () => this.reload(),
      photograph: (send) => this.camera.take(send),
      used: () => this.camera.keepPainting(),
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
}
