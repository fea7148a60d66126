import { randomUUID } from 'node:crypto'
import { pageCall, type Session } from '@/platform/chromium/protocol'
import type { TargetInfo } from '@/platform/chromium/protocol-events'
import type { PageViewSize } from '@/web/model/browsers/page-input'
import type { Chromium } from './chromium'
import showLists from './in-page/show-lists.js?in-page'
import { Tab } from './tab'

/** For whoever has a say in what a page asks. */
const GUARD_MS = 500

export interface Size {
  width: number
  height: number
}

/** A step of whoever operates a browser. */
export interface BrowserAct {
  /** Shared by the phases of one act. */
  id: string
  actor: 'user' | 'agent'
  action: string
  phase: 'start' | 'success' | 'error'
}

/** What watches a browser. */
export interface BrowserWatcher {
  onAct?: (act: BrowserAct) => void
  /** Tabs, addresses or the document have changed. */
  onChanged?: () => void
  /** Another tab is in front. */
  onFront?: () => void
  /** A page has told its user something in a window of the browser's own. */
  onSaid?: (text: string) => void
  /** What is shown is another page, or another document, or of another size. */
  onRedrawn?: () => void
  onEnded?: () => void
}

export interface BrowserOptions {
  size: Size
  /** Called with every page before its first document; what it sends takes effect from there on. */
  prepare: (tab: Tab, browser: TaskBrowser) => void | Promise<void>
}

/** A browser in the sense of its user: a few tabs, one of them in front. */
export class TaskBrowser {
  readonly tabs: Tab[] = []
  /** Set by the live view, which fits the page to its panel. */
  view: PageViewSize | null = null
  size: Size
  isAsleep = false
  /** What was still to be done in a view that its user has left: the next one's input comes after it. */
  unfinished: Promise<unknown> = Promise.resolve()
  /** An agent is at work here. */
  isAgents = false
  #front: Tab | undefined
  #profile = ''
  #watchers = new Set<BrowserWatcher>()
  #opened: (tab: Tab) => void = () => {}

  private constructor(
    readonly chromium: Chromium,
    readonly options: BrowserOptions,
  ) {
    this.size = options.size
  }

  static async open(chromium: Chromium, options: BrowserOptions): Promise<TaskBrowser> {
    const browser = new TaskBrowser(chromium, options)
    browser.#profile = await chromium.addProfile({
      onPage: (page, info) => void browser.#addTab(page, info),
      onPageGone: (targetId) => browser.#dropTab(targetId),
      onEnded: () => browser.#tell('onEnded'),
    })
    await browser.openTab()
    return browser
  }

  /** The tab in front; the first one from when it is on its way there. */
  get front(): Tab {
    const front = this.#front ?? this.tabs[0]
    if (!front) throw new Error('The browser has no page')
    return front
  }

  watch(watcher: BrowserWatcher): () => void {
    this.#watchers.add(watcher)
    return () => void this.#watchers.delete(watcher)
  }

  async openTab(): Promise<Tab> {
    const opened = new Promise<Tab>((resolve) => (this.#opened = resolve))
    const { root } = this.chromium
    const window = { browserContextId: this.#profile, newWindow: true, ...this.size }
    await root.send('Target.createTarget', { url: 'about:blank', ...window })
    return opened
  }

  bringToFront(tab: Tab): void {
    if (tab === this.#front) return
    this.#front = tab
    tab.page.tell('Page.bringToFront')
    this.#tell('onChanged')
    this.#tell('onFront')
    this.#tell('onRedrawn')
  }

  async cookies(): Promise<Record<string, unknown>[]> {
    const context = { browserContextId: this.#profile }
    const { cookies } = await this.chromium.root.send('Storage.getCookies', context)
    return cookies as Record<string, unknown>[]
  }

  /** `script` runs before each site's own ones. */
  async remember(cookies: readonly object[], script: string): Promise<void> {
    const context = { browserContextId: this.#profile }
    await this.chromium.root.send('Storage.setCookies', { ...context, cookies })
    await this.front.page.send('Page.addScriptToEvaluateOnNewDocument', { source: script })
  }

  async resize(size: Size, view: PageViewSize | null = null): Promise<void> {
    this.size = size
    this.view = view
    await Promise.all(this.tabs.map((tab) => this.#fit(tab.page)))
    this.#tell('onChanged')
    this.#tell('onRedrawn')
  }

  /** Nothing runs in its pages any more; they stay as they are. */
  async sleep(): Promise<void> {
    this.isAsleep = true
    await this.#toEachPage('Page.setWebLifecycleState', { state: 'frozen' })
  }

  async wake(): Promise<void> {
    if (!this.isAsleep) return
    this.isAsleep = false
    await this.#toEachPage('Page.setWebLifecycleState', { state: 'active' })
    // A page that was frozen counts as hidden until its focus is set anew.
    await this.#toEachPage('Emulation.setFocusEmulationEnabled', { enabled: false })
    await this.#toEachPage('Emulation.setFocusEmulationEnabled', { enabled: true })
    this.#tell('onRedrawn')
  }

  /** Nobody watches any more, but whoever judges what its pages send hears their last words. */
  async close(): Promise<void> {
    this.#watchers.clear()
    const tabs = this.tabs.splice(0)
    await Promise.all(tabs.map((tab) => tab.leave()))
    for (const tab of tabs) tab.end()
    await this.chromium.dropProfile(this.#profile)
  }

  async #addTab(page: Session, { openerId }: TargetInfo): Promise<void> {
    const tab = new Tab(page, openerId, {
      onMoved: () => this.#tell('onChanged'),
      onPainted: () => tab === this.#front && this.#tell('onRedrawn'),
    })
    page.on('Page.javascriptDialogOpening', ({ type, message }) => {
      if (type === 'alert' && !this.isAgents) {
        for (const { onSaid } of this.#watchers) onSaid?.(message)
      }
      // Nobody sees the question, so nothing is agreed to.
      const accept = type === 'alert' || type === 'beforeunload'
      const answer = () => page.tell('Page.handleJavaScriptDialog', { accept })
      // While an agent is at work its guard answers first.
      if (this.isAgents) setTimeout(answer, GUARD_MS)
      else answer()
    })
    page.tell('Page.enable')
    page.tell('Inspector.enable')
    page.tell('Page.setLifecycleEventsEnabled', { enabled: true })
    page.tell('Emulation.setFocusEmulationEnabled', { enabled: true })
    const lists = { source: pageCall(showLists), worldName: 'lists' }
    page.tell('Page.addScriptToEvaluateOnNewDocument', lists)
    void this.#fit(page)
    await this.options.prepare(tab, this)
    this.tabs.push(tab)
    await page.send('Runtime.runIfWaitingForDebugger').catch(() => {})
    this.bringToFront(tab)
    this.#opened(tab)
  }

  #dropTab(targetId: string): void {
    const place = this.tabs.findIndex(({ id }) => id === targetId)
    const [tab] = place < 0 ? [] : this.tabs.splice(place, 1)
    if (!tab) return
    tab.end()
    const next = this.tabs.find(({ id }) => id === tab.openerId) ?? this.tabs.at(-1)
    if (!next) void this.openTab().catch(() => {})
    else if (tab === this.#front) this.bringToFront(next)
    else this.#tell('onChanged')
  }

  async #fit(page: Session): Promise<void> {
    const metrics = { ...this.size, deviceScaleFactor: 1, mobile: false }
    await page.send('Emulation.setDeviceMetricsOverride', metrics).catch(() => {})
  }

  async #toEachPage(method: string, params: Record<string, unknown>): Promise<void> {
    await Promise.all(this.tabs.map(({ page }) => page.send(method, params).catch(() => {})))
  }

  /** Does a step, and tells whoever watches of it. */
  async act<Result>(
    actor: BrowserAct['actor'],
    action: string,
    step: () => Promise<Result>,
  ): Promise<Result> {
    const id = randomUUID()
    const tell = (phase: BrowserAct['phase']) => {
      for (const { onAct } of this.#watchers) onAct?.({ id, actor, action, phase })
    }
    tell('start')
    try {
      const result = await step()
      tell('success')
      return result
    } catch (error) {
      tell('error')
      throw error
    }
  }

  /** A step that somebody else has begun or ended. */
  note(marker: Record<string, unknown>): void {
    const act = marker as unknown as BrowserAct
    for (const { onAct } of this.#watchers) onAct?.(act)
  }

  #tell(event: Exclude<keyof BrowserWatcher, 'onAct' | 'onSaid'>): void {
    for (const watcher of this.#watchers) watcher[event]?.()
  }
}
