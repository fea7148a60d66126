import { setTimeout as sleep } from 'node:timers/promises'
import { z } from 'zod'
import { evaluate, pageCall } from '@/platform/chromium/protocol'
import { VisualCaptchaRegion } from '@/web/model/visual-captcha'
import type { TaskBrowser } from './browser'
import pageHands from './in-page/page-hands.js?raw'

const PageView = z.object({
  /** What the page is for, as far as an application goes. */
  place: z.enum(['login', 'verification', 'form', 'done', 'other']),
  title: z.string(),
  problem: z.string(),
  puzzle: VisualCaptchaRegion.nullable(),
  fields: z.array(
    z.object({
      label: z.string(),
      kind: z.enum(['text', 'list', 'menu', 'radio', 'date', 'calendar', 'file', 'statement']),
      option: z.string(),
      isFilled: z.boolean(),
    }),
  ),
  buttons: z.array(z.string()),
})
export type PageView = z.infer<typeof PageView>
type Field = PageView['fields'][number]

export interface Attachment {
  name: string
  type: string
  bytes: Uint8Array
}

/** What is known for a form, by the labels of its fields. An empty text leaves a field alone. */
export interface Answers {
  to: (label: string) => string
  /** For the one place where a form takes a file. */
  file: Attachment | undefined
}

const NAVIGATION_MS = 8000
const ANSWER_MS = 10_000
/** Fast enough not to wait for, slow enough to follow. */
const KEY_MS = 25
const KEYS = 20
const LONGEST_WAY_MONTHS = 36

/** What filling in a field is called in a recording. */
const acts: Record<Field['kind'], string> = {
  text: 'type',
  list: 'select',
  menu: 'select',
  radio: 'check',
  date: 'fill',
  calendar: 'select',
  file: 'upload',
  statement: 'check',
}

function isAnswered({ kind, label, option }: Field, { to, file }: Answers): boolean {
  if (kind === 'file') return file !== undefined
  const answer = to(label)
  return answer !== '' && (kind !== 'radio' || option === answer)
}

/** The agent's mouse and keyboard on a recruiting site, in front of whoever watches. */
export class SiteHands {
  constructor(
    readonly browser: TaskBrowser,
    /** Ends the work between two of its steps. */
    readonly signal: AbortSignal,
  ) {}

  async look(): Promise<PageView> {
    const { front } = this.browser
    // Half a page looks like one without a form.
    if (!front.isReady) await front.nextDocument(NAVIGATION_MS)
    return PageView.parse(await this.#ask('look'))
  }

  /** Presses the first button with the caption, or one that begins with it; false without one. */
  press(caption: string): Promise<boolean> {
    return this.browser.act('agent', 'click', () => this.#press(caption))
  }

  async #press(caption: string): Promise<boolean> {
    const { buttons } = await this.look()
    const exact = buttons.indexOf(caption)
    const at = exact < 0 ? buttons.findIndex((text) => text.startsWith(caption)) : exact
    if (at < 0) return false
    await this.#click(await this.#ask('aimAtButton', at))
    return true
  }

  /** Presses what leads to another page, and waits for it. */
  async follow(caption: string): Promise<boolean> {
    const arrived = this.browser.front.nextDocument(NAVIGATION_MS)
    return (await this.press(caption)) && arrived
  }

  /** Fills in what is still empty on this page and answered; tells how many fields that were. */
  async fill(answers: Answers): Promise<number> {
    const { fields } = await this.look()
    let filled = 0
    for (const [at, field] of fields.entries()) {
      if (field.isFilled || !isAnswered(field, answers)) continue
      const fill = () => this.#fillOne(at, field, answers)
      if (await this.browser.act('agent', acts[field.kind], fill)) filled += 1
    }
    return filled
  }

  async #fillOne(at: number, { kind, label }: Field, answers: Answers): Promise<boolean> {
    if (kind === 'file') {
      const { name, type, bytes } = answers.file!
      await this.#ask('attach', at, name, type, Buffer.from(bytes).toString('base64'))
      return true
    }
    const answer = answers.to(label)
    switch (kind) {
      case 'list':
      case 'date':
        await this.#ask('set', at, answer)
        break
      case 'statement':
        await this.#click(await this.#ask('aimAtStatement', at))
        break
      case 'calendar':
        await this.#click(await this.#ask('aimAtField', at))
        return this.#chooseDay(answer)
      default:
        await this.#click(await this.#ask('aimAtField', at))
        if (kind === 'menu') return this.#press(answer)
        if (kind === 'text') await this.#type(answer)
    }
    return true
  }

  async #type(text: string): Promise<void> {
    const letters = Array.from(text)
    const atOnce = Math.ceil(letters.length / KEYS)
    for (let from = 0; from < letters.length; from += atOnce) {
      this.signal.throwIfAborted()
      const piece = letters.slice(from, from + atOnce).join('')
      await this.browser.front.page.send('Input.insertText', { text: piece })
      await sleep(KEY_MS)
    }
  }

  async #chooseDay(day: string): Promise<boolean> {
    for (let month = 0; month < LONGEST_WAY_MONTHS; month++) {
      if (await this.#press(day)) return true
      if (!(await this.#press('下个月'))) return false
    }
    return false
  }

  async #click(point: unknown): Promise<void> {
    const { page } = this.browser.front
    const at = { ...(point as { x: number; y: number }), button: 'left', clickCount: 1 }
    await page.send('Input.dispatchMouseEvent', { type: 'mouseMoved', ...at })
    await page.send('Input.dispatchMouseEvent', { type: 'mousePressed', ...at })
    await page.send('Input.dispatchMouseEvent', { type: 'mouseReleased', ...at })
  }

  async #ask(command: string, ...given: unknown[]): Promise<unknown> {
    this.signal.throwIfAborted()
    const answer = evaluate(this.browser.front.page, pageCall(pageHands, command, ...given))
    const silence = sleep(ANSWER_MS, undefined, { ref: false }).then(() => {
      throw new Error('The page does not answer')
    })
    return Promise.race([answer, silence])
  }
}
