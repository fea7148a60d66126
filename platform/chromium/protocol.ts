import type { Readable, Writable } from 'node:stream'
import type { ProtocolEvents } from './protocol-events'

export type Params = Record<string, unknown>

interface Message {
  id?: number
  method: string
  params?: Params
  sessionId?: string
  result?: Params
  error?: { message: string }
}

interface Pending {
  sessionId: string
  timer: NodeJS.Timeout | undefined
  resolve(result: Params): void
  reject(error: Error): void
}

const GONE = 'The page is gone'

/** The browser itself always answers; a page that hangs or shows a question does not. */
const PAGE_PATIENCE = 30_000
/** These take as long as a script of the client's, a site or the user. */
const OPEN_ENDED = /^(Runtime\.(evaluate|callFunctionOn|awaitPromise)|Page\.(navigate|reload))$/

/** The browser's debugging protocol over its pipe: JSON messages that end with a NUL byte. */
export class Connection {
  readonly root = new Session(this)
  #sessions = new Map<string, Session>()
  #pending = new Map<number, Pending>()
  #serial = 0
  #parts: Buffer[] = []
  #ended: Error | null = null

  constructor(
    readonly output: Writable,
    input: Readable,
  ) {
    input.on('data', (data: Buffer) => this.#read(data))
    // The end of the process is reported by the process itself.
    input.on('error', () => {})
    output.on('error', () => {})
  }

  /** A session of its own on the target: what it switches on, others do not hear. */
  async attach(targetId: string): Promise<Session> {
    const { sessionId } = await this.root.send('Target.attachToTarget', {
      targetId,
      flatten: true,
    })
    const session = this.#sessions.get(sessionId as string)
    if (!session) throw new Error('The page is gone')
    return session
  }

  session(id: string): Session | undefined {
    return this.#sessions.get(id)
  }

  send(method: string, params: Params, sessionId: string, patience: number): Promise<Params> {
    if (this.#ended) return Promise.reject(this.#ended)
    const id = ++this.#serial
    return new Promise((resolve, reject) => {
      const late = { message: `The page has not answered ${method}` }
      const giveUp = () => this.#settle(id, undefined, late)
      const timer = patience < Infinity ? setTimeout(giveUp, patience).unref() : undefined
      this.#pending.set(id, { sessionId, timer, resolve, reject })
      const message = { id, method, params, ...(sessionId && { sessionId }) }
      this.output.write(`${JSON.stringify(message)}\0`)
    })
  }

  end(reason: Error): void {
    this.#ended = reason
    for (const id of this.#pending.keys()) this.#settle(id, undefined, reason)
  }

  #read(data: Buffer): void {
    let start = 0
    for (let end = data.indexOf(0); end >= 0; end = data.indexOf(0, start)) {
      this.#parts.push(data.subarray(start, end))
      const text = Buffer.concat(this.#parts).toString()
      this.#parts = []
      start = end + 1
      this.#receive(JSON.parse(text) as Message)
    }
    if (start < data.length) this.#parts.push(data.subarray(start))
  }

  #receive({ id, method, params = {}, sessionId = '', result, error }: Message): void {
    if (id !== undefined) {
      this.#settle(id, result, error)
      return
    }
    const session = sessionId ? this.#sessions.get(sessionId) : this.root
    if (method === 'Target.attachedToTarget') {
      const child = params.sessionId as string
      const { targetId } = params.targetInfo as { targetId: string }
      this.#sessions.set(child, new Session(this, child, session, targetId))
    }
    session?.receive(method, params)
    if (method === 'Inspector.targetCrashed') this.#giveUp(sessionId)
    if (method === 'Target.detachedFromTarget') {
      const gone = params.sessionId as string
      this.#giveUp(gone)
      this.#sessions.get(gone)?.receive('detached', params)
      this.#sessions.delete(gone)
    }
  }

  /** A page that is gone answers nothing any more. */
  #giveUp(sessionId: string): void {
    for (const [id, pending] of this.#pending) {
      if (pending.sessionId === sessionId) this.#settle(id, undefined, { message: GONE })
    }
  }

  #settle(id: number, result: Params = {}, error?: { message: string }): void {
    const pending = this.#pending.get(id)
    if (!pending) return
    this.#pending.delete(id)
    clearTimeout(pending.timer)
    if (error) pending.reject(new Error(error.message))
    else pending.resolve(result)
  }
}

type Listener = (params: never) => void

export class Session {
  #listeners = new Map<string, Listener[]>()
  #watchers: ((method: string, params: Params, sessionId: string) => void)[] = []

  constructor(
    readonly connection: Connection,
    readonly id = '',
    readonly parent?: Session,
    readonly targetId = '',
  ) {}

  /** Fails when the answer takes longer than `patience`. */
  send(method: string, params: Params = {}, patience = this.#patience(method)): Promise<Params> {
    return this.connection.send(method, params, this.id, patience)
  }

  #patience(method: string): number {
    return this.id === '' || OPEN_ENDED.test(method) ? Infinity : PAGE_PATIENCE
  }

  /** For commands whose failure only says that the page is gone or busy with another. */
  tell(method: string, params: Params = {}): void {
    this.send(method, params).catch(() => {})
  }

  on<Name extends keyof ProtocolEvents>(
    method: Name,
    listener: (params: ProtocolEvents[Name]) => void,
  ): () => void {
    this.#listeners.set(method, [...(this.#listeners.get(method) ?? []), listener])
    return () => {
      const left = this.#listeners.get(method)?.filter((other) => other !== listener)
      this.#listeners.set(method, left ?? [])
    }
  }

  /** Everything this session and the child sessions below it report. */
  watch(watcher: (method: string, params: Params, sessionId: string) => void): void {
    this.#watchers.push(watcher)
  }

  receive(method: string, params: Params): void {
    for (const listener of this.#listeners.get(method) ?? []) {
      isolate(() => listener(params as never))
    }
    this.#report(method, params, '')
  }

  #report(method: string, params: Params, sessionId: string): void {
    for (const watcher of this.#watchers) isolate(() => watcher(method, params, sessionId))
    if (this.parent) this.parent.#report(method, params, sessionId || this.id)
  }
}

/** A failing listener is a fault of the program, but must not cost it the messages that follow. */
function isolate(listener: () => void): void {
  try {
    listener()
  } catch (error) {
    queueMicrotask(() => {
      throw error
    })
  }
}

interface EvaluateResult {
  result?: { value?: unknown }
  exceptionDetails?: { text: string; exception?: { description?: string; value?: string } }
}

/** Runs a script in a page and awaits its value. */
export async function evaluate(
  session: Session,
  expression: string,
  options: Params = {},
  patience = Infinity,
): Promise<unknown> {
  const params = { expression, returnByValue: true, awaitPromise: true, ...options }
  const reply: EvaluateResult = await session.send('Runtime.evaluate', params, patience)
  const failure = reply.exceptionDetails
  if (!failure) return reply.result?.value
  throw new Error(failure.exception?.description ?? failure.exception?.value ?? failure.text)
}

/** Calls a function of a page: a script that was imported with `?in-page`, or what one has left there. */
export function pageCall(script: string, ...args: unknown[]): string {
  return `${script}(${args.map((arg) => JSON.stringify(arg) ?? 'undefined').join(', ')})`
}

type Functions = Record<string, (...args: never[]) => unknown>

/** Writes calls of what a script has left in a page under that name. */
export function callsOf<Offered extends Functions>(place: string) {
  return <Name extends keyof Offered & string>(name: Name, ...args: Parameters<Offered[Name]>) =>
    pageCall(`${place}.${name}`, ...args)
}
