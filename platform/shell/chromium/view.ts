import type { Rectangle, View } from '@/platform/shell/port'
import type { ChromiumPage } from './page'
import type { ChromiumWindow } from './window'

export class ChromiumView implements View {
  window: ChromiumWindow | null = null
  #bounds: Rectangle = { x: 0, y: 0, width: 0, height: 0 }
  #visible = true

  constructor(readonly page: ChromiumPage) {}

  get bounds(): Rectangle {
    return { ...this.#bounds }
  }
  set bounds(bounds: Rectangle) {
    this.#bounds = { ...bounds }
    this.window?.arrange()
  }

  get visible(): boolean {
    return this.#visible
  }
  set visible(visible: boolean) {
    this.#visible = visible
    if (visible) this.page.asleep = false
    this.window?.arrange()
  }
}
