import { setTimeout as sleep } from 'node:timers/promises'
import { PageAttendance } from '@/platform/chromium/attendance'
import type { ChromiumDebugger } from '@/platform/chromium/debugger'
import { Emitter } from '@/platform/chromium/events'
import { evaluate, type Params, type Session } from '@/platform/chromium/protocol'
import type { FrameInfo } from '@/platform/chromium/protocol-events'
import {
  type BeforeLeave,
  type MayLead,
  LoadError,
  type Attendance,
  type Attendant,
  type Bridge,
  type NewWindowRequest,
  type Page,
  type PageEvents,
  type Picture,
} from '@/platform/shell/port'
import { toInner, toOuter } from './addresses'
import { BridgeEnd } from './bridge-end'
import { createMark } from './engine'
import { PageFrame, type Attached, type Home } from './frame'
import { EditMenu, type HostEvent } from './host-page'
import { aborted, ABORTED, Loads } from './loads'
import { NavigationGuard } from './navigation-guard'
import { BLANK, type ChromiumOpenedWindow, OpenedWindows } from './opened-window'
import { dress, dressFrame } from './outfit'
import { PageHistory } from './page-history'
import type { Services } from './services'

/** Between a load that comes to nothing and the news of a file. */
const FILE_MS = 300
/** A page may hang, or show a question that nobody answers. */
const SCRIPT_PATIENCE = 60_000
const BETWEEN_QUESTIONS_MS = 1000

export class ChromiumPage extends Emitter<PageEvents> implements Page {
  readonly frame: PageFrame
  readonly debugger: ChromiumDebugger
  url = ''
  title = ''
  loadingMainFrame = false
  destroyed = false
  /** What the last link to a file has called it. */
  fileName = { url: '', name: '' }
  /** Settles when nobody is asked any more where a file of the page should go. */
  fileDecision: Promise<unknown> = Promise.resolve()
  /** Settles once a closed page has had its last words. */
  left: Promise<unknown> = Promise.resolve()
  readonly #history: PageHistory
  readonly #loads = new Loads()
  readonly #guard: NavigationGuard
  readonly #attendance = new PageAttendance(() => this.frame.session())
  readonly #bridge: BridgeEnd
  #mainFrame = ''
  #showsFailure = false
  #hasBegun = false
  /** How many questions (`alert` and the like) the page has asked. */
  #asked = 0
  /** The client itself ends the page's process. */
  #isGivenUp = false
  readonly #windows = new OpenedWindows({
    attendance: this.#attendance,
    home: () => this.frame.home,
    hasFrame: (id) => this.hasFrame(id),
    named: (url) => toOuter(url, this.#schemes()),
  })
  #events: Promise<void> = Promise.resolve()

  constructor(
    readonly partition: string,
    readonly bridge: Bridge | undefined,
    readonly services: Services,
    /** The page is a window that another has opened. */
    readonly window: ChromiumOpenedWindow | null = null,
  ) {
    super()
    if (window) {
      window.isTaken = true
      window.onCall = () => this.emit('called')
    }
    this.#bridge = new BridgeEnd(this, services)
    this.#guard = new NavigationGuard(this, services, (paused) => {
      // What an empty window sends is its opener's doing.
      const opener = this.url === '' && this.window?.parts.opener
      return (opener || this.#attendance).passes(paused)
    })
    this.frame = new PageFrame((home) => this.#attach(home), this.#bridge)
    this.#history = new PageHistory(() => this.frame.session())
    this.debugger = this.frame.createDebugger()
  }

  get userAgent(): string {
    return this.services.userAgent.text
  }

  get canGoBack(): boolean {
    return this.#history.canGoBack
  }

  get canGoForward(): boolean {
    return this.#history.canGoForward
  }

  get zoomFactor(): number {
    return this.frame.zoomFactor
  }

  get asleep(): boolean {
    return this.frame.asleep
  }
  set asleep(asleep: boolean) {
    this.frame.asleep = asleep
  }

  hasFrame(id: string): boolean {
    return this.#guard.hasFrame(id)
  }

  // ---- what the client asks

  async load(url: string): Promise<void> {
    if (this.destroyed) throw aborted(url)
    this.asleep = false
    this.loadingMainFrame = true
    const session = await this.frame.session().catch(() => Promise.reject(aborted(url)))
    if (await this.#admit(url)) return
    await this.#endQuestions(session)
    this.#guard.expect(url)
    const reply: { errorText?: unknown; loaderId?: unknown } = await session
      .send('Page.navigate', { url: toInner(url, this.#schemes()) })
      .catch(() => ({ errorText: 'net::ERR_ABORTED' }))
    if (typeof reply.errorText === 'string') {
      await this.#fileDecided()
      throw await this.#failure(url, reply.errorText)
    }
    // Without a document of its own the address lies within the one that is shown.
    if (typeof reply.loaderId === 'string') await this.#loads.wait(url, reply.loaderId)
  }

  reload(): void {
    this.asleep = false
    const reload = async () => {
      await this.#endQuestions(await this.frame.session())
      this.#guard.expect()
      await this.frame.reload()
    }
    reload().catch(() => {})
  }

  stop(): void {
    this.frame.stop().catch(() => {})
  }

  back(): void {
    this.#travel(-1).catch(() => {})
  }

  forward(): void {
    this.#travel(1).catch(() => {})
  }

  focus(): void {
    this.frame.focus().catch(() => {})
  }

  close(): void {
    if (this.destroyed) return
    const remove = () => this.frame.home?.host.call('removeFrame', this.frame.id)
    const end = this.#attendance.end()
    this.left = end.then(remove, remove).catch(() => {})
    this.gone()
  }

  async run(script: string): Promise<unknown> {
    this.asleep = false
    const session = await this.frame.session()
    this.#windows.notePress()
    const done = this.#attendance.onUse()
    return evaluate(session, script, {}, SCRIPT_PATIENCE).finally(done)
  }

  async runIsolated(world: number, scripts: string[]): Promise<unknown> {
    this.asleep = false
    const session = await this.frame.session()
    const { executionContextId: contextId } = await session.send('Page.createIsolatedWorld', {
      frameId: this.#mainFrame,
      worldName: `client-${world}`,
    })
    let value: unknown
    for (const script of scripts) {
      value = await evaluate(session, script, { contextId }, SCRIPT_PATIENCE)
    }
    return value
  }

  attend(attendant: Attendant): Attendance {
    this.#attendance.begin(attendant).catch(() => {})
    return this.#attendance
  }

  /** Where a file came in place of the first page, it is told by then, and its user decides over it. */
  async #fileDecided(): Promise<void> {
    if (this.url !== '') return
    await sleep(FILE_MS)
    await this.fileDecision
  }

  /** A window that was opened for a file alone has nothing to show. */
  onDownload(): void {
    if (this.window && this.url === '') this.emit('closing')
  }

  push(listenerName: string, value?: unknown): void {
    this.#bridge.push(listenerName, value)
  }

  onNewWindow(handler: (request: NewWindowRequest) => void): void {
    this.#windows.ask = handler
  }

  onBeforeLeave(handler: BeforeLeave): void {
    this.#guard.mayLeave = handler
  }

  onLead(handler: MayLead): void {
    this.#guard.mayLead = handler
  }

  setZoomFactor(factor: number): Promise<void> {
    return this.frame.zoom(factor)
  }

  capture(): Promise<Picture> {
    this.asleep = false
    return this.frame.camera.capture()
  }

  // ---- what the browser reports

  /** The frame is no more, by whatever hand. */
  gone(): void {
    if (this.destroyed) return
    this.destroyed = true
    this.loadingMainFrame = false
    this.#loads.end()
    this.frame.end()
    this.debugger.detach()
    this.emit('destroyed')
  }

  onHostEvent(event: HostEvent): void {
    if (event.kind === 'newWindow') {
      void this.#windows.onReport(event)
    } else if (event.kind === 'closed') {
      this.#later(() => this.emit('closing'))
    } else if (event.kind === 'loadFailed') {
      const { code, reason: description, mainFrame } = event
      this.#later(() => this.emit('loadFailed', { code, description, mainFrame }))
    }
  }

  /** Lets a window that another page has opened go to its address; false when it has done so already. */
  async #admit(url: string): Promise<boolean> {
    if (!this.window || this.window.isAdmitted) return false
    this.window.isAdmitted = true
    await this.frame.home?.host.call('admitFrame', this.frame.id)
    if (url === BLANK) await this.#showWritten()
    return true
  }

  /** What its opener has written into an empty window by now is its page. */
  async #showWritten(): Promise<void> {
    this.loadingMainFrame = false
    const { frameTree } = await (await this.frame.session()).send('Page.getFrameTree')
    this.#onWritten((frameTree as { frame: FrameInfo }).frame)
  }

  #onWritten(frame: FrameInfo): void {
    if (frame.parentId !== undefined || !frame.url.startsWith('http')) return
    this.#arrive(frame)
    this.#whenShown(() => this.emit('domReady'))
  }

  async #addFrame({ host, engine }: Home, mark: string): Promise<string> {
    const frame = { id: this.frame.id, partition: `persist:${this.partition}` }
    if (this.window) {
      await host.call('adoptWindow', { ...frame, offer: this.window.parts.offer })
      return this.window.parts.targetId
    }
    const finding = engine.findFrame(mark)
    // A frame that is still loading does not survive being attached to.
    await host.call('addFrame', { ...frame, mark })
    return finding
  }

  async #attach(home: Home): Promise<Attached> {
    const mark = createMark()
    const targetId = await this.#addFrame(home, mark)
    const session = await home.engine.attach(targetId)
    this.#mainFrame = targetId
    this.#listen(session, mark)
    this.#bridge.listen(session, targetId)
    this.#guard.listen(session, targetId)
    this.frame.camera.listen(session, targetId)
    const schemes = this.#schemes()
    await dress(session, {
      bridge: this.bridge,
      bridgeOrigin: toInner(this.bridge?.origin ?? 'file://', schemes),
      shortcuts: this.services.shortcutKeys(),
      userAgent: this.services.userAgent.changed ? this.userAgent : null,
      served: schemes.map((scheme) => `https://*.${scheme}.localhost/*`),
    })
    return { session, targetId }
  }

  #listen(session: Session, mark: string): void {
    session.on('detached', () => this.gone())
    session.on('Inspector.targetCrashed', () => {
      this.loadingMainFrame = false
      this.#loads.end()
      if (!this.#isGivenUp) this.#later(() => this.emit('rendererGone'))
    })
    session.on('Page.frameStartedNavigating', ({ frameId, navigationType, url }) => {
      // The frame's own blank beginning is nobody's page yet.
      this.#hasBegun ||= url !== mark
      if (!this.#hasBegun) return
      this.emit('navigationStarted', {
        mainFrame: frameId === this.#mainFrame,
        sameDocument: /sameDocument/i.test(navigationType),
        isReload: navigationType.startsWith('reload'),
      })
    })
    session.on('Page.frameStartedLoading', ({ frameId }) => {
      if (frameId !== this.#mainFrame) return
      this.loadingMainFrame = true
      this.emit('loadingStarted')
    })
    session.on('Page.frameStoppedLoading', ({ frameId }) => {
      if (frameId !== this.#mainFrame || !this.#hasBegun) return
      this.loadingMainFrame = false
      this.#later(async () => {
        // The browser may enter a document into its history a little after the page has it.
        await this.#history.read().catch(() => {})
        this.emit('loadingStopped')
      })
    })
    session.on('Page.frameNavigated', ({ frame }) => {
      if (frame.parentId === undefined && this.#hasBegun) this.#arrive(frame)
    })
    session.on('Page.documentOpened', ({ frame }) => this.url === '' && this.#onWritten(frame))
    session.on('Page.navigatedWithinDocument', (event) => {
      if (event.frameId === this.#mainFrame) this.#moveTo(event.url, true)
    })
    session.on('Page.domContentEventFired', () => this.#whenShown(() => this.emit('domReady')))
    session.on('Page.javascriptDialogOpening', ({ type }) => {
      // Whether to leave the page is not among what its user reads.
      this.#asked += Number(type !== 'beforeunload')
    })
    // Whoever drives the page may have answered before the user did.
    session.on('Page.javascriptDialogClosed', () => this.#settleQuestion())
    session.on('Page.loadEventFired', () => {
      this.#whenShown(async () => {
        if (this.url !== BLANK) await this.#history.begin().catch(() => {})
        this.#loads.finished()
        this.emit('loadFinished')
      })
    })
    this.#hearFrames(session)
  }

  #hearFrames(session: Session): void {
    this.#attendance.listen(session)
    session.on('Runtime.bindingCalled', ({ payload }) => this.#hear(payload))
    session.on('Target.attachedToTarget', ({ sessionId, targetInfo }) => {
      const child = session.connection.session(sessionId)
      if (!child) return
      if (targetInfo.type === 'worker') {
        this.#attendance.dressWorker(child)
        return
      }
      this.#hearFrames(child)
      // A frame that is taken away meanwhile needs nothing more.
      Promise.all([
        this.#attendance.dress(child),
        dressFrame(child, {
          shortcuts: this.services.shortcutKeys(),
          mayStay: !this.bridge,
        }),
      ]).catch(() => {})
    })
  }

  /** What the page's watcher says. */
  #hear(payload: string): void {
    const kind = payload.split(' ', 1)[0]
    const text = payload.slice(payload.indexOf(' ') + 1)
    const { id, home } = this.frame
    const keyboard = home?.keyboard
    if (kind === 'typing' || kind === 'pressed') this.#windows.notePress()
    if (kind === 'title') {
      this.title = text
      this.#later(() => this.emit('titleChanged', text))
    } else if (kind === 'post') this.#windows.notePost()
    else if (kind === 'opens') this.#windows.noteAddress(text)
    else if (kind === 'named') this.fileName = JSON.parse(text)
    else if (kind === 'again') this.#windows.call(text)
    else if (kind === 'told') this.#attendance.onTold(text)
    else if (kind === 'typing') keyboard?.onTyping(id)
    else if (kind === 'pressed') keyboard?.onPress(id)
    else if (kind === 'composing') keyboard?.onComposing(id, true)
    else if (kind === 'composed') keyboard?.onComposing(id, false)
    else if (kind === 'shortcut') this.services.onShortcut(text)
    else if (kind === 'browse') this.#browse(text)
    else if (kind === 'editing') this.#showEditMenu(text)
    else if (kind === 'unloadable') this.#guard.onUnloadable(text)
    else if (kind === 'stray') this.services.passKey(keyboard?.owner, JSON.parse(text))
  }

  /** What browsers do at the press of a key. */
  #browse(operation: string): void {
    const operations: Record<string, () => unknown> = {
      reload: () => this.reload(),
      back: () => this.back(),
      forward: () => this.forward(),
      print: () => this.frame.print(),
      menu: () => this.frame.home?.host.call('openMenuBar'),
      address: () => this.emit('browserKey', 'address'),
      close: () => this.emit('browserKey', 'close'),
    }
    // A page that goes away meanwhile has nothing left to do.
    Promise.resolve(operations[operation]?.()).catch(() => {})
  }

  #showEditMenu(text: string): void {
    const asked = EditMenu.safeParse(JSON.parse(text)).data
    if (asked) this.frame.home?.host.call('openEditMenu', this.frame.id, asked).catch(() => {})
  }

  /** A page asks one thing after the other. */
  #settleQuestion(): void {
    this.frame.home?.host.call('settle', `page ${this.frame.id} ${this.#asked}`).catch(() => {})
  }

  /**
   * A script that asks again and again would keep the next page of its site from ever coming. It
   * can't be stopped, but its process can.
   */
  async #endQuestions(session: Session): Promise<void> {
    if (this.#asked === 0) return
    const before = this.#asked
    this.#settleQuestion()
    const isFree = await evaluate(session, 'true', {}, BETWEEN_QUESTIONS_MS).catch(() => false)
    if (isFree || this.#asked === before) return
    this.#isGivenUp = true
    await session.send('Page.crash').catch(() => {})
    this.#isGivenUp = false
  }

  #arrive(frame: FrameInfo): void {
    this.#loads.arrived(frame.loaderId)
    this.#showsFailure = frame.unreachableUrl !== undefined
    this.frame.zoomFactor = 1
    if (this.#showsFailure) this.url = toOuter(frame.unreachableUrl ?? '', this.#schemes())
    else this.#moveTo(frame.url, false)
  }

  #moveTo(inner: string, sameDocument: boolean): void {
    const url = toOuter(inner, this.#schemes())
    this.url = url
    this.#later(async () => {
      await this.#history.read().catch(() => {})
      this.emit('navigated', { url, sameDocument })
    })
  }

  async #travel(by: 1 | -1): Promise<void> {
    const entryId = await this.#history.find(by)
    if (entryId === undefined) return
    await this.#endQuestions(await this.frame.session())
    this.#guard.expect()
    this.#tell('Page.navigateToHistoryEntry', { entryId })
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
  #whenShown(report: () => void | Promise<void>): void {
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

  #tell(method: string, params?: Params): void {
    this.frame.session().then(
      (session) => session.tell(method, params),
      () => {},
    )
  }

  #schemes(): string[] {
    return this.services.schemesOf(this.partition)
  }
}
