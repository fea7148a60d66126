import { WORLD } from './outfit'
import type { ChromiumPage } from './page'
import { evaluate, type Session } from './protocol'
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

  constructor(
    readonly page: ChromiumPage,
    readonly services: Services,
  ) {}

  listen(session: Session, mainFrame: string): void {
    this.#session = session
    session.on('Runtime.executionContextCreated', ({ context }) => {
      if (context.name === WORLD && context.auxData?.frameId === mainFrame) {
        this.#context = context.id
      }
    })
    session.on('Runtime.executionContextsCleared', () => (this.#context = null))
    session.on('Runtime.bindingCalled', ({ payload, executionContextId }) => {
      if (!payload.startsWith('call ')) return
      void this.#answer(JSON.parse(payload.slice(5)) as CallMessage, executionContextId)
    })
  }

  push(listenerName: string, value: unknown): void {
    if (this.#context !== null) this.#deliver(this.#context, { push: listenerName, value })
  }

  /** Runs in the isolated world of the shown document, without an answer. */
  tell(expression: string): void {
    if (this.#context === null) return
    this.#session?.tell('Runtime.evaluate', { contextId: this.#context, expression, silent: true })
  }

  /** Types into the page's active field although the keyboard is elsewhere. */
  async insertText(text: string): Promise<boolean> {
    const insert = `document.execCommand('insertText', false, ${JSON.stringify(text)})`
    const expression = `document.activeElement?.localName !== 'iframe' && ${insert}`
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

  /** As a value, not as text within a script: every layer of quotes costs the client milliseconds. */
  #deliver(executionContextId: number, message: unknown): void {
    this.#session?.tell('Runtime.callFunctionOn', {
      executionContextId,
      functionDeclaration: DELIVER,
      arguments: [{ value: message }],
      silent: true,
    })
  }
}

const DELIVER = '(message) => globalThis.shellDeliver?.(JSON.stringify(message))'
