import { setTimeout as sleep } from 'node:timers/promises'
import type { PageRequest } from '@/platform/chromium/page-access'
import type { Deeds } from './deeds'
import { FilledIn } from './filled-in'
import { asScripts, leadsOut } from './judged-forms'
import { PageDeeds } from './page-deeds'
import type { GuardedPage } from './page-types'

const OTHERS_ANSWER_WITHIN = 300
/** What the browser itself says of a request is shorter. */
const MOST_HEADERS = 600

/** "away" takes what was filled in to another site. */
type Verdict = 'harmless' | 'application' | 'away'

/** Tells from what was done in a page, and what stands in it, whether its request may be an application. */
export class RequestJudge {
  readonly deeds = new PageDeeds()
  /** Shared with the windows that the page has opened. */
  filledIn = new FilledIn()
  #openedFrom = ''

  constructor(
    private readonly page: GuardedPage,
    /** What stands in the fields of its frames. */
    private readonly readValues: () => Promise<unknown[]>,
  ) {}

  follow(opener: RequestJudge): void {
    this.deeds.follow(opener.deeds)
    this.#openedFrom = opener.page.url
  }

  /** What was done in the document that stands there. */
  get now(): Deeds {
    return this.deeds.now
  }

  /** `others` are of the pages that this one reaches. */
  async judge(request: PageRequest, others: readonly RequestJudge[]): Promise<Verdict> {
    const { isForm, method, url, headers } = request
    // Another document may come while this one is asked.
    const deeds = this.deeds.before(request)
    const isPlain =
      isForm || (method === 'GET' && !url.includes('?') && headers.length < MOST_HEADERS)
    // A page that waits for this very request, or is just being left, gives no answer.
    if (!isPlain) await this.#noteAllValues(others)
    const { values } = this.filledIn
    const from = this.page.url.startsWith('http') ? this.page.url : this.#openedFrom
    const asked = this.page.judgesForms ? asScripts(request) : request
    if (!asked || leadsOut(request, from, values)) return 'away'
    return deeds.some((one) => one.maySend(asked, values)) ? 'application' : 'harmless'
  }

  /** A window that waits for its first document gives no answer. */
  async #noteAllValues(others: readonly RequestJudge[]): Promise<void> {
    const told = Promise.all(others.map((one) => one.#noteValues()))
    const late = others.length > 0 && sleep(OTHERS_ANSWER_WITHIN)
    await Promise.all([this.#noteValues(), Promise.race([told, late])])
  }

  async #noteValues(): Promise<void> {
    this.filledIn.noteTold(await this.readValues())
  }
}
