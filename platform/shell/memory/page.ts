import { Emitter, isPrevented } from '@/platform/chromium/events'
import type {
  Attendance,
  Attendant,
  BeforeLeave,
  MayLead,
  Bridge,
  CallAnswerer,
  DebuggerEvents,
  NewWindowRequest,
  OpenedWindow,
  Page,
  PageDebugger,
  PageEvents,
  Picture,
  Rectangle,
  Size,
  View,
} from '@/platform/shell/port'

class MemoryDebugger extends Emitter<DebuggerEvents> implements PageDebugger {
  attached = false
  readonly sent: { method: string; params: Record<string, unknown>; sessionId?: string }[] = []
  /** What the page's debugger answers; a test puts its own here. */
  answer: (method: string, params: Record<string, unknown>) => unknown = () => ({})

  attach(): void {
    this.attached = true
  }

  detach(): void {
    this.attached = false
    this.emit('detached', 'detached')
  }

  async send(method: string, params: Record<string, unknown> = {}, sessionId?: string) {
    if (!this.attached) throw new Error('The debugger is not attached')
    this.sent.push({ method, params, ...(sessionId && { sessionId }) })
    return (await this.answer(method, params)) as Record<string, unknown>
  }
}

function emptyPicture(size: Size): Picture {
  return {
    size,
    empty: size.width === 0 || size.height === 0,
    crop: ({ width, height }) => emptyPicture({ width, height }),
    resize: ({ width, height }) =>
      emptyPicture({
        width: width ?? Math.round((size.width * (height ?? size.height)) / size.height),
        height: height ?? Math.round((size.height * (width ?? size.width)) / size.width),
      }),
    toPng: async () => new Uint8Array(),
    toJpeg: async () => new Uint8Array(),
  }
}

/** A page without a browser behind it: addresses, events and answers are what the test says. */
export class MemoryPage extends Emitter<PageEvents> implements Page {
  title = ''
  userAgent = 'memory'
  loadingMainFrame = false
  destroyed = false
  asleep = false
  zoomFactor = 1
  readonly debugger = new MemoryDebugger()
  readonly pushed: { name: string; value: unknown }[] = []
  readonly scripts: string[] = []
  attendant: Attendant | undefined
  /** What a script run in the page gives back. */
  answer: (script: string) => unknown = () => undefined
  /** Makes `load` fail by throwing. */
  beforeLoad: (url: string) => void | Promise<void> = () => {}
  pictureSize: Size = { width: 800, height: 600 }
  #history: string[] = []
  #at = -1
  #newWindow: (request: NewWindowRequest) => void = () => {}
  #beforeLeave: BeforeLeave = () => true
  #mayLead: MayLead = () => true

  constructor(
    readonly bridge: Bridge | undefined,
    readonly answererOf: (bridge: string) => CallAnswerer | undefined,
  ) {
    super()
  }

  get url() {
    return this.#history[this.#at] ?? ''
  }
  get canGoBack() {
    return this.#at > 0
  }
  get canGoForward() {
    return this.#at < this.#history.length - 1
  }

  async load(url: string): Promise<void> {
    this.loadingMainFrame = true
    try {
      await this.beforeLoad(url)
      this.#history = [...this.#history.slice(0, this.#at + 1), url]
      this.#arrive(this.#history.length - 1)
    } finally {
      this.loadingMainFrame = false
      this.emit('loadingStopped')
    }
  }

  reload(): void {
    this.#arrive(this.#at)
  }
  stop(): void {
    this.loadingMainFrame = false
    this.emit('loadingStopped')
  }
  focus(): void {}
  back(): void {
    if (this.canGoBack) this.#arrive(this.#at - 1)
  }
  forward(): void {
    if (this.canGoForward) this.#arrive(this.#at + 1)
  }

  close(): void {
    if (this.destroyed) return
    this.destroyed = true
    this.emit('destroyed')
  }

  async run(script: string): Promise<unknown> {
    if (this.destroyed) throw new Error('The page is gone')
    this.scripts.push(script)
    return this.answer(script)
  }

  async runIsolated(_world: number, scripts: string[]): Promise<unknown> {
    let value: unknown
    for (const script of scripts) value = await this.run(script)
    return value
  }

  push(name: string, value?: unknown): void {
    this.pushed.push({ name, value })
  }
  onNewWindow(handler: (request: NewWindowRequest) => void): void {
    this.#newWindow = handler
  }
  attend(attendant: Attendant): Attendance {
    this.attendant = attendant
    const none = async () => {}
    return { holdRequests: none, tell: () => {}, ask: async () => [null], bring: none }
  }
  onBeforeLeave(handler: BeforeLeave): void {
    this.#beforeLeave = handler
  }
  onLead(handler: MayLead): void {
    this.#mayLead = handler
  }
  async setZoomFactor(factor: number): Promise<void> {
    this.zoomFactor = factor
  }
  async capture(): Promise<Picture> {
    return emptyPicture(this.pictureSize)
  }

  // ---- what the page or its user does

  /** The page itself calls its bridge. */
  async call(method: string, ...args: unknown[]): Promise<unknown> {
    return this.callFrom({ mainFrame: true, frameUrl: this.url }, method, ...args)
  }

  async callFrom(
    frame: { mainFrame: boolean; frameUrl: string },
    method: string,
    ...args: unknown[]
  ): Promise<unknown> {
    const answer = this.bridge && this.answererOf(this.bridge.name)
    if (!answer) throw new Error(`Nobody answers ${method}`)
    return answer({ method, args, page: this, ...frame })
  }

  openWindow(url: string, hasPostBody = false, window?: OpenedWindow): void {
    this.#newWindow({ url, hasPostBody, ...(window && { window }) })
  }

  /** The page goes to another address by its own doing; false when it was kept from it. */
  async navigate(url: string, asksToConfirm = false): Promise<boolean> {
    if (isPrevented((request) => this.emit('willNavigate', { ...request, url }))) return false
    if (!(await this.#mayLead(this.url, url))) return false
    if (asksToConfirm && !(await this.#beforeLeave(false))) return false
    await this.load(url)
    return true
  }

  #arrive(at: number): void {
    this.#at = at
    this.zoomFactor = 1
    this.emit('navigationStarted', { mainFrame: true, sameDocument: false })
    this.emit('navigated', { url: this.url, sameDocument: false })
    this.emit('domReady')
    this.emit('loadFinished')
  }
}

export class MemoryView implements View {
  bounds: Rectangle = { x: 0, y: 0, width: 0, height: 0 }
  visible = true
  /** Takes the view out of the window that it is in. */
  leave = () => {}

  constructor(
    readonly page: MemoryPage,
    readonly partition: string,
  ) {}
}
