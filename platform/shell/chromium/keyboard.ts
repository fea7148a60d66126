import { setTimeout as sleep } from 'node:timers/promises'
import type { HostPage } from './host-page'

/** How long the user's fingers must have rested before another page may borrow the keyboard. */
const REST_MS = 150
const LONGEST_WAIT_MS = { typing: 2000, composing: 15_000 }

/**
 * All views of a window share one keyboard focus, and keys sent to a page arrive only while it has
 * it. So a driven page borrows the focus for each input, one page at a time, and never between two
 * keys of a word that the user types.
 */
export class Keyboard {
  #queue: Promise<unknown> = Promise.resolve()
  #driven: string | null = null
  #typed = { view: '', at: -Infinity }
  #composing: string | null = null

  constructor(readonly host: HostPage) {}

  onTyping(view: string): void {
    if (view !== this.#driven) this.#typed = { view, at: performance.now() }
  }

  onComposing(view: string, isComposing: boolean): void {
    if (view !== this.#driven) this.#composing = isComposing ? view : null
    this.onTyping(view)
  }

  /** Sends one input to a view; `needsFocus` unless the input is a click, which focuses by itself. */
  drive<Result>(view: string, needsFocus: boolean, send: () => Promise<Result>): Promise<Result> {
    const turn = this.#queue.then(async () => {
      await this.#rest(view)
      this.#driven = view
      await this.host.call('borrowKeyboard', view, needsFocus)
      try {
        return await send()
      } finally {
        await this.host.call('returnKeyboard').catch(() => {})
        this.#driven = null
      }
    })
    this.#queue = turn.catch(() => {})
    return turn
  }

  async #rest(view: string): Promise<void> {
    const start = performance.now()
    for (;;) {
      const now = performance.now()
      const isComposing = this.#composing !== null && this.#composing !== view
      const isTyping = this.#typed.view !== view && now - this.#typed.at < REST_MS
      if (!isComposing && !isTyping) return
      if (now - start > LONGEST_WAIT_MS[isComposing ? 'composing' : 'typing']) return
      await sleep(20)
    }
  }
}
