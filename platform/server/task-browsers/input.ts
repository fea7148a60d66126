import type { Session } from '@/platform/chromium/protocol'
import type { PageInputAction } from '@/web/model/browsers/page-input'
import type { TaskBrowser } from './browser'

const NAVIGATION_MS = 20_000
/** Two presses at one place within this time are a double click. */
const DOUBLE_CLICK_MS = 500
/** A hand trembles. */
const SAME_PLACE = 4

type Pointer = Extract<PageInputAction, { type: 'pointer' }>
type Button = Pointer['button']
interface Point {
  x: number
  y: number
}

const buttonBits: Record<Button, number> = { left: 1, right: 2 }
/** Far enough from everything that a release there clicks nothing. */
const NOWHERE = { x: -100, y: -100 }

/** Sends text as a keyboard does where a key has it, so that pages which listen to keys hear it. */
function typeText(page: Session, text: string): Promise<unknown> {
  if (!/^[\x20-\x7e]$/.test(text)) return page.send('Input.insertText', { text })
  const letter = /^[a-z]$/i.test(text)
  const digit = /^\d$/.test(text)
  const key = {
    key: text,
    code: letter ? `Key${text.toUpperCase()}` : digit ? `Digit${text}` : '',
    windowsVirtualKeyCode: letter || digit || text === ' ' ? text.toUpperCase().charCodeAt(0) : 0,
  }
  return Promise.all([
    page.send('Input.dispatchKeyEvent', { type: 'keyDown', text, ...key }),
    page.send('Input.dispatchKeyEvent', { type: 'keyUp', ...key }),
  ])
}

function pressKey(
  page: Session,
  { key, code = '', keyCode, modifiers }: Extract<PageInputAction, { type: 'key' }>,
): Promise<unknown> {
  const event = { key, code, windowsVirtualKeyCode: keyCode, modifiers }
  const down = key === 'Enter' ? { type: 'keyDown', text: '\r' } : { type: 'rawKeyDown' }
  return Promise.all([
    page.send('Input.dispatchKeyEvent', { ...down, ...event }),
    page.send('Input.dispatchKeyEvent', { type: 'keyUp', ...event }),
  ])
}

/** Says to the user why an act had no effect. */
export class CannotAct extends Error {}

type Acts = {
  [Type in PageInputAction['type']]: (
    action: Extract<PageInputAction, { type: Type }>,
    page: Session,
  ) => Promise<unknown>
}

const SENDS_AGAIN =
  '这个页面是提交表单后打开的，刷新可能会再提交一次，所以没有刷新。需要时请从网址重新打开'

/** One person's mouse and keyboard on a browser. Commands leave in the order in which they came. */
export class Hands {
  #pressed: { gestureId: string; button: Button; page: Session } | null = null
  #lastPress = { at: 0, x: 0, y: 0, count: 0 }

  /** Each answers false when it had no effect. */
  readonly #acts: Acts = {
    click: ({ button, ...point }, page) => {
      const at = this.#at(point)
      return Promise.all([
        this.#mouse(page, 'mouseMoved', at),
        this.#press(page, at, button),
        this.#release(page, at, button),
      ])
    },
    move: (point, page) => this.#mouse(page, 'mouseMoved', this.#at(point)),
    pointer: (action, page) => this.#point(page, action),
    wheel: ({ deltaX, deltaY, ...point }, page) =>
      this.#mouse(page, 'mouseWheel', this.#at(point), { deltaX, deltaY }),
    text: ({ text }, page) => typeText(page, text),
    key: (action, page) => pressKey(page, action),
    navigate: async ({ url }, page) => {
      const arrived = this.browser.front.nextDocument(NAVIGATION_MS)
      this.browser.front.usersWay = url
      const { errorText, loaderId } = await page.send('Page.navigate', { url })
      if (errorText) throw new CannotAct('这个网址打不开，请检查后重试')
      // A place within the same document brings no other.
      return loaderId === undefined || arrived
    },
    back: () => this.#goBack(),
    reload: async (_, page) => {
      if (this.browser.front.isSent) throw new CannotAct(SENDS_AGAIN)
      const arrived = this.browser.front.nextDocument(NAVIGATION_MS)
      this.browser.front.usersWay = this.browser.front.url
      await page.send('Page.reload')
      return arrived
    },
    selectTab: async ({ index }) => {
      const tab = this.browser.tabs[index]
      if (tab) this.browser.bringToFront(tab)
      return tab !== undefined
    },
    resize: ({ width, height, zoom }) => {
      const size = { width: Math.round(width / zoom), height: Math.round(height / zoom) }
      return this.browser.resize(size, { width, height, zoom })
    },
    setSize: ({ width, height }) => this.browser.resize({ width, height }),
  }

  constructor(readonly browser: TaskBrowser) {}

  /** Answers whether it took effect; throws `CannotAct` when it could not. */
  act(action: PageInputAction): Promise<boolean> {
    const step = this.#stepOf(action)
    return step === null ? this.#do(action) : this.browser.act('user', step, () => this.#do(action))
  }

  /** What a replay tells of it: a press and its release are one step, a pointer on its way is none. */
  #stepOf(action: PageInputAction): string | null {
    if (action.type === 'move') return null
    if (action.type !== 'pointer') return action.type
    if (action.phase !== 'up' || this.#pressed?.gestureId !== action.gestureId) return null
    return this.#isNearLastPress(this.#at(action)) ? 'click' : 'pointer:move'
  }

  async #do(action: PageInputAction): Promise<boolean> {
    const act = this.#acts[action.type] as (one: typeof action, page: Session) => Promise<unknown>
    return (await act(action, this.browser.front.page)) !== false
  }

  /** Lets go of a button whose release will never come. */
  letGo(): void {
    const pressed = this.#pressed
    this.#pressed = null
    if (pressed) this.#abandon(pressed.page, pressed.button).catch(() => {})
  }

  async #goBack(): Promise<boolean> {
    const { front } = this.browser
    const history = await front.page.send('Page.getNavigationHistory')
    const { currentIndex, entries } = history as {
      currentIndex: number
      entries: { id: number; url: string }[]
    }
    const before = entries[currentIndex - 1]
    // The first entry is the empty page that every tab begins with.
    if (!before || currentIndex < 2) return false
    const arrived = front.nextDocument(1500)
    front.usersWay = before.url
    await front.page.send('Page.navigateToHistoryEntry', { entryId: before.id })
    // A step within one document brings no other.
    await arrived
    return true
  }

  async #point(page: Session, { phase, gestureId, button, ...point }: Pointer): Promise<boolean> {
    const at = this.#at(point)
    if (phase === 'down') {
      this.letGo()
      this.#pressed = { gestureId, button, page }
      await Promise.all([this.#mouse(page, 'mouseMoved', at), this.#press(page, at, button)])
      return true
    }
    const pressed = this.#pressed
    if (pressed?.gestureId !== gestureId) return false
    if (phase === 'move') {
      const buttons = buttonBits[pressed.button]
      await this.#mouse(pressed.page, 'mouseMoved', at, { button: pressed.button, buttons })
      return true
    }
    this.#pressed = null
    if (phase === 'up') await this.#release(pressed.page, at, pressed.button)
    else await this.#abandon(pressed.page, pressed.button)
    return true
  }

  #isNearLastPress({ x, y }: Point): boolean {
    return Math.hypot(x - this.#lastPress.x, y - this.#lastPress.y) <= SAME_PLACE
  }

  #press(page: Session, at: Point, button: Button) {
    const now = Date.now()
    const last = this.#lastPress
    const isSoon = now - last.at < DOUBLE_CLICK_MS
    const count = isSoon && this.#isNearLastPress(at) ? last.count + 1 : 1
    this.#lastPress = { at: now, ...at, count }
    const buttons = buttonBits[button]
    return this.#mouse(page, 'mousePressed', at, { button, buttons, clickCount: count })
  }

  #release(page: Session, at: Point, button: Button) {
    const clickCount = this.#lastPress.count
    return this.#mouse(page, 'mouseReleased', at, { button, buttons: 0, clickCount })
  }

  /** Without a move there: that would select everything on the way. */
  #abandon(page: Session, button: Button) {
    return this.#release(page, NOWHERE, button)
  }

  #mouse(page: Session, type: string, at: Point, more: Record<string, unknown> = {}) {
    return page.send('Input.dispatchMouseEvent', { type, ...at, ...more })
  }

  #at({ x, y }: Point): Point {
    const { width, height } = this.browser.size
    return { x: Math.min(x * width, width - 1), y: Math.min(y * height, height - 1) }
  }
}
