import { randomBytes } from 'node:crypto'
import { Variant } from '@jellybrick/dbus-next'
import type { GlobalShortcut } from '@/platform/shell/port'
import { type Address, SessionBus } from './session-bus'

const PORTAL = {
  destination: 'org.freedesktop.portal.Desktop',
  path: '/org/freedesktop/portal/desktop',
}
const SHORTCUTS: Address = { ...PORTAL, interface: 'org.freedesktop.portal.GlobalShortcuts' }
const REQUEST: Address = { ...PORTAL, interface: 'org.freedesktop.portal.Request' }
const REGISTRY: Address = { ...PORTAL, interface: 'org.freedesktop.host.portal.Registry' }
/** The system asks the user, who may have left. */
const DECISION_MS = 120_000

type Results = Record<string, Variant>

const lines = new Set<Promise<SessionBus | null>>()

/** Has the combination reach the client from any program, as far as the desktop's portal gives it away. */
export async function register(entry: string, shortcut: GlobalShortcut): Promise<boolean> {
  const line = SessionBus.open()
  lines.add(line)
  const bus = await line
  const isBound = bus !== null && (await bind(bus, entry, shortcut).catch(() => false))
  if (!isBound) bus?.close()
  return isBound && lines.has(line)
}

/** The portal forgets what was bound over a line that has closed. */
export function unregisterAll(): void {
  for (const line of lines) void line.then((bus) => bus?.close())
  lines.clear()
}

async function bind(
  bus: SessionBus,
  entry: string,
  { keys, label, action }: GlobalShortcut,
): Promise<boolean> {
  // Older portals find out by themselves who asks.
  await bus.call(REGISTRY, 'Register', 'sa{sv}', [entry, {}]).catch(() => {})
  const ask = await openRequests(bus)
  const created = await ask('CreateSession', '', [], { session_handle_token: text(newToken()) })
  const session = created?.session_handle?.value
  if (typeof session !== 'string') return false
  await bus.listen(SHORTCUTS, ({ member, body: [of, id] }) => {
    if (member === 'Activated' && of === session && id === keys) action()
  })
  const wanted = { description: text(label), preferred_trigger: text(triggerOf(keys)) }
  const bound = await ask('BindShortcuts', 'oa(sa{sv})s', [session, [[keys, wanted]], ''], {})
  const given = bound?.shortcuts?.value
  return Array.isArray(given) && given.some(([id]) => id === keys)
}

const text = (value: string) => new Variant('s', value)
const newToken = () => `client_${randomBytes(8).toString('hex')}`

/** As the portal writes it: "CTRL+SHIFT+j". */
function triggerOf(keys: string): string {
  const parts = keys.replace('CommandOrControl', 'Ctrl').split('+')
  const key = parts.pop() ?? ''
  return [...parts.map((part) => part.toUpperCase()), key.toLowerCase()].join('+')
}

/** The portal takes a request, and answers later by a signal. Null when it or the user refuses. */
async function openRequests(bus: SessionBus) {
  const answers = new Map<string, (results: Results | null) => void>()
  await bus.listen(REQUEST, ({ path, member, body: [status, results] }) => {
    if (member !== 'Response') return
    answers.get(path)?.(status === 0 ? (results as Results) : null)
  })
  return async (member: string, signature: string, args: unknown[], options: Results) => {
    const token = newToken()
    const sender = bus.connection.name?.slice(1).replaceAll('.', '_')
    const path = `${PORTAL.path}/request/${sender}/${token}`
    let timer: NodeJS.Timeout | undefined
    const answer = new Promise<Results | null>((resolve) => {
      answers.set(path, resolve)
      timer = setTimeout(() => resolve(null), DECISION_MS)
    })
    try {
      const given = { ...options, handle_token: text(token) }
      await bus.call(SHORTCUTS, member, `${signature}a{sv}`, [...args, given])
      return await answer
    } finally {
      clearTimeout(timer)
    }
  }
}
