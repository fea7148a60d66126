import { type ChildProcess, spawn } from 'node:child_process'
import { existsSync } from 'node:fs'
import { Variant } from '@jellybrick/dbus-next'
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest'
import { Desktop } from './index'
import { type Address, Service, SessionBus } from './session-bus'

const DAEMON = '/usr/bin/dbus-daemon'
const WATCHER = 'org.kde.StatusNotifierWatcher'
const icon = 'platform/shell/chromium/icon.png'

/** The desktop's side: it keeps the names of the icons that programs have registered. */
class Watcher extends Service {
  readonly registered: string[] = []
  readonly IsStatusNotifierHostRegistered = true
  constructor() {
    super(WATCHER)
  }
  RegisterStatusNotifierItem(name: string): void {
    this.registered.push(name)
  }
}
Watcher.configureMembers({
  properties: { IsStatusNotifierHostRegistered: { signature: 'b', access: 'read' } },
  methods: { RegisterStatusNotifierItem: { inSignature: 's' } },
})

type Options = Record<string, Variant<string>>

/** The desktop's portal, which gives away what `gives` says. */
class Portal extends Service {
  asked: unknown = null
  session = ''
  constructor(
    readonly bus: SessionBus,
    readonly gives: () => boolean,
  ) {
    super('org.freedesktop.portal.GlobalShortcuts')
  }
  CreateSession(options: Options): string {
    const session = `/session/${options.session_handle_token?.value}`
    this.session = session
    return this.#answer(options, 0, { session_handle: new Variant('s', session) })
  }
  BindShortcuts(_session: string, shortcuts: unknown[], _window: string, options: Options): string {
    this.asked = shortcuts
    const given = new Variant('a(sa{sv})', shortcuts)
    return this.#answer(options, this.gives() ? 0 : 1, { shortcuts: given })
  }
  #answer({ handle_token: token }: Options, status: number, results: object): string {
    const { name } = this.client
    const path = `/org/freedesktop/portal/desktop/request/${name}/${token?.value}`
    const from = 'org.freedesktop.portal.Request'
    this.bus.signal(path, from, 'Response', 'ua{sv}', [status, results])
    return path
  }
  client = { name: '' }
}
Portal.configureMembers({
  methods: {
    CreateSession: { inSignature: 'a{sv}', outSignature: 'o' },
    BindShortcuts: { inSignature: 'oa(sa{sv})sa{sv}', outSignature: 'o' },
  },
})

class Notices extends Service {
  readonly shown: unknown[][] = []
  constructor() {
    super('org.freedesktop.Notifications')
  }
  GetCapabilities(): string[] {
    return ['actions', 'body-markup']
  }
  Notify(...notice: unknown[]): number {
    return this.shown.push(notice)
  }
}
Notices.configureMembers({
  methods: {
    GetCapabilities: { outSignature: 'as' },
    Notify: { inSignature: 'susssasa{sv}i', outSignature: 'u' },
  },
})

async function openPanel() {
  const bus = (await SessionBus.open())!
  const watcher = new Watcher()
  bus.connection.export('/StatusNotifierWatcher', watcher)
  await bus.connection.requestName(WATCHER, 0)
  const item = (): Address => ({
    destination: watcher.registered.at(-1)!,
    path: '/StatusNotifierItem',
    interface: 'org.kde.StatusNotifierItem',
  })
  const read = async (name: string) => {
    const to = { ...item(), interface: 'org.freedesktop.DBus.Properties' }
    const [value] = await bus.call(to, 'Get', 'ss', [item().interface, name])
    return (value as Variant).value
  }
  const menu = () => ({ ...item(), path: '/MenuBar', interface: 'com.canonical.dbusmenu' })
  return { bus, watcher, item, read, menu }
}

test('without a session bus there is no icon and no shortcut, and nothing fails', async () => {
  vi.stubEnv('DBUS_SESSION_BUS_ADDRESS', 'unix:path=/nowhere')
  const desktop = new Desktop('client')
  const tray = await desktop.createTray({ icon, click: () => {} })
  tray.tooltip = '2'
  tray.remove()
  const shortcut = { keys: 'CommandOrControl+Shift+J', label: 'show', action: () => {} }
  expect([tray.shown, await desktop.shortcuts.register(shortcut)]).toEqual([false, false])
  vi.unstubAllEnvs()
})

describe.skipIf(!existsSync(DAEMON))('on a desktop', () => {
  let daemon: ChildProcess
  beforeAll(async () => {
    daemon = spawn(DAEMON, ['--session', '--nofork', '--print-address'])
    const address = await new Promise<string>((resolve) => {
      daemon.stdout?.once('data', (text) => resolve(String(text).trim()))
    })
    vi.stubEnv('DBUS_SESSION_BUS_ADDRESS', address)
  })
  afterAll(() => {
    vi.unstubAllEnvs()
    daemon.kill()
  })

  test('a panel reads the icon with its tooltip and menu, and clicks both', async () => {
    const { bus, read, item, menu, watcher } = await openPanel()
    const clicked: string[] = []
    const click = () => void clicked.push('icon')
    const tray = await new Desktop('client').createTray({ icon, click })
    tray.tooltip = '2 项待你处理'
    tray.menu = [
      { label: '待你处理 2 项', enabled: false, click: () => clicked.push('heading') },
      { label: 'a_b', click: () => clicked.push('task') },
      { separator: true },
      { label: '退出', shortcut: 'CommandOrControl+Shift+J', click: () => clicked.push('quit') },
    ]
    expect(tray.shown).toBe(true)
    expect(await read('ToolTip')).toMatchObject(['', [], '2 项待你处理', ''])
    const [[width, height, pixels]] = (await read('IconPixmap')) as [[number, number, Buffer]]
    expect([width, height, [...pixels.subarray(4 * (128 * 256 + 10)).subarray(0, 4)]]).toEqual([
      256,
      256,
      [255, 29, 95, 209],
    ])
    await bus.call(item(), 'Activate', 'ii', [0, 0])

    const readMenu = async () => {
      const [, [, , entries]] = (await bus.call(menu(), 'GetLayout', 'iias', [0, -1, []])) as [
        number,
        [number, object, Variant<[number, Record<string, Variant>]>[]],
      ]
      return entries.map(({ value: [id, { label }] }) => ({ id, label: label?.value }))
    }
    const [heading, task, , quit] = await readMenu()
    expect([task?.label, quit?.label]).toEqual(['a__b', '退出'])
    // While the menu is open, the tasks in it may change.
    tray.menu = tray.menu.slice(2)
    for (const entry of [heading, task, quit]) {
      await bus.call(menu(), 'Event', 'isvu', [entry!.id, 'clicked', new Variant('s', ''), 0])
    }
    expect(clicked).toEqual(['icon', 'quit'])
    expect(await readMenu()).toHaveLength(2)
    // Panels keep a shortcut that they have read for as long as the entry is the same.
    tray.menu = [{ label: '退出' }]
    expect(await readMenu()).toEqual([{ id: expect.any(Number), label: '退出' }])
    expect((await readMenu())[0]?.id).not.toBe(quit?.id)
    expect(watcher.registered).toHaveLength(1)

    bus.close()
    await vi.waitFor(() => expect(tray.shown).toBe(false))
    const next = await openPanel()
    await vi.waitFor(() => expect(next.watcher.registered).toHaveLength(1))
    await vi.waitFor(() => expect(tray.shown).toBe(true))
    tray.remove()
    expect(tray.shown).toBe(false)
    next.bus.close()
  })

  test('a notification comes in the client’s name, and is clicked', async () => {
    const bus = (await SessionBus.open())!
    const notices = new Notices()
    bus.connection.export('/org/freedesktop/Notifications', notices)
    await bus.connection.requestName(notices.$name, 0)
    const click = vi.fn<() => void>()
    const notice = { title: '青禾', body: '<1> & 2', silent: true, click }
    expect(await new Desktop('client').notify('岚舟求职', notice)).toBe(true)
    const hints = { 'desktop-entry': { value: 'client' }, 'suppress-sound': { value: true } }
    expect(notices.shown).toMatchObject([
      ['岚舟求职', 0, 'client', '青禾', '&lt;1&gt; &amp; 2', ['default', '打开'], hints, -1],
    ])
    const path = '/org/freedesktop/Notifications'
    bus.signal(path, notices.$name, 'ActionInvoked', 'us', [1, 'default'])
    await vi.waitFor(() => expect(click).toHaveBeenCalledTimes(1))
    bus.close()
  })

  test('the portal gives a combination away, takes it back, or refuses', async () => {
    const bus = (await SessionBus.open())!
    let isGenerous = true
    const portal = new Portal(bus, () => isGenerous)
    bus.connection.on('message', ({ sender, member }) => {
      if (member === 'CreateSession') portal.client.name = sender.slice(1).replaceAll('.', '_')
    })
    bus.connection.export('/org/freedesktop/portal/desktop', portal)
    await bus.connection.requestName('org.freedesktop.portal.Desktop', 0)
    const action = vi.fn<() => void>()
    const { shortcuts } = new Desktop('client')
    const shortcut = { keys: 'CommandOrControl+Shift+J', label: '打开', action }
    expect(await shortcuts.register(shortcut)).toBe(true)
    expect(portal.asked).toMatchObject([
      [shortcut.keys, { preferred_trigger: { value: 'CTRL+SHIFT+j' } }],
    ])
    const press = () => {
      const { path, interface: from } = {
        path: '/org/freedesktop/portal/desktop',
        interface: portal.$name,
      }
      bus.signal(path, from, 'Activated', 'osta{sv}', [portal.session, shortcut.keys, 0n, {}])
    }
    press()
    await vi.waitFor(() => expect(action).toHaveBeenCalledTimes(1))
    shortcuts.unregisterAll()
    isGenerous = false
    expect(await shortcuts.register(shortcut)).toBe(false)
    bus.close()
  })
})
