import { isDeepStrictEqual } from 'node:util'
import { Variant } from '@jellybrick/dbus-next'
import type { MenuItem } from '@/platform/shell/port'
import { Service } from './session-bus'

type Entry = Exclude<MenuItem, { separator: true }>
type Properties = Record<string, Variant>
/** Id, properties, and the entries below it. */
type Layout = [number, Properties, Variant[]]

interface Drawn {
  id: number
  properties: Properties
}

const ROOT = 0

/** The icon's menu, which the panel draws and asks for whenever it has changed. */
export class TrayMenu extends Service {
  readonly Version = 3
  readonly Status = 'normal'
  readonly TextDirection = 'ltr'
  readonly IconThemePath: string[] = []
  #items: readonly MenuItem[] = []
  #drawn: Drawn[] = []
  #revision = 1
  /**
   * An entry keeps its id while the menu changes, or a click would meet another one. With another
   * shortcut it is another entry: panels go on showing the one that they have read.
   */
  readonly #ids = new Map<string, number>()

  constructor() {
    super('com.canonical.dbusmenu')
  }

  get items(): readonly MenuItem[] {
    return this.#items
  }
  set items(items: readonly MenuItem[]) {
    this.#items = items
    const drawn = this.#draw(items)
    if (isDeepStrictEqual(drawn, this.#drawn)) return
    this.#drawn = drawn
    this.#revision += 1
    this.LayoutUpdated()
  }

  #draw(items: readonly MenuItem[]): Drawn[] {
    const seen = new Map<string, number>()
    return items.map((item) => {
      const label = item.separator ? '' : (item.label ?? '')
      const place = (seen.get(label) ?? 0) + 1
      seen.set(label, place)
      const shortcut = item.separator ? '' : (item.shortcut ?? '')
      return { id: this.#idOf(`${place} ${shortcut} ${label}`), properties: propertiesOf(item) }
    })
  }

  #idOf(key: string): number {
    const id = this.#ids.get(key) ?? this.#ids.size + 1
    this.#ids.set(key, id)
    return id
  }

  #layout(): Layout {
    const children = this.#drawn.map(
      ({ id, properties }) => new Variant('(ia{sv}av)', [id, properties, []]),
    )
    return [ROOT, { 'children-display': new Variant('s', 'submenu') }, children]
  }

  GetLayout(parent: number): [number, Layout] {
    const entry = this.#drawn.find(({ id }) => id === parent)
    return [this.#revision, entry ? [entry.id, entry.properties, []] : this.#layout()]
  }

  GetGroupProperties(ids: number[]): [number, Properties][] {
    return this.#drawn
      .filter(({ id }) => ids.length === 0 || ids.includes(id))
      .map(({ id, properties }) => [id, properties])
  }

  GetProperty(id: number, name: string): Variant {
    const entry = this.#drawn.find((other) => other.id === id)
    return entry?.properties[name] ?? new Variant('s', '')
  }

  Event(id: number, kind: string): void {
    const at = this.#drawn.findIndex((entry) => entry.id === id)
    const item = this.#items[at]
    if (kind !== 'clicked' || !item || item.separator || item.enabled === false) return
    // The panel gets its answer first: the click may end the client.
    setImmediate(() => item.click?.())
  }

  EventGroup(events: [number, string][]): number[] {
    for (const [id, kind] of events) this.Event(id, kind)
    return []
  }

  AboutToShow(): boolean {
    return false
  }

  AboutToShowGroup(): [number[], number[]] {
    return [[], []]
  }

  LayoutUpdated(): [number, number] {
    return [this.#revision, ROOT]
  }
}

TrayMenu.configureMembers({
  properties: {
    Version: { signature: 'u', access: 'read' },
    Status: { signature: 's', access: 'read' },
    TextDirection: { signature: 's', access: 'read' },
    IconThemePath: { signature: 'as', access: 'read' },
  },
  methods: {
    GetLayout: { inSignature: 'iias', outSignature: 'u(ia{sv}av)' },
    GetGroupProperties: { inSignature: 'aias', outSignature: 'a(ia{sv})' },
    GetProperty: { inSignature: 'is', outSignature: 'v' },
    Event: { inSignature: 'isvu' },
    EventGroup: { inSignature: 'a(isvu)', outSignature: 'ai' },
    AboutToShow: { inSignature: 'i', outSignature: 'b' },
    AboutToShowGroup: { inSignature: 'ai', outSignature: 'aiai' },
  },
  signals: { LayoutUpdated: { signature: 'ui' } },
})

function propertiesOf(item: MenuItem): Properties {
  if (item.separator) return { type: new Variant('s', 'separator') }
  const { label = '', enabled = true, visible = true, shortcut } = item satisfies Entry
  return {
    // A single underscore would mark the letter after it as the entry's key.
    label: new Variant('s', label.replaceAll('_', '__')),
    enabled: new Variant('b', enabled),
    visible: new Variant('b', visible),
    ...(shortcut !== undefined && {
      shortcut: new Variant('aas', [shortcut.split('+').map(keyName)]),
    }),
  }
}

const keyName = (key: string) => (key === 'CommandOrControl' ? 'Control' : key)
