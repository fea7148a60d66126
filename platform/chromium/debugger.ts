import { Emitter } from './events'
import type { DebuggerEvents, PageDebugger } from './page-access'
import type { Params, Session } from './protocol'

export interface DebuggerParts {
  /** A new session on the page, beside the host's own. */
  open: () => Promise<Session>
  reload: () => Promise<void>
  /** Sends an input without taking the keyboard from the user. */
  drive: (input: InputCommand) => Promise<Params>
  /** Sends what asks for a picture of the page, although others may cover it. */
  photograph: (send: () => Promise<Params>) => Promise<Params>
  /** The page has been sent an input. */
  used: () => void
}

export interface InputCommand {
  needsFocus: boolean
  /** The text, when the input is nothing but text for the page itself. */
  text: string | undefined
  /** What the page hears of a pressed key; null when that cannot be told. */
  key: string | null
  send: () => Promise<Params>
}

const KEY_INPUT = new Set(['Input.dispatchKeyEvent', 'Input.insertText', 'Input.imeSetComposition'])

export class ChromiumDebugger extends Emitter<DebuggerEvents> implements PageDebugger {
  #session: Promise<Session> | null = null

  constructor(readonly parts: DebuggerParts) {
    super()
  }

  get attached(): boolean {
    return this.#session !== null
  }

  attach(): void {
    if (this.#session) throw new Error('The debugger is already attached')
    const opening = this.parts.open()
    this.#session = opening
    this.#listen(opening).catch(() => this.#end('', 'target closed'))
  }

  async #listen(opening: Promise<Session>): Promise<void> {
    const session = await opening
    session.watch((method, params, sessionId) => {
      if (this.#session !== opening) return
      if (method === 'detached') this.#end(sessionId, 'target closed')
      else this.emit('message', method, params, sessionId)
    })
  }

  detach(): void {
    const session = this.#session
    if (!session) return
    this.#end('', 'detached by the client')
    session.then(
      ({ id, connection }) => connection.root.tell('Target.detachFromTarget', { sessionId: id }),
      () => {},
    )
  }

  async send(method: string, params: Params = {}, sessionId = ''): Promise<Params> {
    const own = await this.#session
    if (!own) throw new Error('The debugger is not attached')
    const session = sessionId ? own.connection.session(sessionId) : own
    if (!session || !isWithin(session, own)) throw new Error('The session is not of this page')
    if (method === 'Page.reload') {
      await this.parts.reload()
      return {}
    }
    const send = () => this.#orEnd(session.send(method, params))
    if (method === 'Page.captureScreenshot') return this.parts.photograph(send)
    if (method.startsWith('Input.')) this.parts.used()
    const needsFocus = KEY_INPUT.has(method)
    const takesFocus = params.type === 'mousePressed' || params.type === 'touchStart'
    if (!needsFocus && !takesFocus) return send()
    const isText = method === 'Input.insertText' && session === own
    const text = isText ? String(params.text) : undefined
    const isKey = method === 'Input.dispatchKeyEvent'
    const key = isKey ? ((params.key as string | undefined) ?? null) : ''
    return this.parts.drive({ needsFocus, send, text, key })
  }

  /** The browser leaves what was asked in a session unanswered when that ends. */
  #orEnd(answer: Promise<Params>): Promise<Params> {
    return new Promise((resolve, reject) => {
      const remove = this.on('detached', () => reject(new Error('The debugger was detached')))
      answer.then(resolve, reject).finally(remove)
    })
  }

  #end(sessionId: string, reason: string): void {
    if (sessionId || !this.#session) return
    this.#session = null
    this.emit('detached', reason)
  }
}

function isWithin(session: Session, ancestor: Session): boolean {
  for (let at: Session | undefined = session; at; at = at.parent) if (at === ancestor) return true
  return false
}
