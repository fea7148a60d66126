import { Variant } from '@jellybrick/dbus-next'
import { SessionBus } from './session-bus'

const PATH = '/com/canonical/unity/launcherentry/1'
const INTERFACE = 'com.canonical.Unity.LauncherEntry'

let line: Promise<SessionBus | null> | null = null
let shown = 0

/** Puts the count on the client's entry in the desktop's dock or task bar; 0 removes it. */
export async function showBadge(entry: string, count: number): Promise<void> {
  if (count === shown) return
  shown = count
  line ??= SessionBus.open()
  const bus = await line
  const properties = {
    count: new Variant('x', BigInt(count)),
    'count-visible': new Variant('b', count > 0),
  }
  bus?.signal(PATH, INTERFACE, 'Update', 'sa{sv}', [`application://${entry}.desktop`, properties])
}
