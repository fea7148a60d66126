import { randomUUID } from 'node:crypto'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { evaluate, type Session } from '@/platform/chromium/protocol'
import type { TargetInfo } from '@/platform/chromium/protocol-events'
import type { Browser } from '@/platform/chromium/run-chromium'
import icon from './icon.png?inline'
import hostHtml from './in-page/host.html?raw'
import { HOST_NAME, type HostFile } from './loopback'
import { CannotStart, launch, missingElement } from './program'

export interface EngineOptions {
  program: string
  version: string
  dataDir: string
  headless: boolean
  /** Port of the loopback server that has the host page. */
  port: number
  onExit: () => void
}

/** What the browser installs as an app of its own: only such pages may hold frames with partitions. */
export function hostFiles(appName: string): Map<string, HostFile> {
  const manifest = {
    name: appName,
    short_name: appName,
    version: '1.0.0',
    id: '/',
    start_url: '/',
    scope: '/',
    display: 'standalone',
    isolated_storage: true,
    icons: [{ src: '/icon.png', sizes: '256x256', type: 'image/png', purpose: 'any' }],
    permissions_policy: { 'cross-origin-isolated': ['self'], 'controlled-frame': ['self'] },
  }
  return new Map([
    ['/', { type: 'text/html; charset=utf-8', body: hostHtml }],
    ['/icon.png', { type: 'image/png', body: Buffer.from(icon.split(',')[1] ?? '', 'base64') }],
    [
      '/.well-known/manifest.webmanifest',
      { type: 'application/manifest+json', body: JSON.stringify(manifest) },
    ],
  ])
}

/** The one browser process: started once, it opens windows and hands out the pages inside them. */
export class Engine {
  readonly #waiting = new Map<string, (targetId: string) => void>()
  /** Windows that pages have opened and that have not been asked for, the oldest first. */
  #opened: TargetInfo[] = []
  #browser!: Browser
  #appId = ''
  #ending = false
  #first: Promise<Session> | null = null
  #opening: Promise<unknown> = Promise.resolve()

  constructor(readonly options: EngineOptions) {}

  get root(): Session {
    return this.#browser.connection.root
  }

  async start(): Promise<void> {
    const note = join(this.options.dataDir, 'window-app')
    this.#appId = existsSync(note) ? readFileSync(note, 'utf8') : ''
    await this.#launch(this.#appId === '')
    if (this.#appId && !(await this.#isInstalled())) {
      await this.close()
      this.#appId = ''
      await this.#launch(true)
    }
    this.#appId ||= await this.#findAppId()
    writeFileSync(note, this.#appId)
    const grant = (permissions: string[], origin?: string) =>
      this.root.send('Browser.grantPermissions', { permissions, ...(origin && { origin }) })
    // For all pages alike: what is not named here is refused before a partition is ever asked.
    await grant(['clipboardSanitizedWrite'])
    await grant(['notifications'], this.#appId)
    // Every client shows a window at once, so it opens while the client still makes up its mind.
    this.#first = this.#openNext()
  }

  /** A browser that ended a moment ago may still hold its data, and the new one then gives up. */
  async #launch(install: boolean): Promise<void> {
    for (let tries = 1; ; tries++) {
      const browser = this.#spawn(install)
      try {
        await this.root.send('Target.setDiscoverTargets', { discover: true })
        browser.process.once('exit', () => {
          if (browser === this.#browser && !this.#ending) this.options.onExit()
        })
        return
      } catch {
        if (tries === 20) throw new CannotStart(GIVES_UP)
        await sleep(250)
      }
    }
  }

  #spawn(install: boolean): Browser {
    const { program, dataDir, headless, port } = this.options
    const args = [
      `--host-resolver-rules=MAP ${HOST_NAME}:80 127.0.0.1:${port}`,
      ...(install ? [`--install-isolated-web-app-from-url=http://${HOST_NAME}`] : []),
    ]
    const browser = launch({ program, dataDir, headless, args })
    this.#browser = browser
    this.#ending = false
    this.root.on('Target.targetInfoChanged', ({ targetInfo }) => {
      this.#waiting.get(targetInfo.url)?.(targetInfo.targetId)
      this.#closeStray(targetInfo)
    })
    this.root.on('Target.targetCreated', ({ targetInfo }) => {
      if (targetInfo.openerId !== undefined) this.#opened.push(targetInfo)
      this.#closeStray(targetInfo)
    })
    this.root.on('Target.targetDestroyed', ({ targetId }) => {
      this.#opened = this.#opened.filter((other) => other.targetId !== targetId)
    })
    return browser
  }

  /** The browser may have lost its data since the id was noted. */
  async #isInstalled(): Promise<boolean> {
    const app = { manifestId: `${this.#appId}/` }
    return this.root.send('PWA.getOsAppState', app).then(
      () => true,
      () => false,
    )
  }

  /** The browser's own tabs, opened by a shortcut that no page kept, are no part of the client. */
  #closeStray({ type, url, targetId }: TargetInfo): void {
    const isStray = type === 'page' && /^(view-source:|chrome:\/\/(?!print))/.test(url)
    if (isStray && this.#appId !== '') this.root.tell('Target.closeTarget', { targetId })
  }

  /** The app gets a random id when it is installed, which only the browser's own list shows. */
  async #findAppId(): Promise<string> {
    const { targetId } = await this.root.send('Target.createTarget', {
      url: 'chrome://web-app-internals',
      background: true,
    })
    const page = await this.attach(targetId as string)
    for (let tries = 1; tries < 300; tries++) {
      await sleep(50)
      const text = await ask(page, READ_TEXT)
      const id = /isolated-app:\/\/[a-z0-9]+/.exec(String(text))?.[0]
      if (id !== undefined) {
        this.root.tell('Target.closeTarget', { targetId })
        return id
      }
      // The list shows what was there when it was opened.
      if (tries % 12 === 0) page.tell('Page.reload')
    }
    throw missingElement(this.options.version)
  }

  /** Opens a window and answers with its host page. */
  openWindow(): Promise<Session> {
    const window = this.#first ?? this.#openNext()
    this.#first = null
    return window
  }

  #openNext(): Promise<Session> {
    const window = this.#openWindow()
    this.#opening = Promise.allSettled([this.#opening, window])
    return window
  }

  async #openWindow(): Promise<Session> {
    const { targetId } = await this.root.send('PWA.launch', { manifestId: `${this.#appId}/` })
    const tab = await this.#browser.connection.attach(targetId as string)
    const attached = new Promise<string>((resolve) => {
      tab.on('Target.attachedToTarget', (event) => resolve(event.sessionId))
    })
    await tab.send('Target.setAutoAttach', {
      autoAttach: true,
      waitForDebuggerOnStart: false,
      flatten: true,
    })
    const host = this.#browser.connection.session(await attached)
    if (!host) throw new Error('The window closed while it opened')
    let isGone = false
    host.on('detached', () => (isGone = true))
    while ((await ask(host, IS_LOADED)) !== true) {
      if (isGone || this.#ending) throw new Error('The window closed while it opened')
      await sleep(10)
    }
    return host
  }

  /** Finds the page of a frame by the address that it is about to show. */
  async findFrame(mark: string): Promise<string> {
    const targetId = await new Promise<string>((resolve) => this.#waiting.set(mark, resolve))
    this.#waiting.delete(mark)
    return targetId
  }

  /** The window that a page with these frames has opened. */
  takeOpened(isFrame: (id: string) => boolean): string | undefined {
    const found = this.#opened.find(({ openerId }) => openerId !== undefined && isFrame(openerId))
    this.#opened = this.#opened.filter((other) => other !== found)
    return found?.targetId
  }

  attach(targetId: string): Promise<Session> {
    return this.#browser.connection.attach(targetId)
  }

  /** Without the page of a window the browser is of no more use than none. */
  giveUp(): void {
    this.#browser.process.kill('SIGKILL')
  }

  /** Ends the browser in order, so that cookies and storage reach the disk. */
  async close(): Promise<void> {
    const { process: child } = this.#browser
    const hasEnded = child.exitCode !== null || child.signalCode !== null
    const ended = hasEnded ? null : new Promise((resolve) => child.once('exit', resolve))
    // A browser that is told to end while it opens a window stays.
    await Promise.race([this.#opening, ended, sleep(PATIENCE, null, { ref: false })])
    this.#ending = true
    this.root.tell('Browser.close')
    const impatient = setTimeout(() => child.kill('SIGKILL'), CLOSES_WITHIN)
    await ended
    clearTimeout(impatient)
  }
}

/** While a page begins to load, an answer can get lost; then it has to be asked for again. */
function ask(page: Session, expression: string): Promise<unknown> {
  const answer = evaluate(page, expression).catch(() => null)
  return Promise.race([answer, sleep(PATIENCE, null, { ref: false })])
}

export function createMark(): string {
  return `about:blank#${randomUUID()}`
}

const PATIENCE = 5000
/** The browser writes its newest cookies only now; ended earlier, it loses logins. */
const CLOSES_WITHIN = 20_000
const GIVES_UP = 'Chromium 启动后立即退出，请确认它能正常运行，稍后再启动客户端。'
const IS_LOADED =
  'location.protocol === "isolated-app:" && document.readyState === "complete" && !!document.body'
const READ_TEXT = `(() => {
  const read = (node) => [...(node?.shadowRoot?.childNodes ?? []), ...(node?.childNodes ?? [])]
    .map((child) => child.nodeType === 3 ? child.data : read(child)).join(' ')
  return read(document.body)
})()`
