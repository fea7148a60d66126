import { randomUUID } from 'node:crypto'
import { BINDING, WORLD } from '@/platform/chromium/attendance'
import { pageCall, type Session } from '@/platform/chromium/protocol'
import type { Bridge } from '@/platform/shell/port'
import { originOf } from './addresses'
import carryCalls from './in-page/carry-calls.js?in-page'
import exposeBridge from './in-page/expose-bridge.js?in-page'
import keepOpeners from './in-page/keep-openers.js?in-page'
import watchPage from './in-page/watch-page.js?in-page'
import watchWindows from './in-page/watch-windows.js?in-page'

export interface Outfit {
  bridge: Bridge | undefined
  /** The bridge's origin as the page sees it. */
  bridgeOrigin: string
  shortcuts: string[]
  userAgent: string | null
  /** Address patterns that the host serves itself. */
  served: string[]
}

/** What the scripts in every frame are told. */
export interface WatchOptions {
  shortcuts: string[]
  /** Whether what the page opens may be shown as a window of its own. */
  mayStay: boolean
}

/** Gives a page its scripts and switches on what the host listens to, before anything is loaded. */
export async function dress(session: Session, outfit: Outfit): Promise<void> {
  const documents = { urlPattern: '*', resourceType: 'Document' }
  const { shortcuts, bridge } = outfit
  await Promise.all([
    session.send('Inspector.enable'),
    ...watch(session, { shortcuts, mayStay: !bridge }),
    ...addScripts(session, bridgeScripts(outfit)),
    // Pages that an agent drives work on while the user is elsewhere; the client's own ask where the
    // keyboard is, to come up over nothing that is being written.
    session.send('Emulation.setFocusEmulationEnabled', { enabled: !outfit.bridge }),
    // A page's service worker would answer for it before the address is checked.
    session.send('Network.setBypassServiceWorker', { bypass: true }),
    session.send('Fetch.enable', {
      patterns: [documents, ...outfit.served.map((urlPattern) => ({ urlPattern }))],
    }),
    outfit.userAgent &&
      session.send('Emulation.setUserAgentOverride', { userAgent: outfit.userAgent }),
  ])
}

/** A frame from another site runs in a process of its own and waits there until it is dressed, too. */
export async function dressFrame(session: Session, options: WatchOptions): Promise<void> {
  await Promise.all([...watch(session, options), session.send('Runtime.runIfWaitingForDebugger')])
}

function watch(session: Session, options: WatchOptions): Promise<unknown>[] {
  return [
    session.send('Page.enable'),
    // The binding is missing in pages unless this comes first.
    session.send('Runtime.enable'),
    session.send('Runtime.addBinding', { name: BINDING, executionContextName: WORLD }),
    ...addScripts(session, [
      { worldName: WORLD, source: pageCall(watchPage, { shortcuts: options.shortcuts }) },
      { worldName: WORLD, source: pageCall(watchWindows, options) },
      { source: pageCall(keepOpeners, options) },
    ]),
    session.send('Target.setAutoAttach', {
      autoAttach: true,
      waitForDebuggerOnStart: true,
      flatten: true,
      // The browser stops workers, too; whoever is not attached to them never lets them go on.
      filter: [{ type: 'iframe' }, { type: 'worker' }, { exclude: true }],
    }),
  ]
}

function addScripts(session: Session, scripts: { source: string; worldName?: string }[]) {
  // A window that another page has opened has its first document already.
  return scripts.map((script) =>
    session.send('Page.addScriptToEvaluateOnNewDocument', { ...script, runImmediately: true }),
  )
}

function bridgeScripts({ bridge, bridgeOrigin }: Outfit) {
  if (!bridge) return []
  const config = {
    ...bridge,
    values: bridge.values ?? {},
    origin: originOf(bridgeOrigin),
    // An event name that no page can guess, used once before its scripts run.
    handOver: `shell-${randomUUID()}`,
    channel: `Error invoking remote method '${bridge.name}.`,
  }
  return [
    { worldName: WORLD, source: pageCall(carryCalls, config) },
    { source: pageCall(exposeBridge, config) },
  ]
}
