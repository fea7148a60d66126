import type { PageRequest } from '@/platform/chromium/page-access'
import { isWrite, maySend, sentBy } from './outgoing'

/** A site needs a moment to show what has become of an application. */
const ANSWERS_WITHIN = 3000
/** Who types meanwhile puts right what it has refused, or enters a code that it has asked for. */
const TYPES_ON_WITHIN = 20_000

/** Hears when a page's user sends the application there: whoever left that to them can look then. */
export class OwnSending {
  /** Much of what a page writes by itself comes before. */
  #isPressed = false
  #isEnding = false
  #listener: (() => void) | null = null
  /** Until whoever waits looks; nobody takes the page from a user who is still at it. */
  #answering: NodeJS.Timeout | null = null
  /** Where the page keeps the form by itself, which it may do once more right after its user's press. */
  readonly #keptAt = new Set<string>()
  /** Told of whatever the user writes there. */
  onWrite = () => {}

  /** Calls back once. */
  whenDone(listener: () => void): void {
    clearTimeout(this.#answering ?? undefined)
    this.#answering = null
    this.#listener = listener
  }

  /** Of the user's; whether it is on a button that ends something. */
  notePress(isEnding: boolean): void {
    this.#isPressed = true
    this.#isEnding = isEnding
    if (this.#answering) this.#lookIn(ANSWERS_WITHIN)
  }

  noteTyping(): void {
    if (this.#answering) this.#lookIn(TYPES_ON_WITHIN)
  }

  #lookIn(delay: number): void {
    clearTimeout(this.#answering ?? undefined)
    this.#answering = setTimeout(() => {
      const listener = this.#listener
      this.#answering = this.#listener = null
      listener?.()
    }, delay).unref()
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
    if (!this.#listener || this.#answering || !this.#isEnding || this.#isKept(request)) return
    if (sentBy(request, []) !== 'yes') return
    this.#lookIn(ANSWERS_WITHIN)
  }
}
