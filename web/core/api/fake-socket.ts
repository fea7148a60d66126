/** For tests: a socket whose other end is the test. `vi.stubGlobal('WebSocket', FakeSocket)`. */
export class FakeSocket extends EventTarget {
  static readonly OPEN = 1
  static all: FakeSocket[] = []
  readyState = FakeSocket.OPEN
  sent: unknown[] = []
  /** Code and reason of the near end. */
  closedWith: unknown[] = []

  constructor(readonly address: string) {
    super()
    FakeSocket.all.push(this)
  }
  static last(): FakeSocket {
    const last = FakeSocket.all.at(-1)
    if (!last) throw new Error('No socket was opened')
    return last
  }

  send(text: string) {
    this.sent.push(JSON.parse(text))
  }
  close(...how: unknown[]) {
    this.closedWith = how
    // As in a browser, the event comes later.
    queueMicrotask(() => this.end(how.length ? 1000 : 1005))
  }

  /** The far end takes the call. */
  accept() {
    this.dispatchEvent(new Event('open'))
  }
  /** The far end speaks. */
  hear(message: object) {
    const data = message instanceof ArrayBuffer ? message : JSON.stringify(message)
    this.dispatchEvent(new MessageEvent('message', { data }))
  }
  /** The far end hangs up. */
  end(code: number) {
    this.readyState = 3
    this.dispatchEvent(Object.assign(new Event('close'), { code }))
  }
}
