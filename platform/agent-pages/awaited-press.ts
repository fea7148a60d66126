/** Whoever has led on by themselves may do so again, or fill in what comes next. */
const RESTS_WITHIN = 3000
const TYPES_ON_WITHIN = 20_000

/** What the user has pressed, and whether it is the very button that the agent had to leave to them. */
type Listener = (caption: string, isNamed: boolean) => void

/**
 * A press on a form's own button, which is the user's to make: once the next page is there, whoever
 * waits for that can go on.
 */
export class AwaitedPress {
  /** Of the button that the agent had to leave to its user. */
  #named = ''
  #pressed = ''
  #listener: Listener | null = null
  /** The document before. */
  #asksForSecret = false
  /** Until nobody's fingers are on the page any more. */
  #rest: NodeJS.Timeout | undefined

  /** Nothing is waited for any more. */
  forget(): void {
    this.#named = ''
    this.#pressed = ''
    this.#listener = null
    clearTimeout(this.#rest)
    this.#rest = undefined
  }

  expect(caption: string): void {
    this.#named ||= caption
  }

  /** Calls back once. */
  whenDone(listener: Listener): void {
    this.#listener = listener
  }

  notePress(caption: string): void {
    this.#pressed = caption
  }

  /** Others than a form's button lead anywhere, and only the one that was named leads on. */
  noteClick(caption: string): void {
    if (caption !== '' && caption === this.#named) this.#pressed = caption
  }

  /** One that asks for a code or a password may be the same once more, for what was typed was wrong. */
  noteDocument(asksForSecret: boolean): void {
    const caption = this.#pressed
    const isNamed = caption !== '' && caption === this.#named
    const isAgain = asksForSecret && (this.#asksForSecret || !isNamed)
    const isLetIn = this.#asksForSecret && !asksForSecret
    this.#asksForSecret = asksForSecret
    if (!caption || isAgain) return
    if (isNamed || isLetIn) this.#call(isNamed)
    else this.#callIn(RESTS_WITHIN)
  }

  noteTouch(isTyping: boolean): void {
    if (this.#rest) this.#callIn(isTyping ? TYPES_ON_WITHIN : RESTS_WITHIN)
  }

  #callIn(delay: number): void {
    clearTimeout(this.#rest)
    this.#rest = setTimeout(() => this.#call(false), delay).unref()
  }

  #call(isNamed: boolean): void {
    const [listener, caption] = [this.#listener, this.#pressed]
    this.forget()
    listener?.(caption, isNamed)
  }
}
