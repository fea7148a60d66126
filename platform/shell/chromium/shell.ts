import { Desktop } from '@/platform/shell/desktop'
import type {
  AppWindow,
  BridgeCall,
  CallAnswerer,
  Dialogs,
  GlobalShortcuts,
  MenuRole,
  PackageInstaller,
  Page,
  Shell,
  Tray,
  TrayOptions,
  ViewOptions,
  WindowOptions,
} from '@/platform/shell/port'
import { ChromiumApp, type AppOptions } from './app'
import { ClearedPartitions } from './cleared-partitions'
import { askQuestion, chooseFile, type Ask } from './dialogs'
import { Downloads } from './downloads'
import { Engine, hostFiles } from './engine'
import type { HostEvent } from './host-page'
import { Loopback, type Relayed } from './loopback'
import { ChromiumMenu } from './menu'
import { ChromiumNotifications } from './notifications'
import { ChromiumOpenedWindow } from './opened-window'
import { openOutside } from './outside'
import { OwnFiles } from './own-files'
import { findPackageInstaller } from './package-installer'
import { ChromiumPage } from './page'
import { ChromiumPartition } from './partition'
import type { Services, StrayKey } from './services'
import { SuddenEnds } from './sudden-ends'
import { ChromiumView } from './view'
import { ChromiumWindow } from './window'

export interface ShellOptions extends AppOptions {
  /** Replaces an installed client by a newer one. */
  installProgram?: string
  headless: boolean
  /** The client's installed menu entry, by which the user's desktop knows it; default its name. */
  menuEntry?: string | undefined
  /** The client cannot go on; whoever started it tells the user and ends it. */
  onFailure: (error: unknown) => void
}

/** Where the windows' own pages keep their storage. */
const OWN = 'shell'

const EDITING = new Set<MenuRole>(['undo', 'redo', 'cut', 'copy', 'paste', 'selectAll'])

/** The port over the system's Chromium. */
export class ChromiumShell implements Shell, Services {
  readonly app: ChromiumApp
  readonly menu: ChromiumMenu
  readonly notifications: ChromiumNotifications
  readonly dialogs: Dialogs
  readonly installer: PackageInstaller | null
  readonly #desktop: Desktop
  readonly #windows = new Set<ChromiumWindow>()
  readonly #pages = new Map<string, ChromiumPage>()
  readonly #leaving = new Set<Promise<unknown>>()
  readonly #partitions = new Map<string, ChromiumPartition>()
  readonly #answerers = new Map<string, CallAnswerer>()
  readonly #files = new OwnFiles()
  readonly #downloads = new Downloads({
    pageWith: (frameId) => [...this.#pages.values()].find((page) => page.hasFrame(frameId)),
    choosePlace: (page, item) => this.partition(page.partition).choosePlace(item),
  })
  readonly #ready: Promise<void>
  #markReady: () => void = () => {}
  #loopback!: Loopback
  #engine: Promise<Engine> | null = null
  #suddenEnds: SuddenEnds | null = null
  #cleared: ClearedPartitions | null = null
  #notice: ChromiumWindow | null = null
  #isEnding = false
  #hasLostBrowser = false

  constructor(readonly options: ShellOptions) {
    this.#ready = new Promise((resolve) => (this.#markReady = resolve))
    this.#desktop = new Desktop(options.menuEntry ?? options.name)
    this.app = new ChromiumApp(options, {
      onLocked: () => void this.#start(),
      whenReady: () => this.#ready,
      end: () => this.end(),
      setBadge: (count) => this.#desktop.setBadge(count),
    })
    this.menu = new ChromiumMenu(() => this.#drawMenu())
    this.notifications = new ChromiumNotifications(
      !options.headless,
      (notice) => this.#desktop.notify(this.app.name, notice),
      () => this.#front(),
    )
    this.dialogs = {
      ask: (window, question) => askQuestion(this.#askIn(window), question),
      saveFile: (window, file) => chooseFile(this.#askIn(window, file.page), file),
      errorBox: (title, text) => this.#showError(title, text),
    }
    this.installer = options.packaged ? findPackageInstaller(options.installProgram ?? '') : null
    this.partition(OWN).handleScheme('file', this.#files.handler)
  }

  /** The client's program has loaded and listens: windows may be made. */
  async begin(): Promise<void> {
    await this.#start()
    if (this.#isEnding) return
    if (this.#suddenEnds?.isRepeated && !(await this.#mayOpen(this.#suddenEnds))) this.app.quit()
    else this.#markReady()
  }

  /** Asks in a window of its own, which stays until the client's is there. */
  async #mayOpen(suddenEnds: SuddenEnds): Promise<boolean> {
    const window = this.createWindow({ title: '意外退出', width: 560, height: 320 })
    await window.opened
    // Whoever closes the window has answered, too.
    const answer = await this.dialogs.ask(window, suddenEnds.tell()).catch(() => 0)
    this.#notice = window
    return answer === 1
  }

  createWindow(options: WindowOptions): ChromiumWindow {
    const page = this.#createPage(OWN, options.bridge)
    const window = new ChromiumWindow(options, {
      engine: this.#start(),
      page,
      appName: this.app.name,
      allowFile: (path) => this.#files.allow(path),
      onHostEvent: (event) => this.#onHostEvent(event, window),
      onClosed: () => this.#onClosed(window),
    })
    this.#windows.add(window)
    window.opened.then(
      () => this.#onOpened(window),
      (error: unknown) => this.#fail(error),
    )
    return window
  }

  #onOpened(window: ChromiumWindow): void {
    this.#drawMenu()
    this.#notice?.destroy()
    this.#notice = null
    const ends = this.#suddenEnds
    if (ends?.isNews && !ends.isRepeated) this.dialogs.ask(window, ends.tell()).catch(() => {})
  }

  createView({ partition, bridge, window }: ViewOptions): ChromiumView {
    const opened = window instanceof ChromiumOpenedWindow ? window : null
    const page = this.#createPage(partition, bridge, opened)
    // It can be shown only where its opener is.
    if (opened) page.frame.openIn(opened.parts.home)
    return new ChromiumView(page)
  }

  partition(name: string): ChromiumPartition {
    const known = this.#partitions.get(name)
    if (known) return known
    const pages = () => [...this.#pages.values()].filter((page) => page.partition === name)
    const partition = new ChromiumPartition(
      name,
      // Cookies can be reached only through a page of the partition, if need be an empty one.
      async () => {
        const placed = pages().filter(({ frame }) => frame.isPlaced)
        const page = placed.find(({ frame }) => frame.home) ?? placed[0]
        return (page ?? this.#createKeeper(name)).frame.session()
      },
      () => pages().some((page) => page.frame.home),
      () => pages().some((page) => page.frame.home && !page.asleep),
      () => this.#clear(name),
    )
    this.#partitions.set(name, partition)
    return partition
  }

  answerCalls(bridge: string, answer: CallAnswerer): void {
    this.#answerers.set(bridge, answer)
  }

  get shortcuts(): GlobalShortcuts {
    return this.#desktop.shortcuts
  }

  createTray(options: TrayOptions): Promise<Tray> {
    return this.#desktop.createTray(options)
  }

  openExternal(url: string): Promise<void> {
    return openOutside(url)
  }

  // ---- what pages need

  get userAgent() {
    return { text: this.app.defaultUserAgent, changed: this.app.hasOwnUserAgent }
  }

  schemesOf(partition: string): string[] {
    const { schemes } = this.partition(partition)
    return [...schemes.keys()].filter((name) => name === 'file' || this.app.schemes.has(name))
  }

  redirect(request: Relayed, headers: Record<string, string>) {
    return this.#loopback.redirect(request, headers)
  }

  answer(bridge: string, call: BridgeCall): unknown {
    const answer = this.#answerers.get(bridge)
    if (!answer) throw new Error(`No handler registered for '${bridge}'`)
    return answer(call)
  }

  shortcutKeys(): string[] {
    return this.menu.shortcuts
  }

  onShortcut(keys: string): void {
    this.menu.press(keys)
  }

  passKey(page: string | null | undefined, key: StrayKey): void {
    this.#pages
      .get(page ?? '')
      ?.frame.press(key)
      .catch(() => {})
  }

  // ---- starting and ending

  #start(): Promise<Engine> {
    this.#engine ??= this.#launch()
    this.#engine.catch((error: unknown) => this.#fail(error))
    return this.#engine
  }

  /** What was under way when the client ended was bound to fail. */
  #fail(error: unknown): void {
    if (!this.#isEnding) this.options.onFailure(error)
  }

  async #launch(): Promise<Engine> {
    const { program, engineVersion: version, browserDataDir: dataDir, name } = this.app
    this.#loopback = new Loopback(hostFiles(name), (partition, url) =>
      this.#partitions.get(partition)?.schemes.get(url.split(':', 1)[0] ?? ''),
    )
    await this.#loopback.listen()
    this.#suddenEnds = new SuddenEnds(dataDir)
    this.#cleared = new ClearedPartitions(dataDir)
    const engine = new Engine({
      program,
      version,
      dataDir,
      headless: this.options.headless,
      port: this.#loopback.port,
      onExit: () => this.#onBrowserExit(),
    })
    await engine.start()
    await this.#downloads.serve(engine.root, dataDir)
    return engine
  }

  /** Ends the browser in order, with all cookies on the disk. */
  async end(): Promise<void> {
    this.#isEnding = true
    const engine = await this.#engine?.catch(() => null)
    if (!engine) return
    const flushing = [...this.#partitions.values()].map(({ cookies }) => cookies.flush())
    const settled = Promise.all([...flushing, ...this.#leaving])
    await Promise.race([settled, new Promise((done) => setTimeout(done, 1500))])
    await engine.close()
    this.#cleared?.removeFiles()
    this.#loopback.close()
  }

  /** Without its browser the client can only save what it has, and start anew. */
  #onBrowserExit(): void {
    this.#hasLostBrowser = true
    for (const page of this.#pages.values()) page.gone()
    if (this.#suddenEnds?.add(Date.now())) this.app.relaunch()
    else console.error('Chromium 一启动就意外退出，客户端无法继续。')
    this.app.quit()
  }

  // ---- windows

  #createPage(
    partition: string,
    bridge: WindowOptions['bridge'],
    window: ChromiumOpenedWindow | null = null,
  ): ChromiumPage {
    this.#cleared?.drop(partition)
    const page = new ChromiumPage(partition, bridge, this, window)
    this.#pages.set(page.frame.id, page)
    page.on('destroyed', () => {
      this.#pages.delete(page.frame.id)
      this.#leaving.add(page.left)
      void page.left.finally(() => this.#leaving.delete(page.left))
    })
    page.on('loadingStopped', () => this.partition(partition).cookies.lookSoon())
    return page
  }

  #createKeeper(partition: string): ChromiumPage {
    const page = this.#createPage(partition, undefined)
    // Nothing ever happens in it, so it must not look like a page that may set cookies.
    page.asleep = true
    page.frame.isPlaced = true
    const window = this.#front()
    window?.opened.then((home) => page.frame.openIn(home)).catch(() => {})
    return page
  }

  async #clear(partition: string): Promise<void> {
    const page = this.#createKeeper(partition)
    const { host } = await page.frame.opened
    await host.call('clearData', page.frame.id)
    page.close()
    this.#cleared?.add(partition)
  }

  #front(): ChromiumWindow | undefined {
    return [...this.#windows][0]
  }

  #onClosed(window: ChromiumWindow): void {
    this.#windows.delete(window)
    if (this.#windows.size > 0 || this.#isEnding) return
    if (this.app.listens('allWindowsClosed')) this.app.emit('allWindowsClosed')
    else this.app.quit()
  }

  #onHostEvent(event: HostEvent, window: ChromiumWindow): void {
    if (event.kind === 'menu') this.#playRole(this.menu.choose(event.key), window)
    else if (event.kind === 'edit') void this.#edit(window, event.role)
    else if (event.kind === 'notification') this.notifications.clicked(event.id)
    else if (event.kind === 'permission') void this.#decidePermission(event)
    else if ('id' in event) this.#pages.get(event.id)?.onHostEvent(event)
  }

  async #decidePermission(asked: HostEvent & { kind: 'permission' }): Promise<void> {
    const { id, request, permission, file } = asked
    const page = this.#pages.get(id)
    if (!page?.frame.home) return
    const name = permission.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`)
    const isAllowed = file
      ? await this.#downloads.mayBegin(page, file)
      : this.partition(page.partition).allows(name)
    page.frame.home.host.call('settle', request, isAllowed).catch(() => {})
  }

  // ---- dialogs and menu

  #askIn(window: AppWindow, page?: Page): Ask {
    return async (question) => {
      const site = page instanceof ChromiumPage ? page : null
      const own = site && [...this.#windows].find((other) => other.mirrors(site))
      if (site && !own) {
        const { host } = await site.frame.opened
        return host.call('askOver', site.frame.id, question)
      }
      const place = own ?? window
      if (!(place instanceof ChromiumWindow)) throw new TypeError('The window is of another shell')
      const { host } = await place.opened
      return host.call('ask', question)
    }
  }

  async #showError(title: string, text: string): Promise<void> {
    if (this.#hasLostBrowser) {
      this.#suddenEnds?.keep(text)
      throw new Error(text)
    }
    const window = this.#front() ?? this.createWindow({ title, width: 560, height: 320 })
    await askQuestion(this.#askIn(window), { message: title, detail: text, buttons: ['确定'] })
  }

  #drawMenu(): void {
    const menus = this.menu.drawn()
    for (const window of this.#windows) {
      window.opened.then(({ host }) => host.call('setMenu', menus)).catch(() => {})
    }
  }

  #playRole(role: MenuRole | null, window: ChromiumWindow): void {
    if (role === 'quit') this.app.quit()
    else if (role === 'close') window.close()
    else if (role === 'minimise' || role === 'hide') window.minimise()
    else if (role === 'fullScreen') window.toggle('fullscreen')
    else if (role === 'zoom') window.toggle('maximized')
    else if (role === 'about') void this.#tellVersion(window).catch(() => {})
    else if (role && EDITING.has(role)) void this.#edit(window, role)
  }

  async #tellVersion(window: ChromiumWindow): Promise<void> {
    const { name, version } = this.app
    const question = { message: name, detail: `版本 ${version}`, buttons: ['好的'] }
    await askQuestion(this.#askIn(window), question)
  }

  async #edit(window: ChromiumWindow, command: MenuRole): Promise<void> {
    const { host } = await window.opened
    const page = this.#pages.get((await host.call('focusedFrame')) ?? '')
    const key = { type: 'rawKeyDown', commands: [command] }
    await (await page?.frame.session())?.send('Input.dispatchKeyEvent', key)
  }
}
