import type { Notice, Notifications } from '@/platform/shell/port'
import type { ChromiumWindow } from './window'

/** Shown by the user's desktop, else by the window's page: there they come in the browser's name. */
export class ChromiumNotifications implements Notifications {
  readonly #clicks = new Map<number, () => void>()
  #serial = 0

  constructor(
    readonly supported: boolean,
    readonly showOnDesktop: (notice: Notice) => Promise<boolean>,
    readonly window: () => ChromiumWindow | undefined,
  ) {}

  show(notice: Notice): void {
    void this.showOnDesktop(notice).then((isShown) => isShown || this.#showInWindow(notice))
  }

  #showInWindow({ title, body, silent = false, click }: Notice): void {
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
