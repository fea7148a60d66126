import { setTimeout as sleep } from 'node:timers/promises'
import type { Session } from '@/platform/chromium/protocol'

interface Entries {
  currentIndex: number
  entries: { id: number; url: string }[]
}

const BETWEEN_LOOKS_MS = 20
const MOST_LOOKS = 25

/** Where a page has been. The browser is asked after every move, so the copies can be read at once. */
export class PageHistory {
  canGoBack = false
  canGoForward = false
  #hasBegun = false
  /** The blank page that the frame began with is gone. */
  #isCleared = false

  constructor(readonly session: () => Promise<Pick<Session, 'send'>>) {}

  async read(): Promise<void> {
    const { currentIndex, entries } = await this.#entries()
    this.#hasBegun ||= entries.length > 0
    this.canGoBack = currentIndex > 0
    this.canGoForward = currentIndex < entries.length - 1
    // All but the current one goes: a page that has moved on by now keeps where it was.
    if (this.#isCleared || entries.length !== 1) return
    this.#isCleared = true
    await (await this.session()).send('Page.resetNavigationHistory')
  }

  /** The browser enters the first page a little after that is there; whoever waits for it may move it on. */
  async begin(): Promise<void> {
    for (let looks = 0; !this.#hasBegun && looks < MOST_LOOKS; looks++) {
      if (looks > 0) await sleep(BETWEEN_LOOKS_MS)
      await this.read()
    }
  }

  /** The entry that many steps away, if there is one. */
  async find(by: 1 | -1): Promise<number | undefined> {
    const { currentIndex, entries } = await this.#entries()
    return entries[currentIndex + by]?.id
  }

  /** Without the blank page at their beginning, which is no place to go back to. */
  async #entries(): Promise<Entries> {
    const session = await this.session()
    const told = (await session.send('Page.getNavigationHistory')) as unknown as Entries
    if (this.#isCleared) return told
    const first = told.entries.findIndex(({ url }) => !url.startsWith('about:blank'))
    const blanks = first < 0 ? told.entries.length : first
    return { currentIndex: told.currentIndex - blanks, entries: told.entries.slice(blanks) }
  }
}
