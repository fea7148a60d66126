const MOST_SAID = 3
const SAID_LENGTH = 300
const MOST_FORMS = 30

/** What an agent has missed in pages that were their user's, until its next turn. */
export class Missed {
  #said: string[] = []
  #forms: unknown[] = []
  #isTouched = false

  /** What the page has told its user in a window of the browser's own, or in passing. */
  noteSaid(text: string): void {
    const said = text.slice(0, SAID_LENGTH)
    this.#said = [...this.#said.filter((one) => one !== said), said].slice(-MOST_SAID)
  }

  /** What stood in the page as its user pressed a button there, as the agent reads pages. */
  noteForm(view: unknown): void {
    this.#forms = [...this.#forms, view].slice(-MOST_FORMS)
  }

  /** Their user has been at work there. */
  noteTouch(): void {
    this.#isTouched = true
  }

  take(): { said: string[]; forms: unknown[]; isTouched: boolean } {
    const [said, forms, isTouched] = [this.#said, this.#forms, this.#isTouched]
    this.#said = []
    this.#forms = []
    this.#isTouched = false
    return { said, forms, isTouched }
  }
}
