import type { PageRequest } from '@/platform/chromium/page-access'
import { isWrite, maySend, sentBy } from './outgoing'

/** A site needs a moment to show what has become of an application. */
const ANSWERS_WITHIN = 3000
/** One that has just answered needs this much of it. */
const SHOWS_WITHIN = 1000
/** On the last day of an opening some take very long, or never answer. */
const ANSWERS_AT_LAST = 60_000
/** Some pages wait before they send anything, or ask their site first. */
const SENDS_WITHIN = 20_000
const BETWEEN_LOOKS = 1000
/** Who types meanwhile puts right what it has refused, or enters a code that it has asked for. */
const TYPES_ON_WITHIN = 20_000

/** Hears when a page's user sends the application there: whoever left that to them can look then. */
export class OwnSending {
  /** Much of what a page writes by itself comes before. */
  #isPressed = false
  #isEnding = false
  #listener: (() => void) | null = null
  /** Of what has been sent since the last press: what a page sends again and again is told once. */
  readonly #sentTo = new Set<string>()
  #sentAt = -Infinity
  /** What the site hasn't answered yet: until then its page shows nothing of it. */
  readonly #open = new Set<PageRequest>()
  #awaitedUntil = -Infinity
  #isUnclear = false
  /** Until whoever waits looks; nobody takes the page from a user who is still at it. */
  #planned: NodeJS.Timeout | null = null
  /** While the page may still send what its user has pressed for. */
  #pending: NodeJS.Timeout | null = null
  /** Where the page keeps the form by itself, which it may do once more right after its user's press. */
  readonly #keptAt = new Set<string>()
  /** Told of whatever the user writes there. */
  onWrite = () => {}
  /** Told when `isDue` has changed. */
  onDue = () => {}

  /** `isAsking`: the page waits for its user's answer before it sends anything; `hasRefused`: it sends nothing. */
  constructor(
    private readonly isAsking: () => Promise<boolean>,
    private readonly hasRefused: () => Promise<boolean> = async () => false,
  ) {}

  /** Calls back once. */
  whenDone(listener: () => void): void {
    this.#plan(null)
    this.#listener = listener
    // It may have left too late for an agent that has been looking.
    const isNew = performance.now() - this.#sentAt < ANSWERS_WITHIN
    if (isNew || this.isAwaited) this.#lookIn(ANSWERS_WITHIN)
  }

  /** Its user has sent something, or is about to, and nobody has looked yet what has become of it. */
  get isDue(): boolean {
    return (this.#planned ?? this.#pending) !== null
  }

  /** Whoever looks now takes an application that is on its way for one that hasn't gone out. */
  get isAwaited(): boolean {
    return performance.now() < this.#awaitedUntil
  }

  /** Whether the site has never said what became of the last one. */
  get isUnclear(): boolean {
    return this.#isUnclear
  }

  /** Told once, to whoever asks their user. */
  takeUnclear(): boolean {
    const isUnclear = this.#isUnclear
    this.#isUnclear = false
    return isUnclear
  }

  /** Of the user's; whether it is on a button that ends something. */
  notePress(isEnding: boolean): void {
    this.#isPressed = true
    this.#isEnding = isEnding
    this.#sentTo.clear()
    if (this.#planned) this.#lookIn(ANSWERS_WITHIN)
    else this.#expect(isEnding ? performance.now() + SENDS_WITHIN : 0)
  }

  /** Who is asked for a press that they have just made makes another. */
  #expect(until: number): void {
    const isOver = performance.now() >= until
    const look = setTimeout(async () => {
      const hasRefused = await this.hasRefused()
      if (look === this.#pending) this.#expect(hasRefused ? 0 : until)
    }, BETWEEN_LOOKS).unref()
    if (isOver) clearTimeout(look)
    this.#wait(this.#planned, isOver ? null : look)
  }

  noteTyping(): void {
    if (this.#planned) this.#lookIn(TYPES_ON_WITHIN)
  }

  #lookIn(delay: number): void {
    const look = setTimeout(() => void this.#look(look), delay).unref()
    this.#plan(look)
  }

  #plan(look: NodeJS.Timeout | null): void {
    clearTimeout(this.#planned ?? undefined)
    this.#wait(look, null)
  }

  #wait(planned: NodeJS.Timeout | null, pending: NodeJS.Timeout | null): void {
    const { isDue } = this
    clearTimeout(this.#pending ?? undefined)
    this.#planned = planned
    this.#pending = pending
    if (isDue !== this.isDue) this.onDue()
  }

  async #look(look: NodeJS.Timeout): Promise<void> {
    if (this.isAwaited) {
      this.#lookIn(SHOWS_WITHIN)
      return
    }
    const isAsking = await this.isAsking()
    // Its user has pressed something meanwhile.
    if (look !== this.#planned) return
    const listener = this.#listener
    if (isAsking) this.#lookIn(ANSWERS_WITHIN)
    else {
      this.#listener = null
      this.#plan(null)
      listener?.()
    }
  }

  #awaitAnswer(request: PageRequest): void {
    if (!request.whenAnswered) return
    this.#open.add(request)
    this.#awaitedUntil = performance.now() + ANSWERS_AT_LAST
    this.#isUnclear = true
    request.whenAnswered((isAnswer) => {
      if (!this.#open.delete(request)) return
      if (isAnswer) this.#isUnclear = false
      if (this.#open.size === 0) this.#noteAnswer()
    })
  }

  #noteAnswer(): void {
    this.#awaitedUntil = performance.now() + SHOWS_WITHIN
    // An agent that could wait no longer has seen nothing of it.
    if (this.#listener && !this.#planned) this.#lookIn(SHOWS_WITHIN)
  }

  /** Another document has come, whatever became of the last one's requests. */
  noteDocument(): void {
    if (this.#pending) this.#expect(0)
    if (this.#open.size === 0) return
    this.#open.clear()
    this.#isUnclear = false
    this.#noteAnswer()
  }

  /** Of a write that followed from no last press. */
  noteKept({ method, url }: PageRequest): void {
    this.#keptAt.add(`${method} ${url}`)
  }

  #isKept(request: PageRequest): boolean {
    const { method, url } = request
    return this.#keptAt.has(`${method} ${url}`) && !maySend(request, 'leading on', [])
  }

  /** What follows from filling in, or from a look elsewhere, sends no application. */
  noteRequest(request: PageRequest, values: readonly string[] = []): void {
    if (this.#isPressed && isWrite(request) && !request.isAside) this.onWrite()
    if (!this.#isEnding && isWrite(request)) this.noteKept(request)
    if (!this.#isEnding || this.#isKept(request)) return
    if (sentBy(request, values) !== 'yes') return
    const isAgain = this.#sentTo.has(request.url)
    this.#sentTo.add(request.url)
    if (isAgain) return
    // What is sent beside the page's work is never answered in it.
    if (request.isAside) this.onWrite()
    else this.#awaitAnswer(request)
    this.#noteSent()
  }

  /** With what was filled in, over a line that stays open: no answer belongs to it. */
  noteMessage(): void {
    this.onWrite()
    if (this.#isEnding) this.#noteSent()
  }

  #noteSent(): void {
    if (this.#planned) return
    if (this.#listener) this.#lookIn(ANSWERS_WITHIN)
    else this.#sentAt = performance.now()
  }
}
