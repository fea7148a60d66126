import { z } from 'zod'
import type { PageRequest } from '@/platform/chromium/page-access'
import { carries } from './outgoing'
import { readingsOf } from './packed-text'
import { standsIn } from './seen-addresses'

const MOST = 1000
/** As many as are enough to know a page by that shows them. */
const MOST_ANSWERS = 100
const LONGEST_ANSWER = 40
/** A shorter number may stand anywhere. */
const TELLS = /\p{L}{2}|\d{6}/u

const bare = (text: string) => text.replaceAll(/[\s-]/g, '')

export const Texts = z.array(z.string())

/** What stands in a page's fields, and what its agent has typed although the page forgets it before it is sent. */
export class FilledIn {
  readonly #values = new Set<string>()
  /** Of these, what the agent has written: its user's own answers. */
  readonly #typed = new Set<string>()

  get values(): ReadonlySet<string> {
    return this.#values
  }

  get answers(): string[] {
    return [...this.#values].filter(({ length }) => length <= LONGEST_ANSWER).slice(0, MOST_ANSWERS)
  }

  note(text: string): void {
    if (text.length > 1 && this.#values.size < MOST) this.#values.add(text)
  }

  noteTyped(text: string): void {
    this.note(text)
    if (TELLS.test(text)) this.#typed.add(text)
  }

  /** Whether a request takes an answer along, beside where its user can be reached. */
  tellsMore({ url, body }: PageRequest, contact: string): boolean {
    const read = readingsOf(`${url}\n${Buffer.from(body, 'latin1').toString()}`)
    const isContact = (text: string) => bare(contact).includes(bare(text))
    return [...this.#typed].some((text) => !isContact(text) && read.includes(text))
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
