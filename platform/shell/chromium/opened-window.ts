import type { PageAttendance } from '@/platform/chromium/attendance'
import type { NewWindowRequest, OpenedWindow } from '@/platform/shell/port'
import type { Home } from './frame'
import type { HostEvent } from './host-page'

/** A form's new window is reported right after its submission, and so is one whose address is told before. */
const FOLLOWS_MS = 500
/** As long browsers let a page open a window for one press of the user. */
const PRESS_MS = 5000

export const BLANK = 'about:blank'

interface WindowParts {
  /** Of the opener, which the window can't leave. */
  home: Home
  /** Judges what the window sends while it is empty. */
  opener: PageAttendance
  /** What the host page knows it by. */
  offer: number
  targetId: string
}

/**
 * A window that a page has opened. It is there before its address: until it is admitted, the page behind
 * it can be dressed, and the browser keeps what leads it anywhere.
 */
export class ChromiumOpenedWindow implements OpenedWindow {
  isTaken = false
  isAdmitted = false
  /** Its opener wants it to be seen. */
  onCall = () => {}

  constructor(readonly parts: WindowParts) {}
}

interface OpenerParts {
  attendance: PageAttendance
  home: () => Home | null
  hasFrame: (id: string) => boolean
  /** As the client writes the address. */
  named: (url: string) => string
}

type Reported = Extract<HostEvent, { kind: 'newWindow' }>

/** The windows that a page opens: whoever shows one takes it, and the others are given up. */
export class OpenedWindows {
  ask: (request: NewWindowRequest) => void = () => {}
  #pressedAt = -Infinity
  #postAt = -Infinity
  #told = { url: '', at: -Infinity }
  readonly #byName = new Map<string, ChromiumOpenedWindow>()
  #last: ChromiumOpenedWindow | null = null

  constructor(readonly parts: OpenerParts) {}

  notePress(): void {
    this.#pressedAt = performance.now()
  }

  notePost(): void {
    this.#postAt = performance.now()
  }

  /** The address of a window that begins empty. */
  noteAddress(url: string): void {
    this.#told = { url, at: performance.now() }
  }

  /** Without a name it is the last one. */
  call(name: string): void {
    const window = name ? this.#byName.get(name) : this.#last
    window?.onCall()
  }

  async onReport(reported: Reported): Promise<void> {
    const home = this.parts.home()
    if (!home) return
    const { name, offer } = reported
    const asked = this.#take(reported.url)
    const window = this.#hold(home, reported)
    if (asked && (await this.parts.attendance.mayOpen(asked.url, asked.hasPostBody))) {
      const url = this.parts.named(asked.url)
      this.ask({ ...asked, url, ...(window && { window }) })
    }
    if (window?.isTaken) this.#byName.set(name, (this.#last = window))
    else await home.host.call('discardWindow', offer).catch(() => {})
  }

  /** One press opens one window. */
  #take(address: string): Pick<NewWindowRequest, 'url' | 'hasPostBody'> | null {
    const now = performance.now()
    const isWanted = now - this.#pressedAt < PRESS_MS
    const hasPostBody = now - this.#postAt < FOLLOWS_MS
    const isTold = address === BLANK && now - this.#told.at < FOLLOWS_MS
    const url = isTold ? this.#told.url : address
    this.#pressedAt = this.#postAt = this.#told.at = -Infinity
    return isWanted ? { url, hasPostBody } : null
  }

  /** One that doesn't begin empty can't be dressed in time. */
  #hold(home: Home, { url, offer }: Reported): ChromiumOpenedWindow | null {
    const targetId = home.engine.takeOpened(this.parts.hasFrame)
    if (targetId === undefined || url !== BLANK) return null
    return new ChromiumOpenedWindow({ home, opener: this.parts.attendance, offer, targetId })
  }
}
