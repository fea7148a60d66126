import type { Params } from '@/platform/chromium/protocol'
import type { HostPage } from './host-page'

/** Between two keys the longest gap begins with the first, so that is when a page borrows the focus. */
const JUST_PRESSED_MS = 20
/** After this long without a key the user is not typing. */
const REST_MS = 400
const LONGEST_WAIT_MS = { typing: 3000, composing: 15_000 }

/** An input that the client, not the user, sends to a page. */
export interface DrivenInput {
  /** Keys need the focus; a click only takes it, which the page itself never needs. */
  needsFocus: boolean
  send(): Promise<Params>
  /** Has the same effect without the focus; false when that is not possible. */
  sendUnfocused?(): Promise<boolean>
  /** From then on any other key that arrives in the page was meant for the user's own. */
  catchKeys?(): Promise<void>
  stopCatching?(): void
}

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
  #wake: () => void = () => {}
  /** The view whose keys the last driven page may have caught. */
  owner: string | null = null

  constructor(readonly host: HostPage) {}

  onTyping(view: string): void {
    if (view === this.#driven) return
    this.#typed = { view, at: performance.now() }
    this.#wake()
  }

  /** The click alone would lose the keyboard again to whoever had it before an agent borrowed it. */
  onPress(view: string): void {
    if (view === this.#driven) return
    this.owner = view
    this.host.call('keepKeyboard', view).catch(() => {})
  }

  onComposing(view: string, isComposing: boolean): void {
    if (view !== this.#driven) this.#composing = isComposing ? view : null
    this.onTyping(view)
  }

  drive(view: string, input: DrivenInput): Promise<Params> {
    const turn = this.#queue.then(async () => {
      this.#driven = view
      try {
        return await this.#send(view, input)
      } finally {
        this.#driven = null
      }
    })
    this.#queue = turn.catch(() => {})
    return turn
  }

  async #send(view: string, input: DrivenInput): Promise<Params> {
    const owner = await this.host.call('focusedFrame')
    if (owner === view) return input.send()
    if (await input.sendUnfocused?.()) return {}
    await this.#rest(view)
    this.owner = owner
    await input.catchKeys?.()
    await this.host.call('borrowKeyboard', view, input.needsFocus)
    try {
      const sending = input.send()
      // The sooner the keyboard is back the fewer keys go astray, so this does not wait for the click.
      if (!input.needsFocus) void this.#giveBack(view)
      return await sending
    } finally {
      await this.#giveBack(view)
      input.stopCatching?.()
    }
  }

  async #giveBack(view: string): Promise<void> {
    await this.host.call('returnKeyboard', view).catch(() => {})
  }

  async #rest(view: string): Promise<void> {
    const start = performance.now()
    for (;;) {
      const now = performance.now()
      const sinceKey = this.#typed.view === view ? Infinity : now - this.#typed.at
      const isTyping = sinceKey > JUST_PRESSED_MS && sinceKey < REST_MS
      const isComposing = this.#composing !== null && this.#composing !== view
      if (!isComposing && !isTyping) return
      if (now - start > LONGEST_WAIT_MS[isComposing ? 'composing' : 'typing']) return
      await new Promise<void>((resolve) => {
        this.#wake = resolve
        setTimeout(resolve, 20)
      })
    }
  }
}
