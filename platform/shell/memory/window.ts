import { Emitter, isPrevented } from '@/platform/chromium/events'
import type { AppWindow, Rectangle, View, WindowEvents, WindowOptions } from '@/platform/shell/port'
import { type MemoryPage, MemoryView } from './page'

export class MemoryWindow extends Emitter<WindowEvents> implements AppWindow {
  title: string
  bounds: Rectangle
  visible: boolean
  minimised = false
  destroyed = false
  resizable = true
  minimumSize = { width: 0, height: 0 }
  /** From the lowest to the topmost. */
  views: View[] = []

  constructor(
    options: WindowOptions,
    readonly page: MemoryPage,
  ) {
    super()
    this.title = options.title
    this.bounds = { x: 0, y: 0, width: options.width, height: options.height }
    this.visible = options.show ?? true
    this.setMinimumSize(options.minWidth ?? 0, options.minHeight ?? 0)
  }

  get contentSize() {
    return { width: this.bounds.width, height: this.bounds.height }
  }

  async loadFile(path: string): Promise<void> {
    await this.page.load(`file://${path}`)
  }
  setSize(width: number, height: number): void {
    this.bounds = { ...this.bounds, width, height }
    this.emit('resize')
  }
  setMinimumSize(width: number, height: number): void {
    this.minimumSize = { width, height }
  }
  setResizable(resizable: boolean): void {
    this.resizable = resizable
  }
  show(): void {
    this.visible = true
  }
  hide(): void {
    this.visible = false
  }
  focus(): void {
    this.emit('focus')
  }
  restore(): void {
    this.minimised = false
  }
  close(): void {
    if (!isPrevented((request) => this.emit('close', request))) this.destroy()
  }
  destroy(): void {
    if (this.destroyed) return
    this.destroyed = true
    this.visible = false
    this.page.close()
    for (const view of this.views) view.page.close()
    this.emit('closed')
  }
  addView(view: View): void {
    if (view instanceof MemoryView) {
      view.leave()
      view.leave = () => this.removeView(view)
    }
    this.views.push(view)
  }
  removeView(view: View): void {
    this.views = this.views.filter((other) => other !== view)
  }
}
