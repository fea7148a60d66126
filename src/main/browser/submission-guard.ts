import { z } from 'zod'
import type { Page } from '@/platform/shell'

const SUBMITS = '提交操作请由用户确认并手动完成'
/** A page may first check its form, then send it. */
const AFTERMATH_MS = 1000

const Dialog = z.object({ type: z.string(), message: z.string() })
const Refusal = z.object({ result: z.object({ value: z.string().nullish() }) })

/** Keeps a page from sending a form in answer to what an agent does to it. */
export class SubmissionGuard {
  /** The isolated world of the latest action, while it holds anything back. */
  #world: number | null = null
  isActing = false
  #holdsFormsUntil = 0
  #refusal: string | null = null

  constructor(readonly page: Page) {
    page.on('willNavigate', (navigation) => {
      // A script can send a form without any event for others to hear.
      if (!navigation.hasPostBody || performance.now() > this.#holdsFormsUntil) return
      navigation.prevent()
      this.#refusal = SUBMITS
    })
    page.debugger.on('message', (method, params) => {
      const isAnswer = performance.now() < this.#holdsFormsUntil
      if (method === 'Page.javascriptDialogOpening' && isAnswer) this.#decline(Dialog.parse(params))
    })
  }

  /** A page stands still until its dialog is answered. What it asks is for the user to decide. */
  #decline({ type, message }: z.infer<typeof Dialog>): void {
    if (type === 'beforeunload') return
    const isNotice = type === 'alert'
    this.#refusal ??= isNotice ? `网页提示：${message}` : `网页询问「${message}」，请由用户决定`
    this.page.debugger.send('Page.handleJavaScriptDialog', { accept: isNotice }).catch(() => {})
  }

  async during<Result>(world: number, act: () => Promise<Result>): Promise<Result> {
    this.#world = world
    this.isActing = true
    this.#refusal = null
    this.#holdsFormsUntil = Infinity
    await this.page.debugger.send('Page.enable').catch(() => {})
    // The user may have taken over meanwhile.
    if (this.isActing) await this.#tell('begin', world)
    const [outcome] = await Promise.allSettled([act()])
    const refusal = this.isActing ? await this.#end(world) : null
    if (refusal) throw new Error(`Error: ${refusal}`)
    if (outcome.status === 'rejected') throw outcome.reason
    return outcome.value
  }

  /** Answers why something was held back, if it was. */
  async #end(world: number): Promise<string | null> {
    const refusal = await this.#tell('end', world)
    // The user may have taken over meanwhile, and then nothing is held any more.
    if (!this.isActing) return null
    this.#holdsFormsUntil = performance.now() + AFTERMATH_MS
    this.isActing = false
    return refusal ?? this.#refusal
  }

  /** The user has taken over: the page sends what they like, and no input of the agent follows. */
  release(): void {
    const world = this.#world
    if (world === null) return
    this.#world = null
    this.#holdsFormsUntil = 0
    if (this.isActing) this.#cutOff()
    void this.#free(world)
  }

  /** The agent's own tools may have ended the connection before; unheard, the page would go on refusing. */
  async #free(world: number): Promise<void> {
    const { destroyed, debugger: link } = this.page
    if (!destroyed && !link.attached) link.attach('1.3')
    await this.#tell('release', world)
  }

  /** An input may still wait until the user's fingers rest. With its connection cut it is never sent. */
  #cutOff(): void {
    this.isActing = false
    const { destroyed, debugger: link } = this.page
    link.detach()
    if (!destroyed) link.attach('1.3')
  }

  /** Goes past the run's lease, for what was begun has to end. */
  async #tell(what: 'begin' | 'end' | 'release', contextId: number): Promise<string | null> {
    const { destroyed, debugger: link } = this.page
    if (destroyed || !link.attached) return null
    const expression = `agentHands.${what}()`
    try {
      const reply = await link.send('Runtime.evaluate', { expression, contextId })
      return Refusal.parse(reply).result.value ?? null
    } catch {
      // The page has gone elsewhere, and its scripts with it.
      return null
    }
  }
}
