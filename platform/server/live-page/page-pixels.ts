import { setTimeout } from 'node:timers/promises'
import type { TaskBrowser } from '@/platform/server/task-browsers/browser'
import { Screencast } from '@/platform/server/task-browsers/screencast'
import type { PixelFrame } from '@/web/model/browsers/dom-stream'

/** Between two pictures, for the line has more to carry. */
const PAUSE_MS = 80

/** Pictures of canvases and frames, as long as the page has any and whenever they have changed. */
export class PagePixels {
  #screencast: Screencast | undefined
  #told = ''

  constructor(
    readonly browser: TaskBrowser,
    readonly photograph: (picture: string) => Promise<PixelFrame[]>,
    readonly tell: (frames: PixelFrame[]) => void,
    /** The line can carry another one. */
    readonly isFree: () => boolean,
  ) {}

  watch(hasPixels: boolean): void {
    if (hasPixels && !this.#screencast) this.#start()
    else if (!hasPixels && this.#screencast) {
      this.end()
      this.tell([])
    }
  }

  end(): void {
    this.#screencast?.end()
    this.#screencast = undefined
    this.#told = ''
  }

  #start(): void {
    const screencast = new Screencast(this.browser, async (_, jpeg) => {
      const frames = await this.photograph(jpeg.toString('base64')).catch(() => null)
      if (screencast !== this.#screencast) return
      const text = JSON.stringify(frames)
      if (frames && text !== this.#told) this.tell(frames)
      this.#told = text
      do await setTimeout(PAUSE_MS)
      while (screencast === this.#screencast && !this.isFree())
      screencast.acknowledge()
    })
    this.#screencast = screencast
    screencast.show(this.browser.size.width)
  }
}
