import { z } from 'zod'
import type { PageRequest } from '@/platform/chromium/page-access'
import { Cause, isEnd, keeps, maySend } from './outgoing'

/** What a last press sets off may take its time, while the agent fills in something else. */
const ENDS_WITHIN = 2000

export const Deed = z.object({ kind: Cause, caption: z.string() })
export type Deed = z.infer<typeof Deed>

/** What an agent does in a document, as the page takes it. What the page sends is judged by that. */
export class Deeds {
  #last: Deed = { kind: 'opening', caption: '' }
  #lastAt = 0
  /** Something was filled in right before the last. */
  #hasFilled = false
  /** Whether the page has kept what was filled in since it opened: "all" while there was nothing. */
  #kept: 'all' | 'none' | 'some' = 'all'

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
    if (isFilling && this.mayBeLast && now - this.#lastAt < ENDS_WITHIN) return
    this.#hasFilled = isFilling || this.#last.kind === 'filling'
    this.#last = deed
    this.#lastAt = now
    if (isFilling && this.#kept === 'all') this.#kept = 'none'
  }

  maySend(request: PageRequest, values: Iterable<string>): boolean {
    const { kind } = this.#last
    if (kind === 'filling' && keeps(request)) this.#kept = 'some'
    const leadsOn =
      (kind === 'pressing' && this.#kept !== 'none') || (kind === 'going on' && this.#hasFilled)
    return maySend(request, leadsOn ? 'leading on' : kind, values)
  }
}
