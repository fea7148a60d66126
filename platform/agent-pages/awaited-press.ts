/**
 * The one press that an agent has to leave to its user, where a form's own buttons are theirs: once it
 * is done and the next page is there, whoever waits for that can go on.
 */
export class AwaitedPress {
  #caption = ''
  #isDone = false
  #listener: ((caption: string) => void) | null = null

  /** Nothing is waited for any more. */
  forget(): void {
    this.#caption = ''
    this.#isDone = false
    this.#listener = null
  }

  expect(caption: string): void {
    this.#caption ||= caption
  }

  /** Calls back once; never where no press was left to the user. */
  whenDone(listener: (caption: string) => void): void {
    if (this.#caption) this.#listener = listener
  }

  notePress(caption: string): void {
    this.#isDone = this.#caption !== '' && caption === this.#caption
  }

  noteDocument(): void {
    if (!this.#isDone) return
    const [listener, caption] = [this.#listener, this.#caption]
    this.forget()
    listener?.(caption)
  }
}
