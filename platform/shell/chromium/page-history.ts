import type { Session } from '@/platform/chromium/protocol'

interface Entries {
  currentIndex: number
  entries: { id: number; url: string }[]
}

/** Where a page has been. The browser is asked after every move, so the copies can be read at once. */
export class PageHistory {
  canGoBack = false
  canGoForward = false
  #hasBegun = false

  constructor(readonly session: () => Promise<Pick<Session, 'send'>>) {}

  async read(): Promise<void> {
    let { currentIndex, entries } = await this.#entries()
    // The blank page that the frame began with is no place to go back to.
    if (!this.#hasBegun && !isBlank(entries[currentIndex])) {
      this.#hasBegun = true
      await (await this.session()).send('Page.resetNavigationHistory')
      ;({ currentIndex, entries } = await this.#entries())
    }
    this.canGoBack = currentIndex > 0
    this.canGoForward = currentIndex < entries.length - 1
  }

  /** The entry that many steps away, if there is one. */
  async find(by: 1 | -1): Promise<number | undefined> {
    const { currentIndex, entries } = await this.#entries()
    return entries[currentIndex + by]?.id
  }

  async #entries(): Promise<Entries> {
    const session = await this.session()
    return (await session.send('Page.getNavigationHistory')) as unknown as Entries
  }
}

const isBlank = (entry?: { url: string }) => !entry || entry.url.startsWith('about:blank')
