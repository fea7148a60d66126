import { pageCall, type Params } from '@/platform/chromium/protocol'
import type { HostPage } from './host-page'
import openSelects from './in-page/open-selects.js?in-page'
import type { ChromiumPage } from './page'

const CAST = { format: 'jpeg', quality: 85 }
const AFTER_INPUT_MS = 400

const MEASURES = ['x', 'y', 'deltaX', 'deltaY']

/** The picture is as large as the window shows it, and a page may be zoomed to fit. */
const inPagePixels = (params: Params, zoom: number): Params =>
  Object.fromEntries(
    Object.entries(params).map(([name, value]) => [
      name,
      MEASURES.includes(name) ? Number(value) / zoom : value,
    ]),
  )

/**
 * Shows a page in another window than its own. The browser ends a page whose frame leaves its window,
 * so the frame stays where it is and the other window gets its picture and sends back the input.
 */
export class Mirror {
  readonly #hand
  /** Not yet passed on. */
  readonly #inputs: [method: string, params: Params][] = []
  #isPassing = false
  #rest: NodeJS.Timeout | undefined

  constructor(
    readonly page: ChromiumPage,
    readonly host: HostPage,
  ) {
    this.#hand = page.frame.createDebugger()
  }

  async start(): Promise<void> {
    await this.host.call('addMirror', this.page.frame.id)
    await this.page.frame.camera.lift()
    this.#hand.attach()
    this.#hand.on('message', (method, params) => {
      if (method === 'Page.screencastFrame') this.#paint(params).catch(() => {})
    })
    const source = pageCall(openSelects, true)
    await Promise.all([
      this.#hand.send('Page.enable'),
      this.#hand.send('Page.addScriptToEvaluateOnNewDocument', { source }),
      this.#hand.send('Runtime.evaluate', { expression: source }),
      this.#hand.send('Page.startScreencast', CAST),
    ])
  }

  async #paint({ data, sessionId }: Params): Promise<void> {
    await this.host.call('paint', this.page.frame.id, data as string)
    await this.#hand.send('Page.screencastFrameAck', { sessionId })
  }

  /** What the user does to the picture. */
  input(method: string, given: Params): void {
    const params = inPagePixels(given, this.page.zoomFactor)
    const isMove = (one?: Params) => one?.type === 'mouseMoved'
    if (isMove(params) && isMove(this.#inputs.at(-1)?.[1])) this.#inputs.pop()
    this.#inputs.push([method, params])
    if (!this.#isPassing) void this.#passOn()
  }

  /** One after another: in a busy page, text would overtake the click that leads to its field. */
  async #passOn(): Promise<void> {
    this.#isPassing = true
    for (let next = this.#inputs.shift(); next; next = this.#inputs.shift()) {
      await this.#hand.send(...next).catch(() => {})
    }
    this.#isPassing = false
    clearTimeout(this.#rest)
    this.#rest = setTimeout(() => void this.#castAnew().catch(() => {}), AFTER_INPUT_MS)
  }

  /** Of many changes in a row the browser leaves some out, the last too; each start brings a picture. */
  async #castAnew(): Promise<void> {
    await this.#hand.send('Page.stopScreencast')
    await this.#hand.send('Page.startScreencast', CAST)
  }

  stop(): void {
    clearTimeout(this.#rest)
    const expression = pageCall(openSelects, false)
    this.#hand.send('Runtime.evaluate', { expression }).catch(() => {})
    this.#hand.detach()
    this.host.call('removeFrame', this.page.frame.id).catch(() => {})
    this.page.frame.camera.lower()
  }
}
