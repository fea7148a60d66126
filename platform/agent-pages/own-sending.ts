import type { PageRequest } from '@/platform/chromium/page-access'
import { isWrite, maySend, sentBy } from './outgoing'

/** A site needs a moment to show what has become of an application. */
const ANSWERS_WITHIN = 3000
/** One that has just answered needs this much of it. */
const SHOWS_WITHIN = 1000
/** On the last day of an opening some take very long. */
const ANSWERS_AT_LAST = 60_000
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
  #answeredAt = -Infinity
  /** Until whoever waits looks; nobody takes the page from a user who is still at it. */
  #answering: NodeJS.Timeout | null = null
  /** Where the page keeps the form by itself, which it may do once more right after its user's press. */
  readonly #keptAt = new Set<string>()
  /** Told of whatever the user writes there. */
  onWrite = () => {}

  /** `isAsking`: the page waits for its user's answer before it sends anything. */
  constructor(private readonly isAsking: () => Promise<boolean>) {}

  /** Calls back once. */
  whenDone(listener: () => void): void {
    clearTimeout(this.#answering ?? undefined)
    this.#answering = null
    this.#listener = listener
    // It may have left too late for an agent that has been looking.
    const isNew = performance.now() - this.#sentAt < ANSWERS_WITHIN
    if (isNew || this.isUnanswered) this.#lookIn(ANSWERS_WITHIN)
  }

  /** Of the user's; whether it is on a button that ends something. */
  notePress(isEnding: boolean): void {
    this.#isPressed = true
    this.#isEnding = isEnding
    this.#sentTo.clear()
    if (this.#answering) this.#lookIn(ANSWERS_WITHIN)
  }

  noteTyping(): void {
    if (this.#answering) this.#lookIn(TYPES_ON_WITHIN)
  }

  #lookIn(delay: number): void {
    clearTimeout(this.#answering ?? undefined)
    const answering = setTimeout(() => void this.#look(answering), delay).unref()
    this.#answering = answering
  }

  async #look(answering: NodeJS.Timeout): Promise<void> {
    if (this.isUnanswered) {
      this.#lookIn(SHOWS_WITHIN)
      return
    }
    const isAsking = await this.isAsking()
    // Its user has pressed something meanwhile.
    if (answering !== this.#answering) return
    const listener = isAsking ? null : this.#listener
    if (isAsking) this.#lookIn(ANSWERS_WITHIN)
    else this.#answering = this.#listener = null
    listener?.()
  }

  /** Whoever looks now takes an application that is on its way for one that hasn't gone out. */
  get isUnanswered(): boolean {
    return this.#open.size > 0 || performance.now() - this.#answeredAt < SHOWS_WITHIN
  }

  #awaitAnswer(request: PageRequest): void {
    if (!request.whenAnswered) return
    this.#open.add(request)
    const end = () => {
      clearTimeout(late)
      if (this.#open.delete(request)) this.#answeredAt = performance.now()
    }
    const late = setTimeout(end, ANSWERS_AT_LAST).unref()
    request.whenAnswered(end)
  }

  /** Another document has come, whatever became of the last one's requests. */
  noteDocument(): void {
    this.#open.clear()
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
  noteRequest(request: PageRequest): void {
    if (this.#isPressed && isWrite(request) && !request.isAside) this.onWrite()
    if (!this.#isEnding && isWrite(request)) this.noteKept(request)
    if (!this.#isEnding || this.#isKept(request) || sentBy(request, []) !== 'yes') return
    const isAgain = this.#sentTo.has(request.url)
    this.#sentTo.add(request.url)
    if (isAgain) return
    this.#awaitAnswer(request)
    if (this.#answering) return
    if (this.#listener) this.#lookIn(ANSWERS_WITHIN)
    else this.#sentAt = performance.now()
  }
}
