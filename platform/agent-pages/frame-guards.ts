import { randomUUID } from 'node:crypto'
import { z } from 'zod'
import type { Attendance, Attendant } from '@/platform/chromium/page-access'
import { callsOf, pageCall } from '@/platform/chromium/protocol'
import windowOver from '@/platform/page-controls/window-over.js?in-page'
import { asksAgain } from './asked-again'
import { Texts } from './filled-in'
import holdChannels from './in-page/hold-channels.js?in-page'
import openRoots from './in-page/open-roots.js?in-page'
import pageGuard from './in-page/page-guard.js?in-page'
import showForm from './in-page/show-form.js?in-page'
import type { GuardedPage } from './page-types'

type InPage = ReturnType<typeof import('./in-page/page-guard.js').default>
const call = callsOf<InPage>('pageGuard')

const Reason = z.string()

/** The guard's scripts in all frames of a page: what they are told, and what they answer. */
export class FrameGuards {
  readonly #attendance: Attendance
  readonly #channel = randomUUID()

  constructor(
    private readonly page: GuardedPage,
    heard: Omit<Attendant, 'script' | 'pageScript'>,
  ) {
    const channel = this.#channel
    this.#attendance = page.attend({
      ...heard,
      script: `globalThis.pageGuard ??= ${pageCall(pageGuard, channel, page.judgesForms === true)}; 0`,
      pageScript: `${pageCall(openRoots)}; ${pageCall(holdChannels, { channel })}`,
    })
  }

  holdRequests(): Promise<void> {
    return this.#attendance.holdRequests()
  }

  tell<Name extends keyof InPage & string>(name: Name, ...args: Parameters<InPage[Name]>): void {
    this.#attendance.tell(call(name, ...args))
  }

  ask<Name extends keyof InPage & string>(
    name: Name,
    ...args: Parameters<InPage[Name]>
  ): Promise<unknown[]> {
    return this.#attendance.ask(call(name, ...args))
  }

  async isTrue(
    question: 'hasMovedOn' | 'hasRefused' | 'isEndingGone' | 'asksForSecret' | 'hasComeToAsk',
  ): Promise<boolean> {
    return (await this.ask(question)).includes(true)
  }

  /** Why something is kept from the agent, where it is. */
  async reason(question: 'refusal' | 'whyNotType'): Promise<string | undefined> {
    return (await this.ask(question)).flatMap((one) => Reason.safeParse(one).data ?? [])[0]
  }

  async links(): Promise<string[]> {
    return (await this.ask('links')).flatMap((one) => Texts.safeParse(one).data ?? [])
  }

  /** Whether its user is to say once more that it sends the form, or to enter a code for that; one with a question of the browser's stands still. */
  async isAsking(): Promise<boolean> {
    const windows = await this.#attendance.ask(pageCall(windowOver))
    if (windows.length === 0) return !this.page.destroyed
    return windows.some((text) => asksAgain(String(text))) || this.isTrue('hasComeToAsk')
  }

  /**
   * What the page's user has filled in is noted at their own presses, in the agent's way: `look` is an
   * expression in its world that reads the page.
   */
  async lookBy(world: string, look: string): Promise<void> {
    await this.#attendance.bring(world, `${pageCall(showForm, this.#channel)}(() => ${look})`)
  }
}
