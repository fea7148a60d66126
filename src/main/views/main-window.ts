import type { AppWindow, Preventable, Shell } from '@/platform/shell'
import { bridgeOf } from '@/src/main/bridges'
import { shellBridge } from '@/web/model/desktop-bridges'

export interface MainWindowParts {
  shell: Pick<Shell, 'createWindow'>
  /** Closing the window leaves the client at work. */
  staysOpen: () => boolean
  layout: () => void
  publish: () => void
}

export function createMainWindow({
  shell,
  staysOpen,
  layout,
  publish,
}: MainWindowParts): AppWindow {
  const window = shell.createWindow({
    title: '岚舟求职 · 桌面试用版',
    width: 1440,
    height: 900,
    minWidth: 1000,
    minHeight: 640,
    background: '#ffffff',
    show: false,
    bridge: bridgeOf(shellBridge),
  })
  const stay = (navigation: Preventable) => navigation.prevent()
  window.page.on('willNavigate', stay)
  window.page.on('willRedirect', stay)
  window.page.on('loadFinished', publish)
  window.on('resize', layout)
  window.on('close', (request) => {
    if (!staysOpen()) return
    request.prevent()
    window.hide()
  })
  return window
}

export function showWindow(window: AppWindow | null): void {
  if (!window || window.destroyed) return
  if (window.minimised) window.restore()
  window.show()
  window.focus()
}
