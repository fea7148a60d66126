import type { PageRequest } from '@/platform/chromium/page-access'
import { plainName, saysAdding } from '@/platform/page-controls/button-words.js'
import { Deeds } from './deeds'

const FOLLOWS_MS = 2000

/** What an agent has done in a page, document after document. */
export class PageDeeds {
  /** In the one that stands there. */
  now = new Deeds()
  /** In those before it: their last words arrive when the next is there already. */
  #left: { deeds: Deeds; until: number }[] = []
  /** In the page that has opened this one: it decides over the first document here. */
  #opener: Deeds | null = null

  follow(opener: PageDeeds): void {
    this.#opener = opener.now
  }

  /** Another document is there, which may be no more than the blank one that a window begins with. */
  turn(isBlank: boolean): void {
    const now = performance.now()
    this.#left = this.#left.filter(({ until }) => now < until)
    this.#left.push({ deeds: this.now, until: now + FOLLOWS_MS })
    this.now = new Deeds(saysAdding(plainName(this.now.caption)))
    if (!isBlank) this.#opener = null
  }

  /** All that a request may follow from. */
  before({ isAside, isDocument }: PageRequest): Deeds[] {
    const now = performance.now()
    const left = isAside ? this.#left.filter(({ until }) => now < until) : []
    const opener = isDocument && this.#opener ? [this.#opener] : []
    return [this.now, ...left.map(({ deeds }) => deeds), ...opener]
  }
}
