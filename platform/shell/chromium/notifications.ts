import type { Notifications } from '@/platform/shell/port'
import type { ChromiumWindow } from './window'

/** Shown by the window's page, which the browser lets speak for the client. */
export class ChromiumNotifications implements Notifications {
  readonly #clicks = new Map<number, () => void>()
  #serial = 0

  constructor(
    readonly supported: boolean,
    readonly window: () => ChromiumWindow | undefined,
  ) {}

  show({ title, body, silent = false, click }: Parameters<Notifications['show']>[0]): void {
    const id = ++this.#serial
    if (click) this.#clicks.set(id, click)
    this.window()
      ?.opened.then(({ host }) => host.call('notify', { id, title, body, silent }))
      .catch(() => {})
  }

  clicked(id: number): void {
    this.#clicks.get(id)?.()
    this.#clicks.delete(id)
  }
}
