import type { Size } from '@/platform/shell/port'
import type { Home } from './frame'
import type { FramePlace } from './host-page'
import { Mirror } from './mirror'
import type { ChromiumPage } from './page'
import type { ChromiumView } from './view'

/** The views of a window over its own page, from the lowest to the topmost. */
export class ViewStack {
  #views: ChromiumView[] = []
  readonly #mirrors = new Map<string, Mirror>()
  #isArranging = false

  constructor(
    readonly page: ChromiumPage,
    readonly home: Promise<Home>,
    readonly size: () => Size,
  ) {}

  async add(view: ChromiumView): Promise<void> {
    this.#views.push(view)
    view.page.frame.isPlaced = true
    this.arrange()
    const home = await this.home
    view.page.frame.openIn(home)
    // A view that was shown elsewhere before keeps its frame there.
    const isElsewhere = view.page.frame.home?.host !== home.host
    if (isElsewhere && this.#views.includes(view)) await this.#mirror(view, home)
  }

  async #mirror(view: ChromiumView, { host }: Home): Promise<void> {
    const mirror = new Mirror(view.page, host)
    this.#mirrors.set(view.page.frame.id, mirror)
    await mirror.start()
    this.arrange()
  }

  async remove(view: ChromiumView): Promise<void> {
    const { id } = view.page.frame
    this.#views = this.#views.filter((other) => other !== view)
    this.#mirrors.get(id)?.stop()
    this.#mirrors.delete(id)
    const { host } = await this.home
    await host.call('arrange', [place(view, -1)])
  }

  /** What the user does to the picture of a page that lives in another window. */
  mirrored(id: string): Mirror | undefined {
    return this.#mirrors.get(id)
  }

  /** Passes all places on together, once per turn: no half-changed layout is ever seen. */
  arrange(): void {
    if (this.#isArranging) return
    this.#isArranging = true
    queueMicrotask(() => {
      this.#isArranging = false
      this.#passOn().catch(() => {})
    })
  }

  async #passOn(): Promise<void> {
    const { host } = await this.home
    const own = { id: this.page.frame.id, x: 0, y: 0, ...this.size(), layer: 0 }
    const places = this.#views.map((view, at) => place(view, view.visible ? at + 1 : -1))
    await host.call('arrange', [own, ...places])
    for (const view of this.#views) {
      const { id, home } = view.page.frame
      if (this.#mirrors.has(id)) await home?.host.call('arrange', [place(view, -1)])
    }
  }

  /** The window is closed: the pages that live in it end, the others only leave. */
  end(): void {
    for (const view of this.#views) {
      if (!this.#mirrors.has(view.page.frame.id)) view.page.gone()
      view.window = null
    }
    for (const mirror of this.#mirrors.values()) mirror.stop()
    this.#views = []
  }
}

function place(view: ChromiumView, layer: number): FramePlace {
  return { id: view.page.frame.id, ...view.bounds, layer }
}
