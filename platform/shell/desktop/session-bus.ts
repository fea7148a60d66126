import type { EventEmitter } from 'node:events'
import { interface as service, Message, type MessageBus, sessionBus } from '@jellybrick/dbus-next'

/** A service that hangs must not hold the client up. */
const PATIENCE_MS = 5000

export interface Address {
  destination: string
  path: string
  interface: string
}

export interface Signal {
  path: string
  member: string
  body: unknown[]
}

const BUS: Address = {
  destination: 'org.freedesktop.DBus',
  path: '/org/freedesktop/DBus',
  interface: 'org.freedesktop.DBus',
}

/** The user's desktop speaks D-Bus. Its services come and go, and some desktops lack them all. */
export class SessionBus {
  /** Whether there is a bus at all. */
  readonly #isThere: Promise<boolean>

  private constructor(readonly connection: MessageBus) {
    this.#isThere = new Promise((resolve) => {
      connection.once('connect', () => resolve(true))
      // An error that nobody hears would end the client.
      const events = connection as EventEmitter
      events.on('error', () => resolve(false))
    })
    const send = connection.send.bind(connection)
    connection.send = (message) => {
      try {
        send(message)
      } catch {
        // With the bus its listeners are gone, too.
      }
    }
  }

  /** Null where there is no session bus. */
  static async open(): Promise<SessionBus | null> {
    if (process.platform !== 'linux') return null
    const bus = new SessionBus(sessionBus())
    if (await within(PATIENCE_MS, bus.#isThere).catch(() => false)) return bus
    bus.close()
    return null
  }

  async call(
    to: Address,
    member: string,
    signature = '',
    body: unknown[] = [],
  ): Promise<unknown[]> {
    const message = new Message({ ...to, member, signature, body })
    const answer = await within(PATIENCE_MS, this.connection.call(message))
    return answer?.body ?? []
  }

  /** Tells of the signals that this service sends from now on. */
  async listen(from: Address, onSignal: (signal: Signal) => void): Promise<void> {
    this.connection.on('message', (message: Message) => {
      const { path, member, body } = message
      if (message.interface !== from.interface || !path || !member) return
      onSignal({ path, member, body })
    })
    const rule = `type='signal',sender='${from.destination}',interface='${from.interface}'`
    await this.call(BUS, 'AddMatch', 's', [rule])
  }

  /** Tells each time that the program behind this name comes, goes or is started anew. */
  async onOwner(name: string, tell: () => void): Promise<void> {
    await this.listen(BUS, ({ member, body: [changed] }) => {
      if (member === 'NameOwnerChanged' && changed === name) tell()
    })
  }

  signal(path: string, from: string, member: string, signature: string, body: unknown[]): void {
    this.connection.send(Message.newSignal(path, from, member, signature, body))
  }

  close(): void {
    this.connection.disconnect()
  }
}

/** What the library takes for a promise of an answer may never settle. */
async function within<Value>(time: number, answer: Promise<Value>): Promise<Value> {
  let timer: NodeJS.Timeout | undefined
  const late = new Promise<never>((_resolve, reject) => {
    timer = setTimeout(() => reject(new Error('The desktop does not answer')), time)
  })
  try {
    return await Promise.race([answer, late])
  } finally {
    clearTimeout(timer)
  }
}

/** An object that others on the bus may call; its class declares how with `configureMembers`. */
export class Service extends service.Interface {
  constructor(name: string) {
    super(name)
    // The library gives each instance empty fields, which hide what its class declares.
    for (const field of ['$properties', '$methods', '$signals'] as const) delete this[field]
  }
}
