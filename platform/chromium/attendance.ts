import { setTimeout as sleep } from 'node:timers/promises'
import { GoneFrames } from './gone-frames'
import { type Attendance, type Attendant, isNoAnswer, type PageRequest } from './page-access'
import type { Session } from './protocol'
import type { PausedRequest } from './protocol-events'

/** The isolated world in which the scripts of a page's host run, and the one function that reaches it. */
export const WORLD = 'shell'
export const BINDING = 'shellTell'
/** A page that waits for an answer of its own runs no scripts. */
const ANSWER_WITHIN = 1500
/** The browser gives a page that has been left half a second for its last words. */
const LEAVES_WITHIN = 600
/** Between a form's wish to be sent and its request. */
const FORM_MS = 10_000
/** A document that is on its way as holding begins would send past it. */
const ARRIVES_WITHIN = 10_000
const EVERYTHING = { patterns: [{ urlPattern: '*' }] }
/** Requests get names, and nothing of what they bring is kept. */
const NAMES_ONLY = { maxTotalBufferSize: 0, maxResourceBufferSize: 0 }

/** The client's attendant in a page: its scripts in all frames, and its say over what they send. */
export class PageAttendance implements Attendance {
  /** The isolated world of every frame, by the connection that reaches it. */
  readonly #worlds = new Map<Session, Set<number>>()
  readonly #forms = new Map<string, number>()
  /** Who waits for the answer to a request, by its name. */
  readonly #unanswered = new Map<string, (isAnswer: boolean) => void>()
  readonly #brought = new Set<string>()
  #attendant: Attendant | null = null
  #holds = false
  #heldAt = -Infinity
  readonly #judging = new Set<Promise<boolean>>()

  constructor(readonly opened: () => Promise<Session>) {}

  // ---- what the client asks

  async begin(attendant: Attendant): Promise<void> {
    this.#attendant = attendant
    await this.opened()
    await Promise.all([...this.#worlds.keys()].map((session) => this.#bringScripts(session)))
  }

  async holdRequests(): Promise<void> {
    if (this.#holds) return
    this.#holds = true
    this.#heldAt = performance.now()
    await this.opened()
    await Promise.all([...this.#worlds.keys()].map(holdAll)).catch(() => {})
  }

  /**
   * The page is about to go, and with it whoever holds its requests: it leaves for an empty one first,
   * so that its last words are judged like any others.
   */
  async end(): Promise<void> {
    if (!this.#holds) return
    const session = await this.opened()
    const left = session.send('Page.navigate', { url: 'about:blank' }).catch(() => {})
    await Promise.race([left, sleep(ANSWER_WITHIN, null, { ref: false })])
    await sleep(LEAVES_WITHIN, null, { ref: false })
    await Promise.allSettled(this.#judging)
  }

  tell(expression: string): void {
    for (const [session, contextId] of this.#frames()) {
      session.tell('Runtime.evaluate', { expression, contextId, silent: true })
    }
  }

  async ask(expression: string): Promise<unknown[]> {
    const asked = this.#frames().map(async ([session, contextId]) => {
      const params = { expression, contextId, returnByValue: true, awaitPromise: true }
      const answer = session.send('Runtime.evaluate', params).catch(() => ({}))
      const late = sleep(ANSWER_WITHIN, {}, { ref: false })
      const reply: { result?: { value?: unknown } } = await Promise.race([answer, late])
      return reply.result?.value
    })
    return (await Promise.all(asked)).filter((value) => value !== undefined)
  }

  async bring(worldName: string, source: string): Promise<void> {
    if (this.#brought.has(worldName)) return
    this.#brought.add(worldName)
    await bringScript(await this.opened(), source, { worldName })
  }

  // ---- what the browser reports

  listen(session: Session): void {
    const worlds = new Set<number>()
    const frames = new Set([session.targetId])
    this.#worlds.set(session, worlds)
    session.on('Runtime.executionContextCreated', ({ context }) => {
      if (context.name !== WORLD) return
      worlds.add(context.id)
      if (context.auxData?.frameId) frames.add(context.auxData.frameId)
      const isLate = performance.now() - this.#heldAt < ARRIVES_WITHIN
      if (isLate) session.tell('Fetch.enable', EVERYTHING)
    })
    session.on('Runtime.executionContextDestroyed', ({ executionContextId }) => {
      worlds.delete(executionContextId)
    })
    session.on('Runtime.executionContextsCleared', () => worlds.clear())
    session.on('detached', () => {
      this.#worlds.delete(session)
      const { connection } = session
      const judge = (paused: PausedRequest) => void this.decide(connection.root, paused)
      if (this.#holds) GoneFrames.of(connection).add(frames, judge)
    })
    this.#hearAnswers(session)
    session.on('Page.javascriptDialogOpening', ({ type, message }) => {
      if (type === 'alert') this.#attendant?.onSaid(message)
    })
    session.on('Page.frameRequestedNavigation', ({ reason, url }) => {
      if (reason.startsWith('formSubmission')) this.#forms.set(url, performance.now())
    })
  }

  #hearAnswers(session: Session): void {
    const note = (requestId: string, isAnswer: boolean) => {
      this.#unanswered.get(requestId)?.(isAnswer)
      this.#unanswered.delete(requestId)
    }
    session.on('Network.responseReceived', ({ requestId, response }) =>
      note(requestId, !isNoAnswer(response.status)),
    )
    session.on('Network.loadingFailed', ({ requestId }) => note(requestId, false))
  }

  /** A frame from another site waits for this before it runs anything. */
  async dress(session: Session): Promise<void> {
    if (!this.#attendant) return
    session.on('Fetch.requestPaused', (paused) => void this.decide(session, paused))
    await Promise.all([this.#bringScripts(session), this.#holds && holdAll(session)])
  }

  /** A worker's requests are its page's; what else it could send by, it does without. */
  dressWorker(session: Session): void {
    const expression = 'delete self.WebSocket; delete self.WebTransport'
    if (this.#attendant) {
      this.#hearAnswers(session)
      session.tell('Runtime.evaluate', { expression, silent: true })
      session.tell('Network.enable', NAMES_ONLY)
    }
    session.tell('Runtime.runIfWaitingForDebugger')
  }

  async decide(session: Session, paused: PausedRequest): Promise<void> {
    const { requestId } = paused
    if (await this.passes(paused)) session.tell('Fetch.continueRequest', { requestId })
    else session.tell('Fetch.failRequest', { requestId, errorReason: 'Aborted' })
  }

  onUse(): () => void {
    return this.#attendant?.onUse() ?? (() => {})
  }

  onTold(text: string): void {
    this.#attendant?.onTold(text)
  }

  async passes(paused: PausedRequest): Promise<boolean> {
    const isRedirected = paused.redirectedRequestId !== undefined
    if (!this.#attendant || !this.#holds || isRedirected) return true
    const judged = Promise.resolve(this.#attendant.onRequest(this.#read(paused)))
    this.#judging.add(judged)
    return judged.finally(() => this.#judging.delete(judged))
  }

  #read({ request, resourceType, networkId }: PausedRequest): PageRequest {
    const isDocument = resourceType === 'Document'
    const isScripts = ['XHR', 'Fetch'].includes(resourceType)
    // Only a document that is already being left sends them without a name.
    const isLastWord = isScripts && networkId === undefined
    return {
      url: request.url,
      method: request.method,
      headers: Object.values(request.headers).join('\n'),
      from: request.headers['Referer'] ?? '',
      body: bodyOf(request),
      isDocument,
      isForm: isDocument && this.#takeForm(request.url),
      // A page needs no answer to these, and an honest one no user's data in them.
      isAside: isLastWord || !(isDocument || isScripts || resourceType === 'Preflight'),
      ...(networkId && {
        whenAnswered: (listener: (isAnswer: boolean) => void) =>
          void this.#unanswered.set(networkId, listener),
      }),
    }
  }

  /** A form may also ask for a window of its own. */
  async mayOpen(url: string, hasPostBody: boolean): Promise<boolean> {
    const isForm = this.#takeForm(url) || hasPostBody
    const method = hasPostBody ? 'POST' : 'GET'
    const request: PageRequest = {
      url,
      method,
      headers: '',
      body: '',
      isDocument: true,
      isForm,
      isAside: false,
    }
    return !this.#holds || (await this.#attendant?.onRequest(request)) !== false
  }

  #takeForm(url: string): boolean {
    const at = this.#forms.get(url) ?? -Infinity
    this.#forms.delete(url)
    return performance.now() - at < FORM_MS
  }

  async #bringScripts(session: Session): Promise<void> {
    if (!this.#attendant) return
    const { script, pageScript } = this.#attendant
    // Sent at once, for a frame that waits goes on after the next command.
    await Promise.all([
      bringScript(session, script, { worldName: WORLD }),
      bringScript(session, pageScript),
    ])
  }

  #frames(): [Session, number][] {
    return [...this.#worlds].flatMap(([session, worlds]) =>
      [...worlds].map((id): [Session, number] => [session, id]),
    )
  }
}

const bringScript = (session: Session, source: string, world: { worldName?: string } = {}) =>
  session.send('Page.addScriptToEvaluateOnNewDocument', { source, runImmediately: true, ...world })

const holdAll = (session: Session) =>
  Promise.all([
    // First, so that what this session lets go of comes there.
    GoneFrames.of(session.connection).hold(),
    session.send('Network.enable', NAMES_ONLY),
    session.send('Fetch.enable', EVERYTHING),
  ])

/** Parts that come from a file on disk are left out. */
function bodyOf({ postData, postDataEntries = [], hasPostData }: PausedRequest['request']): string {
  const bytes = postDataEntries.map((entry) => Buffer.from(entry.bytes ?? '', 'base64'))
  const all = Buffer.concat(bytes)
  const text =
    all.length > 0 ? all.toString('latin1') : Buffer.from(postData ?? '').toString('latin1')
  return hasPostData && text === '' ? '?' : text
}
