import { setTimeout as sleep } from 'node:timers/promises'
import type { TaskBrowser } from '@/platform/server/task-browsers/browser'
import { CannotAct, Hands } from '@/platform/server/task-browsers/input'
import type { DomInputAction } from '@/web/model/browsers/dom-input'
import { pageChangedText } from '@/web/model/browsers/page-input'
import type { MirroredAct } from './page-line'

const FEW_LETTERS = /^[\x20-\x7e]{2,12}$/
const BETWEEN_LETTERS_MS = 10

interface Point {
  x: number
  y: number
}
type Ask = (name: MirroredAct, action: DomInputAction) => Promise<unknown>
type Pointer = Extract<DomInputAction, { type: 'pointer' }>

const keys = {
  Tab: { key: 'Tab', keyCode: 9, modifiers: 0 },
  'Shift+Tab': { key: 'Tab', keyCode: 9, modifiers: 8 },
  Enter: { key: 'Enter', keyCode: 13, modifiers: 0 },
  Escape: { key: 'Escape', keyCode: 27, modifiers: 0 },
  ArrowUp: { key: 'ArrowUp', keyCode: 38, modifiers: 0 },
  ArrowDown: { key: 'ArrowDown', keyCode: 40, modifiers: 0 },
  Delete: { key: 'Delete', keyCode: 46, modifiers: 0 },
}

type Acts = {
  [Type in DomInputAction['type']]: (
    action: Extract<DomInputAction, { type: Type }>,
  ) => Promise<unknown>
}

/** One person's mouse and keyboard on the elements of a page, wherever they lie just then. */
export class NodeHands {
  readonly #hands: Hands
  /** From where the present drag tells its points. */
  #corner: Point = { x: 0, y: 0 }

  readonly #acts: Acts = {
    click: async (action) => this.#click(await this.#find('click', action)),
    check: async (action) => this.#click(await this.#find('check', action)),
    select: (action) => this.browser.act('user', 'select', () => this.#find('select', action)),
    input: async (action) => {
      const change = (await this.#find('input', action)) as {
        text: string
        removes: boolean
      } | null
      if (change?.text) await this.#type(change.text)
      else if (change?.removes) await this.#press('Delete')
      // The last letter may have led to another page.
      await this.ask('correct', action).catch(() => {})
    },
    key: async (action) => {
      await this.#find('key', action)
      await this.#press(action.key)
    },
    scroll: (action) => this.#find('scroll', action),
    frameWheel: async (action) => {
      const corner = (await this.#find('corner', action)) as Point
      const { deltaX, deltaY } = action
      await this.#hands.act({ type: 'wheel', ...this.#at(action, corner), deltaX, deltaY })
    },
    pointer: (action) => this.#drag(action),
  }

  constructor(
    readonly browser: TaskBrowser,
    readonly ask: Ask,
  ) {
    this.#hands = new Hands(browser)
  }

  async act(action: DomInputAction): Promise<void> {
    await (this.#acts[action.type] as (one: typeof action) => Promise<unknown>)(action)
  }

  /** Lets go of a button whose release will never come. */
  letGo(): void {
    this.#hands.letGo()
  }

  async #find(name: MirroredAct, action: DomInputAction): Promise<unknown> {
    try {
      return await this.ask(name, action)
    } catch {
      throw new CannotAct(pageChangedText)
    }
  }

  #at({ x, y }: Point, corner: Point = { x: 0, y: 0 }): Point {
    const { width, height } = this.browser.size
    return { x: (corner.x + x) / width, y: (corner.y + y) / height }
  }

  async #click(point: unknown): Promise<void> {
    if (point) await this.#hands.act({ type: 'click', button: 'left', ...this.#at(point as Point) })
  }

  /** A few letters come one by one: after each the page may lead the keyboard on. */
  async #type(text: string): Promise<void> {
    const parts = FEW_LETTERS.test(text) ? text.split('') : [text]
    for (const [index, part] of parts.entries()) {
      if (index > 0) await sleep(BETWEEN_LETTERS_MS)
      await this.#hands.act({ type: 'text', text: part })
    }
  }

  #press(name: keyof typeof keys) {
    return this.#hands.act({ type: 'key', ...keys[name], code: keys[name].key })
  }

  async #drag(action: Pointer): Promise<void> {
    const { phase, gestureId, x = 0, y = 0, points = [] } = action
    if (phase === 'down') this.#corner = (await this.#find('corner', action)) as Point
    const path = phase === 'move' ? points : [{ x, y }]
    const steps = path.map((point) => {
      const at = this.#at(point, this.#corner)
      return this.#hands.act({ type: 'pointer', phase, gestureId, button: 'left', ...at })
    })
    await Promise.all(steps)
  }
}
