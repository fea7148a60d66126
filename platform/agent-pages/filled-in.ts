import { z } from 'zod'
import { carries } from './outgoing'
import { standsIn } from './seen-addresses'

const MOST = 1000
/** As many as are enough to know a page by that shows them. */
const MOST_ANSWERS = 100
const LONGEST_ANSWER = 40

export const Texts = z.array(z.string())

/** What stands in a page's fields, and what its agent has typed although the page forgets it before it is sent. */
export class FilledIn {
  readonly #values = new Set<string>()

  get values(): ReadonlySet<string> {
    return this.#values
  }

  get answers(): string[] {
    return [...this.#values].filter(({ length }) => length <= LONGEST_ANSWER).slice(0, MOST_ANSWERS)
  }

  note(text: string): void {
    if (text.length > 1 && this.#values.size < MOST) this.#values.add(text)
  }

  /** What the frames of a page have told. */
  noteTold(told: unknown[]): void {
    for (const value of told.flatMap((one) => Texts.safeParse(one).data ?? [])) this.note(value)
  }

  /** Whether an address takes some of it along. */
  isCarriedBy(url: string): boolean {
    return carries(url, this.#values)
  }

  /** Whether it says an address. */
  names(url: string): boolean {
    return [...this.#values].some((value) => standsIn(value, url))
  }
}
