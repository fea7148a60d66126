import { setTimeout as sleep } from 'node:timers/promises'
import { z } from 'zod'
import type { PageRequest } from '@/platform/chromium/page-access'
import { pressOfUser, SENDING_IS_USERS } from '@/platform/page-controls/users-part.js'
import { AwaitedPress } from './awaited-press'
import { Deed } from './deeds'
import { FrameGuards } from './frame-guards'
import { LastHand } from './last-hand'
import { Missed } from './missed'
import { isWrite, maySend } from './outgoing'
import { OwnSending } from './own-sending'
import { PageSecrets } from './page-secrets'
import type { GuardedPage } from './page-types'
import { type Errand, Passage } from './passage'
import { RequestJudge } from './request-judge'
import { SaidByPage } from './said-by-page'

/** The news that the user has touched the page may come after the request that follows from it. */
const NEWS_MS = 150
const FOLLOWS_MS = 2000
const SENDS_WITHIN = 300

const leadsAway = (host: string, name: string) =>
  `「${name}」会把填写的内容发到另一个网站 ${host}，请由用户决定`

const LEADS_ON = ['leading on', 'going on']

const leaveTo = (name: string) =>
  name ? `${SENDING_IS_USERS}：${pressOfUser(name)}` : SENDING_IS_USERS

const Dialog = z.object({ type: z.string(), message: z.string() })

const guards = new WeakMap<GuardedPage, SubmissionGuard>()

/** Whose the page is: between an agent's run and the user's first touch it is nobody's. */
type Owner = 'agent' | 'nobody' | 'user'

/**
 * Keeps a page from sending an application, and an agent from what only the user does, from the
 * agent's first action until the user touches the page again. Its word counts where requests leave the
 * browser; its scripts in the page only say no sooner.
 */
export class SubmissionGuard {
  readonly secrets = new PageSecrets()
  readonly awaited = new AwaitedPress()
  readonly ownSending = new OwnSending(
    () => this.#frames.isAsking(),
    () => this.hasRefused(),
  )
  /** Shared with the windows that the page has opened: one that closes leaves it behind. */
  missed = new Missed()
  /** Told when something was kept from being sent that no agent hears of. */
  onKept = () => {}
  readonly #frames: FrameGuards
  #owner: Owner = 'user'
  #acting = 0
  /** Scripts that the client runs in the user's place, and until when requests follow from them. */
  #lent = 0
  #usedUntil = 0
  /** What the page asked, what it only said, and whose request was held back: all since the step began. */
  #question = ''
  #notice = ''
  #withheld = ''
  readonly #judging = new Set<Promise<boolean>>()
  readonly #judge: RequestJudge
  /** A page and the windows that it has opened reach each other: what is done in one may be sent by another. */
  #tied = new Set<SubmissionGuard>([this])
  #hand = new LastHand()
  #openedBy: SubmissionGuard | null = null
  #step: 'none' | 'filling' | 'other' = 'none'
  /** The one way past all this, while it is open. */
  #passage: Passage | null = null

  private constructor(readonly page: GuardedPage) {
    this.#frames = new FrameGuards(page, {
      onTold: (text) => this.#hear(text),
      onUse: () => this.#lend(),
      onSaid: (text) => this.#noteSaid(text),
      onRequest: (request) => {
        const judged = this.#mayLeave(request)
        this.#judging.add(judged)
        return judged.finally(() => this.#judging.delete(judged))
      },
    })
    this.#judge = new RequestJudge(page, () => this.#frames.ask('values'))
    page.debugger.on('message', (method, params) => {
      const isAnswer = method === 'Page.javascriptDialogOpening' && this.#owner === 'agent'
      if (isAnswer) this.#answerDialog(Dialog.parse(params))
    })
  }

  /** Whoever drives a page has to do with the same guard. */
  static of(page: GuardedPage): SubmissionGuard {
    const guard = guards.get(page) ?? new SubmissionGuard(page)
    guards.set(page, guard)
    return guard
  }

  /** By the agent whose turn begins. */
  static takeMissed(pages: readonly GuardedPage[]): ReturnType<Missed['take']> {
    const all = pages.map((page) => SubmissionGuard.of(page).missed.take())
    return {
      said: all.flatMap(({ said }) => said),
      forms: all.flatMap(({ forms }) => forms),
      isTouched: all.some(({ isTouched }) => isTouched),
    }
  }

  get isActing(): boolean {
    return this.#acting > 0
  }

  get #others(): SubmissionGuard[] {
    return [...this.#tied].filter((one) => one !== this)
  }

  /** The page is an agent's from now on, with all that it is tied to. */
  async hold(): Promise<void> {
    const others = this.#others.filter((one) => one.#owner !== 'agent')
    // One that closes meanwhile sends nothing more.
    await Promise.all([this.#take(), ...others.map((one) => one.#take().catch(() => {}))])
  }

  /** To hear what the user sends there although no agent has had the page yet. */
  watch(): Promise<void> {
    return this.#frames.holdRequests()
  }

  async #take(): Promise<void> {
    this.#owner = 'agent'
    await this.#frames.holdRequests()
    this.#judge.filledIn.noteTold(
      await this.#frames.ask('hold', ...this.#holding(this.#step === 'none')),
    )
  }

  #holding(isAnew: boolean): [boolean, string[], string] {
    const { isUsers } = this.#hand
    const role = this.isActing ? 'acts' : isUsers ? 'follows its user' : 'looks'
    return [isAnew, this.#judge.filledIn.answers, role]
  }

  /** Before an agent looks, and before what may change the page without being an input. */
  async holdOnce(): Promise<void> {
    if (this.#owner !== 'agent') await this.hold()
  }

  /** A page that another has opened is whose that one is. */
  async follow(opener: SubmissionGuard): Promise<void> {
    this.#openedBy = opener
    this.#tied = opener.#tied.add(this)
    this.#judge.filledIn = opener.#judge.filledIn
    this.#hand = opener.#hand
    this.missed = opener.missed
    if (opener.#owner === 'user') return
    this.#judge.follow(opener.#judge)
    const isOver = opener.#owner === 'nobody'
    await this.hold()
    // What is chosen in a window that a field has opened fills in that field.
    if (opener.#step === 'filling') await this.beginStep(true)
    if (isOver) this.release()
  }

  /** Whether an address takes along what was filled in here. */
  carries(url: string): boolean {
    return this.#judge.filledIn.isCarriedBy(url)
  }

  /** Whether an agent has written that address into the page. */
  hasTyped(url: string): boolean {
    return this.#judge.filledIn.names(url)
  }

  /**
   * A step of the agent's begins. What follows from filling in a control is the site's to keep, also where
   * it takes several presses; should the first be on a button that ends something, it is none.
   */
  async beginStep(isFilling: boolean): Promise<void> {
    await this.holdOnce()
    this.#usedUntil = 0
    if (isFilling) this.#hand.noteAgents()
    this.#step = isFilling ? 'filling' : 'other'
    this.#forget()
    if (isFilling) this.#noteDeed({ kind: 'filling', caption: '' })
    await this.#frames.ask('begin', isFilling)
  }

  /** Answers why the step came to nothing, when the rest is left to the user, and what the page said. */
  async endStep(): Promise<{ refusal: string; notice: string }> {
    // What a last press sends is on its way.
    if (this.#judge.now.mayBeLast) await sleep(SENDS_WITHIN)
    const refusal = await this.#findRefusal()
    this.#step = 'none'
    this.#frames.tell('rest')
    return { refusal, notice: this.#notice }
  }

  #forget(): void {
    this.#question = ''
    this.#notice = ''
    this.#withheld = ''
    this.awaited.forget()
  }

  async during<Result>(act: () => Promise<Result>): Promise<Result> {
    this.#acting += 1
    this.noteAct()
    const isAlone = this.#step === 'none'
    if (isAlone) this.#forget()
    const [outcome] = await Promise.allSettled([this.#begin().then(act)])
    // After a stop nobody has to be told.
    const isTold = isAlone && this.isActing
    const refusal = isTold ? await this.#findRefusal() : ''
    this.#acting = Math.max(0, this.#acting - 1)
    this.#hand.noteAgents()
    if (isAlone) this.#frames.tell('rest')
    if (refusal) throw new Error(`Error: ${refusal}`)
    if (isTold && this.#notice) throw new SaidByPage(this.#notice)
    if (outcome.status === 'rejected') throw outcome.reason
    return outcome.value
  }

  /** What the page sends from now on is the agent's doing, also where that is no input. */
  noteAct(): void {
    if (this.#passage?.isOver) this.#shut(this.#passage)
    this.#usedUntil = 0
    this.#hand.noteAgents()
  }

  /**
   * The one way past this guard: `act` does for its user what they have agreed to elsewhere. Whatever becomes
   * of that, the way is closed behind it. Only an application that is out may bring more along, until the
   * agent does something else.
   */
  async letOut<Result>(
    errand: Errand,
    act: (passage: Passage) => Promise<Result>,
  ): Promise<Result> {
    await this.hold()
    const passage = new Passage(errand)
    this.#passage = passage
    try {
      await this.#frames.ask('pass', errand.kind)
      return await act(passage)
    } finally {
      passage.isOver = true
      if (passage.sent !== 'yes') this.#shut(passage)
      // Where all stands as it did, the site has taken nothing.
      const isInDoubt = passage.sent === 'unclear' && !passage.hasLeft && !this.page.destroyed
      if (isInDoubt && !(await this.#frames.isTrue('hasMovedOn'))) passage.sent = 'no'
    }
  }

  #shut(passage: Passage): void {
    passage.isShut = true
    if (this.#passage !== passage) return
    this.#passage = null
    this.#frames.tell('pass', '')
  }

  async #begin(): Promise<void> {
    await this.page.debugger.send('Page.enable').catch(() => {})
    // The user may have taken over meanwhile.
    if (this.isActing) await this.hold()
  }

  async #findRefusal(): Promise<string> {
    const reason = await this.#frames.reason('refusal')
    if (reason === SENDING_IS_USERS) this.awaited.expect(this.#judge.now.caption)
    if (reason) return reason === SENDING_IS_USERS ? leaveTo(this.#judge.now.caption) : reason
    await Promise.allSettled(this.#judging)
    if (this.#question || !this.#withheld) return this.#question
    // What a press also sent may have been a count of clicks.
    const isVoid =
      (await this.#frames.isTrue('hasMovedOn')) ||
      (this.#step === 'filling' && (await this.#frames.isTrue('isEndingGone')))
    return isVoid ? '' : this.#withheld
  }

  /** Who its user is, or what they have just been sent. */
  asksForSecret(): Promise<boolean> {
    return this.#frames.isTrue('asksForSecret')
  }

  /** Whether the page has answered the last press without sending anything for it. */
  hasRefused(): Promise<boolean> {
    return this.#frames.isTrue('hasRefused')
  }

  /** Why nothing is typed where the page has its keyboard now. */
  async assertMayType(): Promise<void> {
    const reason = await this.#frames.reason('whyNotType')
    if (reason) throw new Error(`Error: ${reason}`)
  }

  /** Takes a picture on which no secret is to be seen. */
  async unseen<Picture>(take: () => Promise<Picture>): Promise<Picture> {
    await this.holdOnce()
    await this.#frames.ask('cover', this.secrets.texts)
    return take().finally(() => this.#frames.tell('uncover'))
  }

  /** Notes in the agent's way what the page's user has filled in. */
  lookBy(world: string, look: string): Promise<void> {
    return this.#frames.lookBy(world, look)
  }

  /** Addresses that the page itself leads to. */
  links(): Promise<string[]> {
    return this.#frames.links()
  }

  /** What an agent has typed is known although a page forgets it before it is sent. */
  note(text: string): void {
    this.#judge.filledIn.noteTyped(text)
  }

  /** The run is over: the page sends nothing by itself, and whatever the user likes. */
  release(): void {
    if (this.#owner !== 'agent') return
    this.#owner = 'nobody'
    if (this.#passage) this.#shut(this.#passage)
    this.#step = 'none'
    if (this.isActing) this.#cutOff()
    this.#leave()
  }

  #leave(): void {
    this.#frames.tell('leave', this.#hand.isAgentsNow)
  }

  /** An input may still wait until the user's fingers rest. With its connection cut it is never sent. */
  #cutOff(): void {
    this.#acting = 0
    this.#hand.noteAgents()
    const { destroyed, debugger: link } = this.page
    link.detach()
    if (!destroyed) link.attach('1.3')
  }

  /** A login in a window goes on in the page that has opened it. */
  #free(isWithOpener: boolean): void {
    if (this.#owner === 'user') return
    this.#owner = 'user'
    this.#frames.tell('free')
    if (isWithOpener && this.#openedBy) this.#openedBy.#free(false)
  }

  #noteDeed(deed: Deed): void {
    for (const one of this.#tied) one.#judge.now.note(deed)
  }

  #noteSaid(text: string): void {
    // Between an agent's own steps, what a site says to a code is for its next turn.
    const isMissed = this.#passage?.errand.kind === 'code' && !this.isActing
    if (this.#owner !== 'agent' || isMissed) this.missed.noteSaid(this.secrets.hideIn(text))
  }

  #hear(text: string): void {
    const [kind = ''] = text.split(' ', 1)
    const rest = text.slice(kind.length + 1)
    if (kind === 'secret') this.secrets.add(rest)
    if (kind === 'taken') this.missed.noteTouch()
    if (kind === 'taken' && this.#owner === 'nobody') this.#free(rest === 'with opener')
    if (kind === 'new') this.#welcome(rest === 'page')
    if (kind === 'deed') this.#noteDeed(Deed.parse(JSON.parse(rest)))
    if (kind === 'filled') this.#judge.now.isFilledIn = rest === 'in'
    if (kind === 'pressed') this.#notePress()
    if (kind === 'hand') this.#noteHand()
    if (kind === 'clicked') this.ownSending.notePress(rest === 'end')
    if (kind === 'named') this.awaited.noteClick(rest)
    if (kind === 'typed') this.ownSending.noteTyping()
    if (kind === 'typed' || kind === 'clicked') this.awaited.noteTouch(kind === 'typed')
    if (kind === 'messaged') this.ownSending.noteMessage()
    if (kind === 'submits') this.awaited.notePress(rest)
    if (kind === 'form') this.missed.noteForm(this.secrets.hideFrom(JSON.parse(rest)))
    if (kind === 'heard') this.#noteSaid(rest)
    if (kind === 'shown') this.awaited.noteDocument(rest === 'secret')
    if (kind === 'sent') this.#passage?.noteSent(rest === 'yes' ? 'yes' : 'unclear')
    if (kind === 'used') this.#usedUntil = performance.now() + FOLLOWS_MS
  }

  /** A document that came after the page was taken. */
  #welcome(isPage: boolean): void {
    if (isPage) {
      this.ownSending.noteDocument()
      this.#judge.deeds.turn(['', 'about:blank'].includes(this.page.url))
      this.#withheld = ''
      if (this.#passage?.isPressed) this.#passage.hasLeft = true
    }
    // Only a document that knows of it tells when its user comes.
    if (this.#owner === 'nobody') this.#leave()
    if (this.#owner !== 'agent') return
    this.#frames.tell('hold', ...this.#holding(true))
    if (this.#step === 'filling') this.#frames.tell('begin', true)
    if (this.#passage) this.#frames.tell('pass', this.#passage.errand.kind)
  }

  /** The page's user presses, perhaps while an agent looks. */
  #noteHand(): void {
    const isUsers = !this.isActing && this.#hand.noteUsers()
    if (this.#owner !== 'agent') return
    if (isUsers) this.missed.noteTouch()
    // A page that was too busy to hear of the agent knows nothing of what was pressed.
    else this.#noteDeed({ kind: 'ending', caption: '' })
  }

  /** The press after the approved one is a press like any other. */
  #notePress(): void {
    if (this.#passage?.errand.kind !== 'application') return
    if (this.#passage.isPressed) this.#passage = null
    else this.#passage.isPressed = true
  }

  #lend(): () => void {
    if (this.#owner === 'user' || this.isActing) return () => {}
    this.#lent += 1
    this.#frames.tell('lend', true)
    return () => {
      this.#lent -= 1
      if (this.#lent === 0) this.#frames.tell('lend', false)
    }
  }

  async #mayLeave(request: PageRequest): Promise<boolean> {
    // A form may ask for a window of its own.
    const passage = this.#passage ?? (this.#openedBy ?? this).#passage
    if (passage?.lets(request, this.#judge)) return true
    if (this.#isUsers()) this.ownSending.noteRequest(request, [...this.#judge.filledIn.values])
    if (this.#isUsers()) return true
    const judges = this.#others.map((one) => one.#judge)
    const verdict = await this.#judge.judge(request, judges)
    if (verdict === 'harmless') {
      if (isWrite(request)) this.ownSending.noteKept(request)
      return true
    }
    if (verdict === 'away') {
      this.#withheld ||= leadsAway(new URL(request.url).host, this.#judge.now.caption)
    }
    if (!this.isActing) await sleep(NEWS_MS)
    // Read anew: the user may have come meanwhile.
    if (this.#isUsers()) return true
    const isHeard = this.isActing || this.#step !== 'none'
    if (!isHeard && !request.isAside && maySend(request, 'leading on', [])) this.onKept()
    const { caption, kind } = this.#judge.now
    // Such a request may be the site's own count of clicks, of which an agent need not hear.
    if (!request.isAside) this.#withheld ||= leaveTo(caption)
    if (request.isForm && LEADS_ON.includes(kind)) this.awaited.expect(caption)
    return false
  }

  #isUsers(): boolean {
    if (this.#owner === 'user') return true
    const isLent = this.#lent > 0 || performance.now() < this.#usedUntil
    return !this.isActing && (isLent || this.#hand.isUsers)
  }

  /** A page stands still until its dialog is answered. What it asks is for the user to decide. */
  #answerDialog({ type, message }: z.infer<typeof Dialog>): void {
    if (type === 'beforeunload') return
    const isAgreed = type === 'confirm' && this.#passage?.isPressed === true
    const isNotice = type === 'alert'
    if (isNotice) this.#notice ||= message
    else if (!isAgreed) this.#question ||= `网页询问「${message}」，请由用户决定`
    const accept = isAgreed || isNotice
    this.page.debugger.send('Page.handleJavaScriptDialog', { accept }).catch(() => {})
  }
}
