import { setTimeout as sleep } from 'node:timers/promises'
import type { PageRequest } from '@/platform/chromium/page-access'
import { maySend, type Sent, sentBy } from './outgoing'
import { readingsOf } from './packed-text'
import type { RequestJudge } from './request-judge'

/** Some sites look first whether they may send a code. */
const ASKS_WITHIN = 1500
/** On the last day of an opening some take very long. */
const ANSWERS_WITHIN = 60_000
const BETWEEN_LOOKS = 50

async function until(isTrue: () => boolean, within: number): Promise<void> {
  const start = performance.now()
  while (!isTrue() && performance.now() - start < within) await sleep(BETWEEN_LOOKS)
}

/** Many sites go on by themselves with what somebody had to log in for, such as 立即投递. */
const appliesBeside = (request: PageRequest, contact: string) =>
  !request.isDocument &&
  maySend(request, 'opening', []) &&
  !readingsOf(`${request.url}\n${request.body}`).includes(contact)

/** What a user has agreed to elsewhere, and an agent's page may do for them once. */
export type Errand =
  /** The application as it stands on their card. `onSent` comes before the first request that may be it. */
  | { kind: 'application'; onSent?: () => void }
  /**
   * A code on its way to them, or from them into the page: it proves that they can be reached there. Without
   * that it is only typed.
   */
  | { kind: 'code'; to: string | null }

/** Past a page's guard, for one press and what follows from it. */
export class Passage {
  isPressed = false
  /** Nobody presses anything for it any more. */
  isOver = false
  /** Whoever waits for an answer to it has been stopped, or does something else. */
  isShut = false
  /** Another document has come since. */
  hasLeft = false
  /** Whether the page has sent the application since; without that none has gone out. */
  sent: Sent = 'no'
  #isUsed = false
  /** What the site hasn't answered yet, and whether it has taken the application there. */
  readonly #open = new Map<PageRequest, boolean>()

  constructor(readonly errand: Errand) {}

  /** A code never takes along what its user has to say of themselves: that is an application. */
  lets(request: PageRequest, { filledIn, now }: RequestJudge): boolean {
    const { errand } = this
    if (errand.kind === 'code') {
      const { to } = errand
      const isMore = (contact: string) =>
        filledIn.tellsMore(request, contact) || (this.#isUsed && appliesBeside(request, contact))
      const isIt = to !== null && !isMore(to)
      this.#isUsed ||= isIt && !request.isAside
      return isIt
    }
    if (!this.isPressed) return false
    const sent = sentBy(request, [...filledIn.values], now.kind)
    this.noteSent(sent)
    if (!request.isAside && request.whenAnswered) {
      this.#open.set(request, sent === 'yes')
      request.whenAnswered(() => this.#open.delete(request))
    }
    return true
  }

  noteSent(sent: Sent): void {
    const { errand } = this
    if (errand.kind === 'code' || !this.isPressed || (sent !== 'yes' && this.sent !== 'no')) return
    if (this.sent === 'no' && sent !== 'no') errand.onSent?.()
    this.sent = sent
  }

  /** Some sites are asked first whether they take the application. */
  get isAsking(): boolean {
    return this.#open.size > 0
  }

  /** Until the page has asked its site for something. */
  whenUsed(): Promise<void> {
    return until(() => this.#isUsed, ASKS_WITHIN)
  }

  /** Before that its page shows nothing of what has become of the application. False where its site says nothing. */
  async whenAnswered(): Promise<boolean> {
    const isAnswered = () => this.hasLeft || ![...this.#open.values()].includes(true)
    await until(() => this.isShut || isAnswered(), ANSWERS_WITHIN)
    return isAnswered()
  }
}
