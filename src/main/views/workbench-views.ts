import type { Preventable, Shell, View } from '@/platform/shell'
import { bridgeOf } from '@/src/main/bridges'
import type { LaunchSettings } from '@/src/main/preferences'
import { sameWorkbench } from '@/src/main/workbench'
import { chatBridge, workbenchBridge } from '@/web/model/client/desktop-bridges'

export const WORKBENCH_PARTITION = 'vandu-workbench'

/** The first version of the client whose pages place its native views. */
const SHELL_VERSION = 1
const ABORTED = -3

type ViewParts = {
  shell: Pick<Shell, 'createView' | 'app'>
  settings: LaunchSettings
  publish: () => void
}

export interface WorkbenchViewParts extends ViewParts {
  /** The workbench asks for a new window. */
  openLink: (url: string) => void
  /** Another document has come, which has yet to say where the other views go. */
  onArrival: () => void
  /** Null when the workbench has loaded. */
  onLoaded: (error: string | null) => void
}

export function createWorkbenchView(parts: WorkbenchViewParts): View {
  const { shell, settings, publish, openLink, onArrival, onLoaded } = parts
  const { workbenchUrl, workbenchOrigin: origin, isShared } = settings
  const values = { version: shell.app.version, shellVersion: SHELL_VERSION, isFramed: !isShared }
  const view = shell.createView({
    partition: WORKBENCH_PARTITION,
    bridge: bridgeOf(workbenchBridge, { origin, values }),
  })
  const { page } = view
  const guard = (navigation: Preventable & { url: string }) => {
    if (!sameWorkbench(navigation.url, workbenchUrl)) navigation.prevent()
  }
  page.on('willNavigate', guard)
  page.on('willRedirect', guard)
  page.onNewWindow(({ url }) => openLink(url))
  page.on('navigated', ({ sameDocument }) => {
    if (!sameDocument) onArrival()
  })
  page.on('loadFailed', ({ code, description, mainFrame }) => {
    if (!mainFrame || code === ABORTED) return
    onLoaded(`工作台连接失败：${description}；内置浏览器可独立试用`)
    publish()
  })
  page.on('loadFinished', () => {
    onLoaded(null)
    publish()
  })
  view.visible = false
  return view
}

export interface ChatViewParts extends ViewParts {
  /** The conversation never leaves its page: its links open elsewhere. */
  openLink: (url: string) => void
}

export const chatUrlOf = ({ workbenchUrl }: LaunchSettings) =>
  new URL('/desktop-chat', workbenchUrl).href

export function createChatView({ shell, settings, publish, openLink }: ChatViewParts): View {
  const view = shell.createView({
    partition: WORKBENCH_PARTITION,
    bridge: bridgeOf(chatBridge, {
      origin: settings.workbenchOrigin,
      values: { version: shell.app.version },
    }),
  })
  const { page } = view
  const lead = (navigation: Preventable & { url: string }) => {
    navigation.prevent()
    openLink(navigation.url)
  }
  page.on('willNavigate', lead)
  page.on('willRedirect', lead)
  page.onNewWindow(({ url }) => openLink(url))
  page.on('loadFinished', publish)
  view.visible = false
  return view
}
