import type { ApplicationMenu, MenuItem, MenuItemState, MenuRole } from '@/platform/shell/port'
import type { DrawnMenu, DrawnMenuEntry } from './host-page'

type Entry = Exclude<MenuItem, { separator: true }>

const ROLE_LABELS: Record<MenuRole, string> = {
  about: '关于',
  hide: '隐藏',
  hideOthers: '隐藏其他',
  quit: '退出',
  undo: '撤销',
  redo: '重做',
  cut: '剪切',
  copy: '复制',
  paste: '粘贴',
  selectAll: '全选',
  minimise: '最小化',
  zoom: '缩放',
  fullScreen: '全屏',
  close: '关闭窗口',
}

const ROLE_SHORTCUTS: Partial<Record<MenuRole, string>> = {
  undo: 'CommandOrControl+Z',
  redo: 'CommandOrControl+Shift+Z',
  cut: 'CommandOrControl+X',
  copy: 'CommandOrControl+C',
  paste: 'CommandOrControl+V',
  selectAll: 'CommandOrControl+A',
  fullScreen: 'F11',
}

/** The application menu: what the template says, with the live state of its items. */
export class ChromiumMenu implements ApplicationMenu {
  #template: readonly MenuItem[] = []
  #states = new Map<string, MenuItemState>()

  constructor(readonly onChange: () => void) {}

  set(template: readonly MenuItem[]): void {
    this.#template = template
    this.#states = new Map(
      entries(template).flatMap((entry) => (entry.id ? [[entry.id, this.#live(entry)]] : [])),
    )
    this.onChange()
  }

  item(id: string): MenuItemState | null {
    return this.#states.get(id) ?? null
  }

  /** The client's own combinations; those of roles belong to the page that has the keyboard. */
  get shortcuts(): string[] {
    return entries(this.#template).flatMap(({ shortcut, role }) =>
      shortcut && !role ? [shortcut] : [],
    )
  }

  press(shortcut: string): void {
    const entry = entries(this.#template).find((other) => other.shortcut === shortcut)
    if (entry && this.#stateOf(entry).enabled) entry.click?.()
  }

  /**
   * `key` names an entry by its places in the template, as `drawn` gave them out. Answers the action that
   * the window itself has to take.
   */
  choose(key: string): MenuRole | null {
    const [menu, at] = key.split('.').map(Number)
    const items = (this.#template[menu ?? -1] as Entry | undefined)?.items
    const entry = items?.[at ?? -1]
    if (!entry || entry.separator) return null
    if (!entry.role) entry.click?.()
    return entry.role ?? null
  }

  drawn(): DrawnMenu[] {
    return this.#template.flatMap((menu, at) =>
      menu.separator || !menu.items
        ? []
        : [{ label: this.#stateOf(menu).label, items: this.#drawnItems(menu.items, at) }],
    )
  }

  #drawnItems(items: readonly MenuItem[], menu: number): DrawnMenuEntry[] {
    return items.flatMap((item, at): DrawnMenuEntry[] => {
      if (item.separator) return [{ separator: true }]
      const { label, enabled, visible } = this.#stateOf(item)
      const shortcut = item.shortcut ?? (item.role && ROLE_SHORTCUTS[item.role]) ?? ''
      return visible ? [{ key: `${menu}.${at}`, label, shortcut, enabled }] : []
    })
  }

  #stateOf(entry: Entry): MenuItemState {
    return (entry.id && this.#states.get(entry.id)) || firstState(entry)
  }

  #live(entry: Entry): MenuItemState {
    return new Proxy(firstState(entry), {
      set: (state, key, value) => {
        const isChange = Reflect.get(state, key) !== value
        Reflect.set(state, key, value)
        if (isChange) this.onChange()
        return true
      },
    })
  }
}

function firstState({ label, role, enabled = true, visible = true }: Entry): MenuItemState {
  return {
    label: label ?? (role ? ROLE_LABELS[role] : ''),
    enabled,
    // Other applications are out of a browser's reach.
    visible: visible && role !== 'hideOthers',
  }
}

function entries(items: readonly MenuItem[]): Entry[] {
  return items.flatMap((item) => (item.separator ? [] : [item, ...entries(item.items ?? [])]))
}
