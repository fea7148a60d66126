import { isPrevented } from '@/platform/chromium/events'
import type { Session } from '@/platform/chromium/protocol'
import type { PausedRequest } from '@/platform/chromium/protocol-events'
import type { BeforeLeave, MayLead } from '@/platform/shell/port'
import { originOf, toInner, toOuter } from './addresses'
import type { ChromiumPage } from './page'
import type { Services } from './services'

/** Holds every document's request until the client, and if need be the user, has let it pass. */
export class NavigationGuard {
  mayLeave: BeforeLeave = () => true
  mayLead: MayLead = () => true
  #session!: Session
  #mainFrame = ''
  #asksToConfirm = false
  /** The client's own navigation under way: its address, or "any" for one that the history names. */
  #expected: string | null = null
  readonly #origins = new Map<string, string>()
  /** The last address that each frame was led to. */
  readonly #asked = new Map<string, string>()

  constructor(
    readonly page: ChromiumPage,
    readonly services: Services,
    readonly maySend: (paused: PausedRequest) => Promise<boolean>,
  ) {}

  /** The client itself is about to navigate and need not be asked. */
  expect(url?: string): void {
    const inner = url && toInner(url, this.#schemes())
    this.#expected = inner && URL.canParse(inner) ? withoutHash(new URL(inner).href) : 'any'
  }

  hasFrame(id: string): boolean {
    return id === this.#mainFrame || this.#origins.has(id)
  }

  listen(session: Session, mainFrame: string): void {
    this.#session = session
    this.#mainFrame = mainFrame
    session.on('Page.javascriptDialogOpening', ({ type }) => {
      // The frame itself answers such a dialog with yes; the request that follows can still wait.
      if (type === 'beforeunload') this.#asksToConfirm = true
    })
    session.on('Page.frameNavigated', ({ frame }) => {
      this.#origins.set(frame.id, frame.securityOrigin)
      if (frame.id === mainFrame) this.#expected = null
    })
    // A move within the document, or to one that the browser had kept, asks for none.
    session.on('Page.navigatedWithinDocument', ({ frameId }) => {
      if (frameId === mainFrame) this.#expected = null
    })
    session.on('Page.frameDetached', ({ frameId }) => {
      this.#origins.delete(frameId)
      this.#asked.delete(frameId)
    })
    session.on('Fetch.requestPaused', (paused) => void this.#decide(paused))
  }

  /** The page was kept from an address that only the client may know how to show. */
  onUnloadable(url: string): void {
    const isOwn = this.#schemes().some((scheme) => url.startsWith(`${scheme}:`))
    if (this.#isAllowed('willNavigate', url) && isOwn) this.page.load(url).catch(() => {})
  }

  async #decide(paused: PausedRequest): Promise<void> {
    const { requestId, request, frameId, resourceType } = paused
    const url = toOuter(request.url, this.#schemes())
    const leaves = resourceType === 'Document' && frameId === this.#mainFrame
    const isOwn = leaves && this.#takeExpected(paused)
    const isLed = isOwn || resourceType !== 'Document' || (await this.#isLed(url, paused))
    const isFree = isLed && (isOwn ? await this.#mayRepeat(paused) : await this.maySend(paused))
    if (resourceType === 'Document') this.#asked.set(frameId, url)
    if (!isFree || (leaves && !(await this.#passes(url, paused, isOwn)))) {
      this.#session.tell('Fetch.failRequest', { requestId, errorReason: 'Aborted' })
    } else if (url === request.url) {
      this.#session.tell('Fetch.continueRequest', { requestId })
    } else {
      const relayed = {
        partition: this.page.partition,
        url,
        initiator: this.#initiator(paused, leaves),
      }
      const redirected = this.services.redirect(relayed, request.headers)
      this.#session.tell('Fetch.continueRequest', { requestId, ...redirected })
    }
  }

  /** The browser itself would ask its user; a frame sends once more what had brought its page. */
  async #mayRepeat({ request }: PausedRequest): Promise<boolean> {
    return request.method !== 'POST' || this.mayLeave(true)
  }

  async #isLed(url: string, { frameId, redirectedRequestId }: PausedRequest): Promise<boolean> {
    const origin = this.#origins.get(frameId) ?? ''
    const document = origin.startsWith('http') ? origin : this.page.url
    const isSentOn = redirectedRequestId !== undefined
    return this.mayLead((isSentOn && this.#asked.get(frameId)) || document, url)
  }

  #takeExpected({ request, redirectedRequestId }: PausedRequest): boolean {
    if (redirectedRequestId !== undefined) return false
    const isExpected = ['any', withoutHash(request.url)].includes(this.#expected ?? '')
    this.#expected = null
    return isExpected
  }

  async #passes(
    url: string,
    { request, redirectedRequestId }: PausedRequest,
    isExpected: boolean,
  ): Promise<boolean> {
    if (redirectedRequestId !== undefined) return this.#isAllowed('willRedirect', url)
    if (!isExpected && !this.#isAllowed('willNavigate', url, request.method === 'POST')) {
      this.#asksToConfirm = false
      return false
    }
    if (!this.#asksToConfirm) return true
    this.#asksToConfirm = false
    return this.mayLeave(false)
  }

  #isAllowed(event: 'willNavigate' | 'willRedirect', url: string, hasPostBody = false): boolean {
    return !isPrevented((request) => this.page.emit(event, { ...request, url, hasPostBody }))
  }

  /** Browsers name the origin only with some requests; the frame that asks has one in any case. */
  #initiator({ request, frameId }: PausedRequest, isNavigation: boolean): string | null {
    const { Origin: named } = request.headers
    if (isNavigation && named === undefined) return null
    return originOf(toOuter(named ?? this.#origins.get(frameId) ?? 'null', this.#schemes()))
  }

  #schemes(): string[] {
    return this.services.schemesOf(this.page.partition)
  }
}

function withoutHash(url: string): string {
  return url.replace(/#.*/, '')
}
