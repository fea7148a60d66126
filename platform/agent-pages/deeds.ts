import { z } from 'zod'
import type { PageRequest } from '@/platform/chromium/page-access'
import { carries, Cause, isEnd, keeps, maySend } from './outgoing'

/** What a last press sets off may take its time, while the agent fills in something else. */
const ENDS_WITHIN = 2000

export const Deed = z.object({ kind: Cause, caption: z.string() })
export type Deed = z.infer<typeof Deed>

/** Some forms go out as soon as their last field is filled in: what is only kept says so, or began before. */
const goesByItself = (request: PageRequest, values: Iterable<string>) =>
  request.method === 'POST' &&
  carries(`${request.url}\n${Buffer.from(request.body, 'latin1').toString()}`, values) &&
  maySend(request, 'approving', values)

/** What an agent does in a document, as the page takes it. What the page sends is judged by that. */
export class Deeds {
  #last: Deed = { kind: 'opening', caption: '' }
  #lastAt = 0
  #isFilling = false
  /** Something was filled in right before the last. */
  #hasFilled = false
  /** Where the page has kept what was filled in since it opened. */
  readonly #keptAt = new Set<string>()
  /** One of the document's forms has nothing left to fill in. */
  isFilledIn = false

  /** `isEntry`: it was opened to write an entry of a list, which any button keeps that says no more. */
  constructor(private readonly isEntry = false) {}

  /** What is written on the last that was pressed. */
  get caption(): string {
    return this.#last.caption
  }

  get kind(): Cause {
    return this.#last.kind
  }

  get mayBeLast(): boolean {
    return isEnd(this.#last.kind)
  }

  note(deed: Deed): void {
    const now = performance.now()
    const isFilling = deed.kind === 'filling'
    this.#hasFilled = isFilling || this.#isFilling
    this.#isFilling = isFilling
    if (isFilling && this.mayBeLast && now - this.#lastAt < ENDS_WITHIN) return
    this.#last = deed
    this.#lastAt = now
  }

  maySend(request: PageRequest, values: Iterable<string>): boolean {
    const { kind } = this.#last
    const place = `${request.method} ${request.url.replace(/[?#].*/, '')}`
    if (kind === 'filling' && keeps(request)) {
      const isKnown = this.#keptAt.has(place)
      if (this.isFilledIn && !isKnown && goesByItself(request, values)) return true
      this.#keptAt.add(place)
    }
    const leadsOn =
      (kind === 'going on' && this.#hasFilled) ||
      (kind === 'pressing' && this.isEntry) ||
      // Some forms go out by themselves as soon as their code is there.
      (kind === 'proving' && this.#keptAt.has(place))
    return maySend(request, leadsOn ? 'leading on' : kind, values)
  }
}
