import type { AppWindow, Preventable, Question, Shell } from '@/platform/shell'
import { bridgeOf } from '@/src/main/bridges'
import type { ClientState } from '@/src/main/tasks'
import { LEAST_SIZE } from '@/src/main/window'
import { shellBridge } from '@/web/model/client/desktop-bridges'

export interface MainWindowParts {
  shell: Pick<Shell, 'createWindow'>
  state: Pick<ClientState, 'closing' | 'preferences'>
  isAutomated: boolean
  /** Something of the client stays on the screen without its window. */
  hasWayBack: () => boolean
  /** Asks first when text would be lost, or what is handed over. */
  quit: (question?: Question) => unknown
  layout: () => void
  publish: () => void
}

/** Closing the window would end what the user wants to go on, or leave no way back to it. */
const endOfWork: Question = {
  message: '退出岚舟求职？',
  detail:
    '任务、没发送的文字和附件都会保存。招聘网站上填了还没提交的内容会丢失；助手正在进行的操作会中断，下次打开后发送“继续”即可。',
  buttons: ['退出', '取消'],
  cancelButton: 1,
}

export function createMainWindow({
  shell,
  state,
  isAutomated,
  hasWayBack,
  quit,
  layout,
  publish,
}: MainWindowParts): AppWindow {
  const window = shell.createWindow({
    title: '岚舟求职 · 桌面试用版',
    width: 1440,
    height: 900,
    minWidth: LEAST_SIZE.width,
    minHeight: LEAST_SIZE.height,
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
    if (state.closing) return
    // Tasks that can't be saved keep the window open.
    request.prevent()
    if (isAutomated || !state.preferences.keepBackground) quit()
    else if (hasWayBack()) window.hide()
    else quit(endOfWork)
  })
  return window
}

export function showWindow(window: AppWindow | null): void {
  if (!window || window.destroyed) return
  if (window.minimised) window.restore()
  window.show()
  window.focus()
}
