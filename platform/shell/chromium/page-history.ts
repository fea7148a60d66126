import type { Session } from '@/platform/chromium/protocol'

interface Entries {
  currentIndex: number
  entries: { id: number }[]
}

/** Where a page has been. The browser is asked after every move, so the copies can be read at once. */
export class PageHistory {
  canGoBack = false
  canGoForward = false
  #hasBegun = false

  constructor(readonly session: () => Promise<Session>) {}

  async read(): Promise<void> {
    const session = await this.session()
    if (!this.#hasBegun) {
      this.#hasBegun = true
      // The blank page that the frame began with is no place to go back to.
      await session.send('Page.resetNavigationHistory')
    }
    const { currentIndex, entries } = await this.#entries(session)
    this.canGoBack = currentIndex > 0
    this.canGoForward = currentIndex < entries.length - 1
  }

  /** The entry that many steps away, if there is one. */
  async find(by: 1 | -1): Promise<number | undefined> {
    const { currentIndex, entries } = await this.#entries(await this.session())
    return entries[currentIndex + by]?.id
  }

  async #entries(session: Session): Promise<Entries> {
    return (await session.send('Page.getNavigationHistory')) as unknown as Entries
  }
}
