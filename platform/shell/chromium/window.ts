import { pathToFileURL } from 'node:url'
import { Emitter, isPrevented } from '@/platform/chromium/events'
import { evaluate, type Session } from '@/platform/chromium/protocol'
import type {
  AppWindow,
  Rectangle,
  Size,
  View,
  WindowEvents,
  WindowOptions,
} from '@/platform/shell/port'
import type { Engine } from './engine'
import type { Home } from './frame'
import { HostPage, type HostEvent } from './host-page'
import { Keyboard } from './keyboard'
import type { ChromiumPage } from './page'
import { missingElement } from './program'
import { ChromiumView } from './view'
import { ViewStack } from './view-stack'

export interface WindowParts {
  engine: Promise<Engine>
  page: ChromiumPage
  appName: string
  /** Lets the window's page read this file and those beside it. */
  allowFile: (path: string) => void
  /** Events of the window's frames and menus. */
  onHostEvent: (event: HostEvent) => void
  onClosed: () => void
}

interface Opened extends Home {
  session: Session
  windowId: number
}

const ROUGH = { format: 'jpeg', quality: 1, maxWidth: 16 }

type WindowState = 'normal' | 'minimized' | 'maximized' | 'fullscreen'

export class ChromiumWindow extends Emitter<WindowEvents> implements AppWindow {
  readonly page: ChromiumPage
  readonly opened: Promise<Opened>
  bounds: Rectangle
  contentSize: Size
  visible: boolean
  minimised = false
  destroyed = false
  #title: string
  #minimum: Size
  /** What the screen leaves for windows. */
  #room: Rectangle = { x: 0, y: 0, width: Infinity, height: Infinity }
  readonly #stack: ViewStack
  #growing: NodeJS.Timeout | undefined

  constructor(
    options: WindowOptions,
    readonly parts: WindowParts,
  ) {
    super()
    const { width, height, minWidth = 0, minHeight = 0 } = options
    this.page = parts.page
    this.bounds = { x: 0, y: 0, width, height }
    this.contentSize = { width, height }
    this.visible = options.show ?? true
    this.#minimum = { width: minWidth, height: minHeight }
    this.#title = options.title
    this.opened = this.#open(options)
    this.#stack = new ViewStack(this.page, this.opened, () => this.contentSize)
    this.opened.then((home) => this.page.frame.openIn(home)).catch(() => {})
  }

  async #open(options: WindowOptions): Promise<Opened> {
    const engine = await this.parts.engine
    const session = await engine.openWindow()
    const host = new HostPage(session, (event) => this.#onHostEvent(event))
    session.on('Page.javascriptDialogOpening', ({ type }) => {
      if (type === 'beforeunload') this.#onUnload(session)
    })
    session.on('Inspector.targetCrashed', () => engine.giveUp())
    session.on('detached', () => this.#gone())
    const { windowId } = await engine.root.send('Browser.getWindowForTarget', {
      targetId: session.targetId,
    })
    const opened = { engine, session, host, keyboard: new Keyboard(host), windowId }
    this.#room = await readRoom(session)
    await this.#place(opened as Opened, this.#fitting(options))
    if (!(await host.start())) throw missingElement(engine.options.version)
    await Promise.all([
      host.call('setTitle', this.#shownTitle()),
      host.call('setBackground', options.background ?? '#ffffff'),
      session.send('Emulation.setFocusEmulationEnabled', { enabled: true }),
    ])
    return opened as Opened
  }

  /** By whatever hand the window was minimised, or brought back. */
  #onMinimised(isMinimised: boolean): void {
    this.minimised = isMinimised
    this.visible ||= !isMinimised
    // A cast whose pictures nobody takes keeps the pages of a minimised window painting. In sight
    // it would only have the whole window drawn again and again.
    this.#ask(({ session }) =>
      isMinimised
        ? session.send('Page.startScreencast', ROUGH)
        : session.send('Page.stopScreencast'),
    )
  }

  get title(): string {
    return this.#title
  }
  set title(title: string) {
    this.#title = title
    this.#ask(({ host }) => host.call('setTitle', this.#shownTitle()))
  }

  /** The browser writes the client's name before the title by itself. */
  #shownTitle(): string {
    const { appName } = this.parts
    return this.#title.startsWith(appName)
      ? this.#title.slice(appName.length).replace(/^[\s·-]+/, '')
      : this.#title
  }

  async loadFile(path: string): Promise<void> {
    this.parts.allowFile(path)
    await this.page.load(pathToFileURL(path).href)
  }

  setSize(wantedWidth: number, wantedHeight: number): void {
    const { bounds, contentSize } = this
    const { width, height } = this.#fitting({ width: wantedWidth, height: wantedHeight })
    // What the client lays out next must not wait for the window to answer.
    this.contentSize = {
      width: contentSize.width + width - bounds.width,
      height: contentSize.height + height - bounds.height,
    }
    this.bounds = { ...bounds, width, height }
    this.#ask((opened) => this.#place(opened, { width, height }))
  }

  setMinimumSize(width: number, height: number): void {
    this.#minimum = { width, height }
    this.#keepMinimum()
  }

  /** Every window of this browser can be resized. */
  setResizable(): void {}

  show(): void {
    this.visible = true
    this.restore()
    this.focus()
  }

  /** The browser cannot hide a window, and closing it would end its pages. */
  hide(): void {
    this.visible = false
    this.minimise()
  }

  focus(): void {
    this.#ask(({ session }) => session.send('Page.bringToFront'))
  }

  restore(): void {
    this.minimised = false
    this.#ask(async (opened) => {
      if ((await readState(opened)).windowState === 'minimized') this.#setState('normal')
    })
  }

  minimise(): void {
    this.minimised = true
    this.#setState('minimized')
  }

  /** Between the whole screen and a size of its own. */
  toggle(whole: 'fullscreen' | 'maximized'): void {
    this.#ask(async (opened) => {
      const { windowState } = await readState(opened)
      this.#setState(windowState === whole ? 'normal' : whole)
    })
  }

  close(): void {
    if (this.destroyed) return
    if (!isPrevented((request) => this.emit('close', request))) this.destroy()
  }

  destroy(): void {
    if (this.destroyed) return
    this.#gone()
    this.opened.then(
      ({ engine, session }) =>
        engine.root.tell('Target.closeTarget', { targetId: session.targetId }),
      () => {},
    )
  }

  addView(view: View): void {
    if (!(view instanceof ChromiumView)) throw new TypeError('The view is of another shell')
    view.window?.removeView(view)
    view.window = this
    this.#stack.add(view).catch(() => {})
  }

  removeView(view: View): void {
    if (!(view instanceof ChromiumView) || view.window !== this) return
    view.window = null
    this.#stack.remove(view).catch(() => {})
  }

  /** Whether a page is seen here that lives in another window. */
  mirrors({ frame }: ChromiumPage): boolean {
    return this.#stack.mirrored(frame.id) !== undefined
  }

  /** A view has changed its place or its visibility. */
  arrange(): void {
    this.#stack.arrange()
  }

  #onHostEvent(event: HostEvent): void {
    if (event.kind === 'resize') this.#onResize(event)
    else if (event.kind === 'focus') this.emit('focus')
    else if (event.kind === 'minimise') this.#onMinimised(event.isMinimised)
    else if (event.kind === 'mirrored') {
      this.#stack.mirrored(event.id)?.input(event.method, event.params)
    } else this.parts.onHostEvent(event)
  }

  #onResize({ width, height }: Size): void {
    this.contentSize = { width, height }
    this.arrange()
    this.#ask(async (opened) => {
      this.#room = await readRoom(opened.session)
      await this.#readBounds(opened)
      this.emit('resize')
      this.#keepMinimum()
    })
  }

  /** The browser knows no smallest size, so a window drawn too small grows back when let go. */
  #keepMinimum(): void {
    clearTimeout(this.#growing)
    this.#growing = setTimeout(() => {
      const least = this.#fitting(this.#minimum)
      const width = Math.max(this.bounds.width, least.width)
      const height = Math.max(this.bounds.height, least.height)
      const isTooSmall = width > this.bounds.width || height > this.bounds.height
      if (isTooSmall && !this.minimised) this.setSize(width, height)
    }, 300)
  }

  async #readBounds(opened: Opened): Promise<void> {
    const { left: x, top: y, width, height } = await readState(opened)
    this.bounds = { x, y, width, height }
  }

  #fitting({ width, height }: Size): Size {
    return {
      width: Math.min(width, this.#room.width),
      height: Math.min(height, this.#room.height),
    }
  }

  /** Moves the window as far as it would stick out of the screen. */
  async #place(opened: Opened, { width, height }: Size): Promise<void> {
    const { engine, windowId } = opened
    const { left, top, windowState } = await readState(opened)
    // The browser refuses a size to a window that fills the screen.
    if (windowState === 'maximized' || windowState === 'fullscreen') {
      const bounds = { windowState: 'normal' }
      await engine.root.send('Browser.setWindowBounds', { windowId, bounds })
    }
    const { x, y, ...room } = this.#room
    const bounds = {
      left: Math.max(x, Math.min(left, x + room.width - width)),
      top: Math.max(y, Math.min(top, y + room.height - height)),
      width,
      height,
    }
    await engine.root.send('Browser.setWindowBounds', { windowId, bounds })
  }

  #setState(windowState: WindowState): void {
    this.#ask(({ engine, windowId }) =>
      engine.root.send('Browser.setWindowBounds', { windowId, bounds: { windowState } }),
    )
  }

  /** The user closes the window: its page asks to stay until the client has decided. */
  #onUnload(session: Session): void {
    session.tell('Page.handleJavaScriptDialog', { accept: this.destroyed })
    this.close()
  }

  #gone(): void {
    if (this.destroyed) return
    this.destroyed = true
    this.visible = false
    clearTimeout(this.#growing)
    this.page.gone()
    this.#stack.end()
    this.emit('closed')
    this.parts.onClosed()
  }

  #ask(action: (opened: Opened) => Promise<unknown>): void {
    if (this.destroyed) return
    // A window that closes meanwhile has nothing left to change.
    this.opened.then(action).catch(() => {})
  }
}

const ROOM = `({
  x: screen.availLeft, y: screen.availTop, width: screen.availWidth, height: screen.availHeight
})`

async function readRoom(session: Session): Promise<Rectangle> {
  return (await evaluate(session, ROOM)) as Rectangle
}

interface ReportedBounds extends Size {
  left: number
  top: number
  windowState: WindowState
}

async function readState({ engine, windowId }: Opened): Promise<ReportedBounds> {
  const { bounds } = await engine.root.send('Browser.getWindowBounds', { windowId })
  return bounds as ReportedBounds
}
