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

  /** Nothing is waited for any more. */
  forget(): void {
    this.#named = ''
    this.#pressed = ''
    this.#listener = null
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
    const [listener, caption] = [this.#listener, this.#pressed]
    const isNamed = caption !== '' && caption === this.#named
    const isAgain = asksForSecret && (this.#asksForSecret || !isNamed)
    this.#asksForSecret = asksForSecret
    if (!caption || isAgain) return
    this.forget()
    listener?.(caption, isNamed)
  }
}
