import type { GlobalShortcuts, Notice, Tray, TrayOptions } from '@/platform/shell/port'

/**
 * The parts of the user's desktop that a browser doesn't reach. What speaks with them takes a while to
 * load, and the client's window comes first.
 */
export class Desktop {
  #services: Promise<typeof import('./services')> | null = null
  readonly shortcuts: GlobalShortcuts = {
    register: async (shortcut) => (await this.#load()).register(this.entry, shortcut),
    unregisterAll: () => void this.#services?.then(({ unregisterAll }) => unregisterAll()),
  }

  /** `entry` names the client's installed menu entry, by which desktops know it. */
  constructor(readonly entry: string) {}

  async createTray(options: TrayOptions): Promise<Tray> {
    const { SystemTray } = await this.#load()
    const tray = new SystemTray(this.entry, options)
    await tray.settled
    return tray
  }

  setBadge(count: number): void {
    if (count === 0 && !this.#services) return
    void this.#load().then(({ showBadge }) => showBadge(this.entry, count))
  }

  /** False where the desktop shows none. */
  async notify(name: string, notice: Notice): Promise<boolean> {
    return (await this.#load()).notify(this.entry, name, notice)
  }

  #load() {
    return (this.#services ??= import('./services'))
  }
}
