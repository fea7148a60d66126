import { Emitter, isPrevented } from '@/platform/chromium/events'
import type {
  App,
  AppEvents,
  CallAnswerer,
  MenuItem,
  MenuItemState,
  PackageInstaller,
  Question,
  Shell,
  Tray,
  TrayOptions,
} from '@/platform/shell/port'
import { MemoryPage, MemoryView } from './page'
import { MemoryPartition } from './partition'
import { MemoryWindow } from './window'

export interface MemoryShellOptions {
  version?: string
  packaged?: boolean
  resourcesDir?: string
  userDataRoot?: string
  /** Another client already runs. */
  locked?: boolean
  /** What the user answers to a question; default the cancel button. */
  answer?: (question: Question) => number | Promise<number>
  /** The desktop has no panel that shows icons. */
  withoutTray?: boolean
  /** The system keeps all combinations for itself. */
  withoutShortcuts?: boolean
  /** Where the user saves a file; default nowhere. */
  savePath?: (fileName: string) => string | null
  installer?: PackageInstaller
}

class MemoryApp extends Emitter<AppEvents> implements App {
  name = 'client'
  readonly executablePath = process.execPath
  readonly engineVersion = '0'
  readonly scriptEngineVersion = '0'
  readonly version: string
  readonly packaged: boolean
  readonly resourcesDir: string
  readonly userDataRoot: string
  defaultUserAgent = 'memory'
  browserDataDir = ''
  badge = 0
  relaunches = false
  /** The status the client ended with, null while it runs. */
  exitStatus: number | null = null
  readonly schemes: string[] = []

  constructor(readonly options: MemoryShellOptions) {
    super()
    this.version = options.version ?? '0.0.0'
    this.packaged = options.packaged ?? false
    this.resourcesDir = options.resourcesDir ?? '/resources'
    this.userDataRoot = options.userDataRoot ?? '/user-data'
  }

  setBrowserDataDir(path: string): void {
    this.browserDataDir = path
  }
  requestSingleInstanceLock(): boolean {
    return !this.options.locked
  }
  registerPrivilegedScheme(name: string): void {
    this.schemes.push(name)
  }
  async whenReady(): Promise<void> {}
  quit(): void {
    if (!isPrevented((request) => this.emit('quitRequested', request))) this.exit(0)
  }
  exit(status: number): void {
    this.exitStatus ??= status
  }
  relaunch(): void {
    this.relaunches = true
  }
  setBadge(count: number): void {
    this.badge = count
  }
}

export interface MemoryShell extends Shell {
  readonly app: MemoryApp
  readonly windows: MemoryWindow[]
  readonly views: MemoryView[]
  readonly questions: Question[]
  readonly errors: { title: string; text: string }[]
  readonly notified: { title: string; body: string; click?: () => void }[]
  readonly opened: string[]
  readonly trays: (Tray & Pick<TrayOptions, 'click'>)[]
  readonly shortcutActions: Map<string, () => void>
  readonly menu: Shell['menu'] & { template: readonly MenuItem[] }
  createWindow(...args: Parameters<Shell['createWindow']>): MemoryWindow
  createView(...args: Parameters<Shell['createView']>): MemoryView
  partition(name: string): MemoryPartition
}

/** The port without any browser or window, for tests that need no page. */
export function createMemoryShell(options: MemoryShellOptions = {}): MemoryShell {
  const answerers = new Map<string, CallAnswerer>()
  const partitions = new Map<string, MemoryPartition>()
  const shell: MemoryShell = {
    app: new MemoryApp(options),
    windows: [],
    views: [],
    questions: [],
    errors: [],
    notified: [],
    opened: [],
    trays: [],
    shortcutActions: new Map(),
    menu: createMemoryMenu(),
    dialogs: {
      async ask(_window, question) {
        shell.questions.push(question)
        return options.answer ? options.answer(question) : (question.cancelButton ?? 0)
      },
      async saveFile(_window, { fileName }) {
        return options.savePath?.(fileName) ?? null
      },
      async errorBox(title, text) {
        shell.errors.push({ title, text })
      },
    },
    notifications: {
      supported: true,
      show: (notification) => void shell.notified.push(notification),
    },
    shortcuts: {
      async register({ keys, action }) {
        if (!options.withoutShortcuts) shell.shortcutActions.set(keys, action)
        return !options.withoutShortcuts
      },
      unregisterAll: () => shell.shortcutActions.clear(),
    },
    installer: options.installer ?? null,
    createWindow(wanted) {
      const window = new MemoryWindow(wanted, createPage(wanted.bridge))
      shell.windows.push(window)
      return window
    },
    createView({ partition, bridge }) {
      const view = new MemoryView(createPage(bridge), partition)
      shell.views.push(view)
      return view
    },
    partition(name) {
      const partition = partitions.get(name) ?? new MemoryPartition(name)
      partitions.set(name, partition)
      return partition
    },
    answerCalls: (bridge, answer) => void answerers.set(bridge, answer),
    async createTray({ click }) {
      const tray: MemoryShell['trays'][number] = {
        tooltip: '',
        title: '',
        menu: [],
        shown: !options.withoutTray,
        click,
        remove: () => void shell.trays.splice(shell.trays.indexOf(tray), 1),
      }
      shell.trays.push(tray)
      return tray
    },
    openExternal: async (url) => void shell.opened.push(url),
  }
  const createPage = (bridge: MemoryPage['bridge']) =>
    new MemoryPage(bridge, (name) => answerers.get(name))
  return shell
}

function createMemoryMenu(): MemoryShell['menu'] {
  const items = new Map<string, MenuItemState>()
  const remember = (template: readonly MenuItem[]) => {
    for (const item of template) {
      if (item.separator) continue
      const { id, label = '', enabled = true, visible = true } = item
      if (id !== undefined) items.set(id, { label, enabled, visible })
      remember(item.items ?? [])
    }
  }
  return {
    template: [],
    set(template) {
      this.template = template
      items.clear()
      remember(template)
    },
    item: (id) => items.get(id) ?? null,
  }
}
