import { Variant } from '@jellybrick/dbus-next'
import type { Notice } from '@/platform/shell/port'
import { type Address, SessionBus } from './session-bus'

const NAME = 'org.freedesktop.Notifications'
const SERVICE: Address = {
  destination: NAME,
  path: '/org/freedesktop/Notifications',
  interface: NAME,
}

interface Line {
  bus: SessionBus
  readsMarkup: boolean
}

const clicks = new Map<number, () => void>()
let line: Promise<Line | null> | null = null

async function open(): Promise<Line | null> {
  const bus = await SessionBus.open()
  if (!bus) return null
  await bus.listen(SERVICE, ({ member, body: [id] }) => {
    if (member === 'ActionInvoked') clicks.get(Number(id))?.()
    if (member === 'NotificationClosed') clicks.delete(Number(id))
  })
  const [abilities] = await bus.call(SERVICE, 'GetCapabilities')
  return { bus, readsMarkup: (abilities as string[]).includes('body-markup') }
}

const escaped = (text: string) =>
  text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;')

/** Shows a notification under the client's own name. False where no desktop takes it. */
export async function notify(entry: string, name: string, notice: Notice): Promise<boolean> {
  try {
    const opened = await (line ??= open())
    if (!opened) return false
    const { title, body, silent = false, click } = notice
    const hints = {
      'desktop-entry': new Variant('s', entry),
      'suppress-sound': new Variant('b', silent),
    }
    const text = opened.readsMarkup ? escaped(body) : body
    const actions = click ? ['default', '打开'] : []
    const shown = [name, 0, entry, title, text, actions, hints, -1]
    const [id] = await opened.bus.call(SERVICE, 'Notify', 'susssasa{sv}i', shown)
    if (click) clicks.set(Number(id), click)
    return true
  } catch {
    line = null
    return false
  }
}
