import type { Session } from '@/platform/chromium/protocol'
import type { FrameInfo, TargetInfo } from '@/platform/chromium/protocol-events'

/** A page that falls over sooner would do so again. */
const SHORTEST_LIFE_MS = 5000
/** A page without anything to draw never reports a picture. */
const LONGEST_BLANK_MS = 1000

interface TabEvents {
  /** Another document, address or title. */
  onMoved: () => void
  /** From now on pictures show the present document. */
  onPainted: () => void
}

/** One page of a task's browser. */
export class Tab {
  url = 'about:blank'
  title = ''
  /** Names the document; whoever wants to act on it has to know it. */
  token: string
  /** The document that pictures show: for a moment the last one stays to be seen. */
  paintedToken: string
  /** Lets whoever holds what the page sends hear its last words. */
  leave: () => Promise<void> = async () => {}
  /** Loaded anew, the document would send once more the form that it came of. */
  isSent = false
  /** Nobody has answered at its address: the browser itself says so there. */
  isLost = false
  /** Where its user has sent it by the browser's own means: no page asks for that document. */
  usersWay = ''
  /** Where a form is on its way to. */
  #sendsTo = ''
  #isComplete = true
  #since = performance.now()
  #blank: NodeJS.Timeout | undefined
  #waiting = new Set<() => void>()

  constructor(
    readonly page: Session,
    readonly openerId: string | undefined,
    readonly events: TabEvents,
  ) {
    this.token = page.targetId
    this.paintedToken = this.token
    page.on('Page.frameNavigated', ({ frame }) => this.#change(frame))
    page.on('Page.frameRequestedNavigation', ({ frameId, reason, url }) => {
      if (frameId === page.targetId) this.#sendsTo = reason === 'formSubmissionPost' ? url : ''
    })
    page.on('Inspector.targetCrashed', () => {
      if (performance.now() - this.#since > SHORTEST_LIFE_MS) this.#load()
    })
    page.on('Page.navigatedWithinDocument', ({ frameId, url }) => {
      if (frameId === this.page.targetId) this.#move(url)
    })
    page.on('Page.lifecycleEvent', ({ frameId, loaderId, name }) => {
      if (frameId !== page.targetId || loaderId !== this.token) return
      if (name === 'firstPaint' || name === 'load') this.#paint()
      if (name === 'DOMContentLoaded' || name === 'load') void this.#readTitle()
      if (name === 'DOMContentLoaded') {
        this.#isComplete = true
        this.#arrive()
      }
    })
  }

  get id(): string {
    return this.page.targetId
  }

  /** Whether the present document is there to be worked with. */
  get isReady(): boolean {
    return this.#isComplete && this.paintedToken === this.token
  }

  /** Resolves when another document is there to be worked with, or after `ms`. */
  async nextDocument(ms: number): Promise<boolean> {
    return new Promise((resolve) => {
      const arrive = () => {
        clearTimeout(timer)
        resolve(true)
      }
      const timer = setTimeout(() => {
        this.#waiting.delete(arrive)
        resolve(false)
      }, ms)
      this.#waiting.add(arrive)
    })
  }

  #load(): void {
    if (this.isSent) this.page.tell('Page.navigate', { url: this.url })
    else this.page.tell('Page.reload')
  }

  /** A site that was down may be back by now. */
  async findAgain(ms: number): Promise<void> {
    if (!this.isLost) return
    const arrived = this.nextDocument(ms)
    this.#load()
    await arrived
  }

  async close(): Promise<void> {
    await this.leave()
    await this.page.send('Page.close')
  }

  end(): void {
    clearTimeout(this.#blank)
  }

  #change({ parentId, loaderId, url, unreachableUrl }: FrameInfo): void {
    if (parentId !== undefined) return
    this.token = loaderId
    this.isLost = unreachableUrl !== undefined
    this.isSent = this.#sendsTo === (unreachableUrl ?? url)
    this.#sendsTo = ''
    this.title = ''
    this.#isComplete = false
    this.#since = performance.now()
    clearTimeout(this.#blank)
    this.#blank = setTimeout(() => this.#paint(), LONGEST_BLANK_MS)
    this.#move(unreachableUrl ?? url)
  }

  /** Chromium drops what is clicked before a page's first picture. */
  #arrive(): void {
    if (!this.isReady) return
    for (const arrive of this.#waiting) arrive()
    this.#waiting.clear()
  }

  async #readTitle(): Promise<void> {
    const answer = await this.page.send('Target.getTargetInfo').catch(() => null)
    const title = (answer?.targetInfo as TargetInfo | undefined)?.title
    if (title === undefined || title === this.title) return
    this.title = title
    this.events.onMoved()
  }

  #move(url: string): void {
    this.url = url
    this.events.onMoved()
  }

  #paint(): void {
    clearTimeout(this.#blank)
    if (this.paintedToken === this.token) return
    this.paintedToken = this.token
    this.events.onPainted()
    this.#arrive()
  }
}
