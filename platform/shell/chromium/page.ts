import { randomUUID } from 'node:crypto'
import { Emitter } from '@/platform/shell/events'
import {
  LoadError,
  type Bridge,
  type NewWindowRequest,
  type Page,
  type PageEvents,
  type Picture,
} from '@/platform/shell/port'
import { toInner, toOuter } from './addresses'
import { BridgeEnd } from './bridge-end'
import { ChromiumDebugger } from './debugger'
import { createMark, type Engine } from './engine'
import type { HostEvent, HostPage } from './host-page'
import awaitZoom from './in-page/await-zoom.js?raw'
import type { Keyboard } from './keyboard'
import { aborted, ABORTED, Loads } from './loads'
import { NavigationGuard } from './navigation-guard'
import { dress } from './outfit'
import { createPicture } from './picture'
import { evaluate, pageCall, type Params, type Session } from './protocol'
import type { FrameInfo } from './protocol-events'
import type { Services, StrayKey } from './services'

/** The window in which a page's frame lives. */
export interface Home {
  host: HostPage
  keyboard: Keyboard
  engine: Engine
}

interface Opened extends Home {
  session: Session
  targetId: string
}

/** A key may still be on its way through the browser when the keyboard is back. */
const CATCH_KEYS = 'globalThis.shellCatchesUntil = Infinity'
const STOP_CATCHING = 'globalThis.shellCatchesUntil = performance.now() + 150'

const VIEWPORT = '[visualViewport.pageLeft, visualViewport.pageTop, innerWidth, innerHeight]'

/** A form's new window is reported right after its submission. */
const POST_MS = 500

export class ChromiumPage extends Emitter<PageEvents> implements Page {
  readonly id = randomUUID()
  readonly debugger: ChromiumDebugger
  url = ''
  title = ''
  loadingMainFrame = false
  destroyed = false
  canGoBack = false
  canGoForward = false
  zoomFactor = 1
  readonly #opened: Promise<Opened>
  readonly #open: (home: Home) => void
  readonly #loads = new Loads()
  readonly #guard: NavigationGuard
  readonly #bridge: BridgeEnd
  #home: Home | null = null
  #mainFrame = ''
  #showsFailure = false
  #lifts = 0
  #hasBegun = false
  #hasHistory = false
  #postAt = -Infinity
  #events: Promise<void> = Promise.resolve()
  #newWindow: (request: NewWindowRequest) => void = () => {}

  constructor(
    readonly partition: string,
    readonly bridge: Bridge | undefined,
    readonly services: Services,
  ) {
    super()
    let settle: (opened: Promise<Opened>) => void = () => {}
    this.#opened = new Promise((resolve) => (settle = resolve))
    this.#opened.catch(() => {})
    this.#open = (home) => settle(this.#start(home))
    this.#bridge = new BridgeEnd(this, services)
    this.#guard = new NavigationGuard(this, services)
    this.debugger = this.createDebugger()
  }

  get userAgent(): string {
    return this.services.userAgent.text
  }

  /** Makes the page's frame, once; everything asked of the page before waits for this. */
  openIn(home: Home): void {
    if (this.#home || this.destroyed) return
    this.#home = home
    this.#open(home)
  }

  get home(): Home | null {
    return this.#home
  }

  /** A key that the user pressed for this page while another had the keyboard. */
  async press(key: StrayKey): Promise<void> {
    const { session, keyboard } = await this.#opened
    const text = key.key.length === 1 ? { text: key.key } : {}
    const send = async () => {
      await session.send('Input.dispatchKeyEvent', { type: 'keyDown', ...key, ...text })
      return session.send('Input.dispatchKeyEvent', { type: 'keyUp', ...key })
    }
    await keyboard.drive(this.id, { needsFocus: true, send, catchKeys: () => {} })
  }

  hasFrame(id: string): boolean {
    return this.#guard.hasFrame(id)
  }

  async session(): Promise<Session> {
    return (await this.#opened).session
  }

  /** A further connection beside the one that the client has. */
  createDebugger(): ChromiumDebugger {
    return new ChromiumDebugger({
      open: async () => {
        const { engine, targetId } = await this.#opened
        return engine.attach(targetId)
      },
      lifted: (take) => this.#lifted(take),
      drive: async ({ needsFocus, text, send }) => {
        const { keyboard } = await this.#opened
        return keyboard.drive(this.id, {
          needsFocus,
          send,
          catchKeys: (isOn) => this.#bridge.tell(isOn ? CATCH_KEYS : STOP_CATCHING),
          ...(text !== undefined && { sendUnfocused: () => this.#bridge.insertText(text) }),
        })
      },
    })
  }

  /** Lets the browser show a covered page, so that there is a picture of it, until `lower`. */
  async lift(): Promise<void> {
    const { host } = await this.#opened
    if (this.#lifts++ === 0) await host.call('lift', this.id, true)
  }

  lower(): void {
    if (--this.#lifts === 0) this.#home?.host.call('lift', this.id, false).catch(() => {})
  }

  // ---- what the client asks

  async load(url: string): Promise<void> {
    if (this.destroyed) throw aborted(url)
    this.loadingMainFrame = true
    const { session } = await this.#opened
    this.#guard.expect(url)
    const reply: { errorText?: unknown; loaderId?: unknown } = await session
      .send('Page.navigate', { url: toInner(url, this.#schemes()) })
      .catch(() => ({ errorText: 'net::ERR_ABORTED' }))
    if (typeof reply.errorText === 'string') throw await this.#failure(url, reply.errorText)
    // Without a document of its own the address lies within the one that is shown.
    if (typeof reply.loaderId === 'string') await this.#loads.wait(url, reply.loaderId)
  }

  reload(): void {
    this.#guard.expect()
    this.#tell('Page.reload')
  }

  back(): void {
    void this.#travel(-1)
  }

  forward(): void {
    void this.#travel(1)
  }

  close(): void {
    if (this.destroyed) return
    const home = this.#home
    this.gone()
    home?.host.call('removeFrame', this.id).catch(() => {})
  }

  async run(script: string): Promise<unknown> {
    return evaluate(await this.session(), script)
  }

  async runIsolated(world: number, scripts: string[]): Promise<unknown> {
    const session = await this.session()
    const { executionContextId: contextId } = await session.send('Page.createIsolatedWorld', {
      frameId: this.#mainFrame,
      worldName: `client-${world}`,
    })
    let value: unknown
    for (const script of scripts) value = await evaluate(session, script, { contextId })
    return value
  }

  push(listenerName: string, value?: unknown): void {
    this.#bridge.push(listenerName, value)
  }

  onNewWindow(handler: (request: NewWindowRequest) => void): void {
    this.#newWindow = handler
  }

  onBeforeLeave(handler: () => boolean | Promise<boolean>): void {
    this.#guard.mayLeave = handler
  }

  async setZoomFactor(factor: number): Promise<void> {
    const { host, session } = await this.#opened
    const by = factor / this.zoomFactor
    this.zoomFactor = factor
    const before = await evaluate(session, 'devicePixelRatio')
    await host.call('setZoom', this.id, factor)
    // The page learns of it a little later, and what is measured in between would be wrong.
    await evaluate(session, pageCall(awaitZoom, Number(before) * by))
  }

  async capture(): Promise<Picture> {
    const { session, host } = await this.#opened
    const [x, y, width, height] = (await evaluate(session, VIEWPORT)) as [
      number,
      number,
      number,
      number,
    ]
    // Measured in the page's own pixels, which its zoom makes smaller or larger than the view's.
    const clip = { x, y, width, height, scale: this.zoomFactor }
    const { data } = await this.#lifted(() => session.send('Page.captureScreenshot', { clip }))
    return createPicture({ data: data as string, host })
  }

  // ---- what the browser reports

  /** The frame is no more, by whatever hand. */
  gone(): void {
    if (this.destroyed) return
    this.destroyed = true
    this.loadingMainFrame = false
    this.#loads.end()
    this.debugger.detach()
    this.emit('destroyed')
  }

  onHostEvent(event: HostEvent): void {
    if (event.kind === 'newWindow') {
      const hasPostBody = performance.now() - this.#postAt < POST_MS
      this.#postAt = -Infinity
      this.#newWindow({ url: toOuter(event.url, this.#schemes()), hasPostBody })
    } else if (event.kind === 'loadFailed') {
      const { code, reason: description, mainFrame } = event
      this.#later(() => this.emit('loadFailed', { code, description, mainFrame }))
    }
  }

  async #start(home: Home): Promise<Opened> {
    const mark = createMark()
    const finding = home.engine.findFrame(mark)
    const partition = `persist:${this.partition}`
    // A frame that is still loading does not survive being attached to.
    await home.host.call('addFrame', { id: this.id, partition, mark })
    const targetId = await finding
    const session = await home.engine.attach(targetId)
    this.#mainFrame = targetId
    this.#listen(session, mark)
    this.#bridge.listen(session, targetId)
    this.#guard.listen(session, targetId)
    const schemes = this.#schemes()
    await dress(session, {
      bridge: this.bridge,
      bridgeOrigin: toInner(this.bridge?.origin ?? 'file://', schemes),
      shortcuts: this.services.shortcutKeys(),
      userAgent: this.services.userAgent.changed ? this.userAgent : null,
      served: schemes.map((scheme) => `https://*.${scheme}.localhost/*`),
    })
    return { ...home, session, targetId }
  }

  #listen(session: Session, mark: string): void {
    session.on('detached', () => this.gone())
    session.on('Inspector.targetCrashed', () => this.#later(() => this.emit('rendererGone')))
    session.on('Page.frameStartedNavigating', ({ frameId, navigationType, url }) => {
      // The frame's own blank beginning is nobody's page yet.
      this.#hasBegun ||= url !== mark
      if (!this.#hasBegun) return
      const sameDocument = /sameDocument/i.test(navigationType)
      this.emit('navigationStarted', { mainFrame: frameId === this.#mainFrame, sameDocument })
    })
    session.on('Page.frameStartedLoading', ({ frameId }) => {
      if (frameId === this.#mainFrame) this.loadingMainFrame = true
    })
    session.on('Page.frameStoppedLoading', ({ frameId }) => {
      if (frameId !== this.#mainFrame || !this.#hasBegun) return
      this.loadingMainFrame = false
      this.#later(async () => {
        // The browser may enter a document into its history a little after the page has it.
        await this.#readHistory().catch(() => {})
        this.emit('loadingStopped')
      })
    })
    session.on('Page.frameNavigated', ({ frame }) => {
      if (frame.parentId === undefined && this.#hasBegun) this.#arrive(frame)
    })
    session.on('Page.navigatedWithinDocument', (event) => {
      if (event.frameId === this.#mainFrame) this.#moveTo(event.url, true)
    })
    session.on('Page.domContentEventFired', () => this.#whenShown(() => this.emit('domReady')))
    session.on('Page.javascriptDialogClosed', () => {
      // Whoever drives the page may have answered before the user did.
      this.#home?.host.call('settle', `page ${this.id}`).catch(() => {})
    })
    session.on('Page.loadEventFired', () => {
      this.#whenShown(() => {
        this.#loads.finished()
        this.emit('loadFinished')
      })
    })
    session.on('Runtime.bindingCalled', ({ payload }) => this.#hear(payload))
  }

  /** What the page's watcher says. */
  #hear(payload: string): void {
    const kind = payload.split(' ', 1)[0]
    const text = payload.slice(payload.indexOf(' ') + 1)
    if (kind === 'title') {
      this.title = text
      this.#later(() => this.emit('titleChanged', text))
    } else if (kind === 'post') this.#postAt = performance.now()
    else if (kind === 'typing') this.#home?.keyboard.onTyping(this.id)
    else if (kind === 'composing') this.#home?.keyboard.onComposing(this.id, true)
    else if (kind === 'composed') this.#home?.keyboard.onComposing(this.id, false)
    else if (kind === 'shortcut') this.services.onShortcut(text)
    else if (kind === 'unloadable') this.#guard.onUnloadable(text)
    else if (kind === 'stray') this.services.passKey(this.#home?.keyboard.owner, JSON.parse(text))
  }

  #arrive(frame: FrameInfo): void {
    this.#loads.arrived(frame.loaderId)
    this.#showsFailure = frame.unreachableUrl !== undefined
    this.zoomFactor = 1
    if (this.#showsFailure) this.url = toOuter(frame.unreachableUrl ?? '', this.#schemes())
    else this.#moveTo(frame.url, false)
  }

  #moveTo(inner: string, sameDocument: boolean): void {
    const url = toOuter(inner, this.#schemes())
    this.url = url
    this.#later(async () => {
      await this.#readHistory().catch(() => {})
      this.emit('navigated', { url, sameDocument })
    })
  }

  /** The blank page that the frame began with is no place to go back to. */
  async #readHistory(): Promise<void> {
    const session = await this.session()
    if (!this.#hasHistory) {
      this.#hasHistory = true
      await session.send('Page.resetNavigationHistory')
    }
    const { currentIndex, entries } = await history(session)
    this.canGoBack = currentIndex > 0
    this.canGoForward = currentIndex < entries.length - 1
  }

  async #travel(by: number): Promise<void> {
    const session = await this.session()
    const { currentIndex, entries } = await history(session)
    const entry = entries[currentIndex + by]
    if (!entry) return
    this.#guard.expect()
    session.tell('Page.navigateToHistoryEntry', { entryId: entry.id })
  }

  async #lifted(take: () => Promise<Params>): Promise<Params> {
    await this.lift()
    try {
      return await take()
    } finally {
      this.lower()
    }
  }

  async #failure(url: string, text: string): Promise<LoadError> {
    const description = text.replace(/^net::/, '')
    if (description === 'ERR_ABORTED') return aborted(url)
    // The protocol gives the name alone; the frame reports the number with it.
    return new Promise((resolve) => {
      const settle = (code: number) => {
        clearTimeout(impatient)
        remove()
        resolve(new LoadError(code, description, url))
      }
      const impatient = setTimeout(() => settle(-2), 2000)
      const remove = this.on('loadFailed', (failure) => {
        if (failure.mainFrame && failure.code !== ABORTED) settle(failure.code)
      })
    })
  }

  /** The browser's own failure page loads like any other, but it is not what was asked for. */
  #whenShown(report: () => void): void {
    if (!this.#showsFailure && this.url !== '') this.#later(report)
  }

  /** Events keep their order although some wait for a copy to be brought up to date. */
  #later(report: () => void | Promise<void>): void {
    this.#events = this.#events.then(report).catch((error: unknown) => {
      queueMicrotask(() => {
        throw error
      })
    })
  }

  #tell(method: string): void {
    this.session().then(
      (session) => session.tell(method),
      () => {},
    )
  }

  #schemes(): string[] {
    return this.services.schemesOf(this.partition)
  }
}

interface History {
  currentIndex: number
  entries: { id: number }[]
}

async function history(session: Session): Promise<History> {
  return (await session.send('Page.getNavigationHistory')) as unknown as History
}
