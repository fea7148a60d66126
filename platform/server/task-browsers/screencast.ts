import type { Session } from '@/platform/chromium/protocol'
import type { PageFrameMeta } from '@/web/model/browsers/page-stream'
import type { BrowserWatcher, TaskBrowser } from './browser'

const QUALITY = 80
/** Pictures on their way at a time. What the page draws meanwhile Chromium leaves out, the last of it too. */
const AHEAD = 2
/** A page that draws has drawn by then. */
const QUIET_MS = 150

/**
 * Pictures of a browser for one who watches, as large as he can show them. The browser goes on only
 * after an acknowledgement, with one picture ahead, so a slow connection gets fewer of them.
 */
export class Screencast implements BrowserWatcher {
  #line: Session | null = null
  #width = 0
  /** What acknowledges the pictures that were delivered, oldest first. */
  #delivered: (() => void)[] = []
  #turn: Promise<void> = Promise.resolve()
  #isDue = false
  #hasMissed = false
  #quiet: NodeJS.Timeout | undefined
  #hasEnded = false
  readonly #leave: () => void

  constructor(
    readonly browser: TaskBrowser,
    readonly deliver: (meta: PageFrameMeta, jpeg: Buffer) => void,
  ) {
    this.#leave = browser.watch(this)
  }

  /** Starts, or goes on in another size. */
  show(width: number): void {
    this.#width = width
    this.onRedrawn()
  }

  acknowledge(): void {
    this.#delivered.shift()?.()
    if (!this.#hasMissed || this.#hasEnded) return
    this.#hasMissed = false
    this.#quiet = setTimeout(() => this.onRedrawn(), QUIET_MS)
  }

  end(): void {
    this.#hasEnded = true
    clearTimeout(this.#quiet)
    this.#leave()
    this.#turn = this.#turn.then(() => this.#hangUp())
  }

  /** A start brings a picture even of a page on which nothing moves. */
  onRedrawn(): void {
    if (this.#width === 0 || this.#isDue) return
    this.#isDue = true
    // A page that goes away meanwhile is followed by another start.
    this.#turn = this.#turn.then(() => this.#start()).catch(() => {})
  }

  async #start(): Promise<void> {
    this.#isDue = false
    if (this.#hasEnded) return
    const { front } = this.browser
    if (this.#line?.targetId === front.id) await this.#line.send('Page.stopScreencast')
    else {
      await this.#hangUp()
      this.#line = await this.#call(front.id)
    }
    const { width, height } = this.browser.size
    const maxWidth = Math.min(this.#width, width)
    await this.#line.send('Page.startScreencast', {
      format: 'jpeg',
      quality: QUALITY,
      maxWidth,
      maxHeight: Math.ceil((maxWidth * height) / width),
    })
  }

  async #call(targetId: string): Promise<Session> {
    const line = await this.browser.chromium.attach(targetId)
    // Of a page that crashes no answer would come otherwise.
    line.tell('Inspector.enable')
    await line.send('Page.enable')
    line.on('Page.screencastFrame', ({ data, metadata, sessionId }) => {
      const tab = this.browser.tabs.find(({ id }) => id === targetId)
      if (!tab || line !== this.#line || this.#hasEnded) return
      clearTimeout(this.#quiet)
      this.#delivered.push(() => line.tell('Page.screencastFrameAck', { sessionId }))
      if (this.#delivered.length >= AHEAD) this.#hasMissed = true
      const { deviceWidth: width, deviceHeight: height } = metadata
      const meta = { pageToken: tab.paintedToken, width, height }
      this.deliver(meta, Buffer.from(data, 'base64'))
    })
    return line
  }

  async #hangUp(): Promise<void> {
    const line = this.#line
    this.#line = null
    if (!line) return
    await this.browser.chromium.root
      .send('Target.detachFromTarget', { sessionId: line.id })
      .catch(() => {})
  }
}
