import { WORLD } from '@/platform/chromium/attendance'
import { evaluate, type Session } from '@/platform/chromium/protocol'
import type { ChromiumPage } from './page'
import type { Services } from './services'

interface CallMessage {
  id: number
  method: string
  args: unknown[]
}

/** The client's end of a page's bridge: answers its calls and delivers what is pushed to it. */
export class BridgeEnd {
  #session: Session | null = null
  /** The isolated world of the document that is shown now. */
  #context: number | null = null
  /** What that document was pushed last. */
  #pushed = ''

  constructor(
    readonly page: ChromiumPage,
    readonly services: Services,
  ) {}

  listen(session: Session, mainFrame: string): void {
    this.#session = session
    session.on('Runtime.executionContextCreated', ({ context }) => {
      if (context.name === WORLD && context.auxData?.frameId === mainFrame) {
        this.#context = context.id
        this.#pushed = ''
      }
    })
    session.on('Runtime.executionContextsCleared', () => (this.#context = null))
    session.on('Runtime.bindingCalled', ({ payload, executionContextId }) => {
      if (!payload.startsWith('call ')) return
      void this.#answer(JSON.parse(payload.slice(5)) as CallMessage, executionContextId)
    })
  }

  /**
   * A page is pushed its whole state several times a second, most of it as before: only what follows
   * the first difference travels. Quoting and reading all of it would hold up the client and typing.
   */
  push(listenerName: string, value: unknown): void {
    if (this.#context === null) return
    const text = JSON.stringify({ push: listenerName, value })
    const kept = commonStart(this.#pushed, text)
    this.#pushed = text
    this.#call(this.#context, PUSH, kept, text.slice(kept))
  }

  /** Runs in the isolated world of the shown document, without an answer. */
  tell(expression: string): void {
    if (this.#context === null) return
    this.#session?.tell('Runtime.evaluate', { contextId: this.#context, expression, silent: true })
  }

  /** Settles when the script has run; a page that goes away meanwhile needs none. */
  async ask(expression: string): Promise<void> {
    if (!this.#session || this.#context === null) return
    await evaluate(this.#session, expression, { contextId: this.#context }).catch(() => {})
  }

  /** Types into the page's active field although the keyboard is elsewhere. */
  async insertText(text: string): Promise<boolean> {
    const expression = `(${TYPE})(${JSON.stringify(text)})`
    const session = this.#session
    if (!session || this.#context === null) return false
    return (await evaluate(session, expression, { contextId: this.#context })) === true
  }

  async #answer({ id, method, args }: CallMessage, context: number): Promise<void> {
    const { page } = this
    // The bridge exists in main frames alone.
    const call = { method, args, page, mainFrame: true, frameUrl: page.url }
    try {
      const value = await this.services.answer(page.bridge?.name ?? '', call)
      this.#deliver(context, { id, value })
    } catch (error) {
      this.#deliver(context, { id, error: error instanceof Error ? error.message : String(error) })
    }
  }

  #deliver(contextId: number, message: unknown): void {
    this.#call(contextId, DELIVER, message)
  }

  /** Passes values, not text within a script: each layer of quotes costs the client milliseconds. */
  #call(executionContextId: number, functionDeclaration: string, ...values: unknown[]): void {
    this.#session?.tell('Runtime.callFunctionOn', {
      executionContextId,
      functionDeclaration,
      arguments: values.map((value) => ({ value })),
      silent: true,
    })
  }
}

/** Frames of the same site are open to it; in any other the browser's own keyboard has to do. */
const TYPE = `(text) => {
  let at = document
  while (at.activeElement?.contentDocument) at = at.activeElement.contentDocument
  return !/^i?frame$/.test(at.activeElement?.localName) && at.execCommand('insertText', false, text)
}`
const DELIVER = '(message) => globalThis.shellDeliver?.(JSON.stringify(message))'
const PUSH = `(kept, rest) => {
  globalThis.shellPushed = (globalThis.shellPushed ?? '').slice(0, kept) + rest
  globalThis.shellDeliver?.(globalThis.shellPushed)
}`

/** How many characters two texts have in common at their start. */
function commonStart(a: string, b: string): number {
  const end = Math.min(a.length, b.length)
  let at = 0
  while (at < end && a.charCodeAt(at) === b.charCodeAt(at)) at += 1
  return at
}
