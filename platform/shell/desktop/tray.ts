import type { MenuItem, Tray, TrayOptions } from '@/platform/shell/port'
import { type IconPixels, readIcon } from './icon-pixels'
import { type Address, Service, SessionBus } from './session-bus'
import { TrayMenu } from './tray-menu'

const WATCHER: Address = {
  destination: 'org.kde.StatusNotifierWatcher',
  path: '/StatusNotifierWatcher',
  interface: 'org.kde.StatusNotifierWatcher',
}
const PROPERTIES = 'org.freedesktop.DBus.Properties'
const MENU_PATH = '/MenuBar'

/** The icon as panels read it. */
class TrayItem extends Service {
  readonly Category = 'ApplicationStatus'
  readonly Status = 'Active'
  readonly IconName = ''
  readonly ItemIsMenu = false
  readonly Menu = MENU_PATH
  Title: string

  constructor(
    readonly Id: string,
    readonly icon: IconPixels,
    readonly click: () => void,
  ) {
    super('org.kde.StatusNotifierItem')
    this.Title = Id
  }

  get IconPixmap(): IconPixels[] {
    return [this.icon]
  }
  get ToolTip(): [string, IconPixels[], string, string] {
    return ['', [], this.Title, '']
  }

  Activate(): void {
    this.click()
  }
  SecondaryActivate(): void {
    this.click()
  }
  /** Panels that draw no menu of ours ask for it here; the window has all that is in it. */
  ContextMenu(): void {
    this.click()
  }
  Scroll(): void {}
  NewTitle(): void {}
  NewToolTip(): void {}
}

TrayItem.configureMembers({
  properties: {
    Category: { signature: 's', access: 'read' },
    Id: { signature: 's', access: 'read' },
    Title: { signature: 's', access: 'read' },
    Status: { signature: 's', access: 'read' },
    IconName: { signature: 's', access: 'read' },
    IconPixmap: { signature: 'a(iiay)', access: 'read' },
    ToolTip: { signature: '(sa(iiay)ss)', access: 'read' },
    ItemIsMenu: { signature: 'b', access: 'read' },
    Menu: { signature: 'o', access: 'read' },
  },
  methods: {
    Activate: { inSignature: 'ii' },
    SecondaryActivate: { inSignature: 'ii' },
    ContextMenu: { inSignature: 'ii' },
    Scroll: { inSignature: 'is' },
  },
  signals: { NewTitle: {}, NewToolTip: {} },
})

let made = 0

/** An icon in the desktop's panel. It has a line to the bus of its own, and goes with it. */
export class SystemTray implements Tray {
  /** Panels have room for the icon alone: the tooltip tells what stands beside it elsewhere. */
  title = ''
  shown = false
  readonly settled: Promise<void>
  readonly #item: TrayItem
  readonly #menu = new TrayMenu()
  readonly #name = `org.kde.StatusNotifierItem-${process.pid}-${++made}`
  #bus: SessionBus | null = null
  #isRemoved = false

  constructor(name: string, { icon, click }: TrayOptions) {
    this.#item = new TrayItem(name, readIcon(icon), click)
    this.settled = this.#appear().catch(() => {})
  }

  get tooltip(): string {
    return this.#item.Title
  }
  set tooltip(text: string) {
    if (text === this.#item.Title) return
    this.#item.Title = text
    this.#item.NewTitle()
    this.#item.NewToolTip()
  }

  get menu(): readonly MenuItem[] {
    return this.#menu.items
  }
  set menu(items: readonly MenuItem[]) {
    this.#menu.items = items
  }

  async #appear(): Promise<void> {
    const bus = await SessionBus.open()
    if (!bus) return
    if (this.#isRemoved) {
      bus.close()
      return
    }
    this.#bus = bus
    bus.connection.export('/StatusNotifierItem', this.#item)
    bus.connection.export(MENU_PATH, this.#menu)
    await bus.connection.requestName(this.#name, 0)
    const register = () => this.#register(bus)
    // Who keeps the icons and who shows them may come later, or anew.
    await bus.onOwner(WATCHER.destination, register)
    await bus.listen(WATCHER, ({ member }) => {
      if (member.startsWith('StatusNotifierHost')) void this.#look(bus)
    })
    await register()
  }

  async #register(bus: SessionBus): Promise<void> {
    await bus.call(WATCHER, 'RegisterStatusNotifierItem', 's', [this.#name]).catch(() => {})
    await this.#look(bus)
  }

  async #look(bus: SessionBus): Promise<void> {
    const { interface: name } = WATCHER
    const asked = { ...WATCHER, interface: PROPERTIES }
    const [hasHost] = await bus
      .call(asked, 'Get', 'ss', [name, 'IsStatusNotifierHostRegistered'])
      .catch(() => [])
    this.shown = !this.#isRemoved && (hasHost as { value: unknown } | undefined)?.value === true
  }

  remove(): void {
    this.#isRemoved = true
    this.shown = false
    this.#bus?.close()
  }
}
