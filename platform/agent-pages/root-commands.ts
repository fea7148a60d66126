import type { AgentTab } from './page-types'
import { type Params, type Peer, send } from './peer'
import { SubmissionGuard } from './submission-guard'

/** A browser-level command as it arrived, with the tabs that its task has at this moment. */
export interface RootCommand {
  peer: Peer
  params: Params
  tabs: readonly AgentTab[]
  /** The tab that the command names; fails for one that is not the task's. */
  target: () => AgentTab
  /** Came on a further browser-level session. */
  isFurther: boolean
}

export interface RootParts {
  app: { readonly engineVersion: string; readonly scriptEngineVersion: string }
  windowBounds: () => { x: number; y: number; width: number; height: number }
  createTab: (url: string, taskId: string) => Promise<AgentTab>
  selectTab: (id: string, taskId: string) => Promise<void>
  closeTab: (id: string) => Promise<void>
  prepare: (tab: AgentTab) => Promise<void>
  attach: (peer: Peer, tab: AgentTab) => Promise<string>
  attachAgain: (peer: Peer, tab: AgentTab) => Promise<string>
}

export const targetInfo = ({ cdpTargetId: targetId, taskId, view, url }: AgentTab) => ({
  targetId,
  type: 'page',
  browserContextId: `task-${taskId}`,
  title: SubmissionGuard.of(view.page).secrets.hideIn(view.page.title),
  url: view.page.url || url,
  attached: true,
  canAccessOpener: false,
})

const browserInfo = {
  targetId: 'browser',
  type: 'browser',
  title: 'Vandu task browser',
  url: '',
  attached: true,
  canAccessOpener: false,
}

type Answer = object | void

/** A browser that consists of one task's tabs. */
export function createRootCommands(
  parts: RootParts,
): Record<string, (command: RootCommand) => Answer | Promise<Answer>> {
  const bounds = () => ({ bounds: parts.windowBounds() })
  return {
    'Browser.getVersion': ({ tabs }) => ({
      protocolVersion: '1.3',
      product: `Chrome/${parts.app.engineVersion}`,
      revision: '',
      userAgent: tabs[0]?.view.page.userAgent ?? '',
      jsVersion: parts.app.scriptEngineVersion,
    }),
    'Browser.setDownloadBehavior': () => {},
    'Browser.getWindowForTarget': ({ target }) => {
      target()
      return { windowId: 1, ...bounds() }
    },
    'Browser.getWindowBounds': bounds,
    'Browser.setWindowBounds': () => {
      throw new Error('窗口尺寸由桌面界面管理')
    },
    // The connection ends with the answer.
    'Browser.close': () => {},
    'Target.getBrowserContexts': () => ({ browserContextIds: [] }),
    'Target.getTargets': ({ tabs }) => ({ targetInfos: tabs.map(targetInfo) }),
    'Target.getTargetInfo': ({ params, target }) => ({
      targetInfo: params.targetId === undefined ? browserInfo : targetInfo(target()),
    }),
    'Target.setDiscoverTargets': ({ peer, params, tabs }) => {
      peer.discover = params.discover === true
      if (!peer.discover) return
      for (const tab of tabs) {
        send(peer, { method: 'Target.targetCreated', params: { targetInfo: targetInfo(tab) } })
      }
    },
    'Target.setAutoAttach': async ({ peer, params, tabs }) => {
      peer.autoAttach = params.autoAttach === true
      if (!peer.autoAttach) return
      for (const tab of tabs) await parts.attach(peer, tab)
    },
    'Target.attachToBrowserTarget': ({ peer }) => {
      const sessionId = `browser-${++peer.serial}`
      peer.browserSessions.add(sessionId)
      return { sessionId }
    },
    'Target.attachToTarget': async ({ peer, target, isFurther }) => ({
      sessionId: await (isFurther ? parts.attachAgain : parts.attach)(peer, target()),
    }),
    'Target.detachFromTarget': ({ peer, params }) => {
      const id = String(params.sessionId)
      peer.sessions.delete(id)
      peer.browserSessions.delete(id)
    },
    'Target.activateTarget': ({ peer, target }) => parts.selectTab(target().id, peer.route.taskId),
    'Target.createTarget': async ({ peer, params }) => {
      const url = typeof params.url === 'string' && params.url ? params.url : 'about:blank'
      const tab = await parts.createTab(url, peer.route.taskId)
      await parts.prepare(tab)
      return { targetId: tab.cdpTargetId }
    },
    'Target.closeTarget': async ({ target }) => {
      await parts.closeTab(target().id)
      return { success: true }
    },
  }
}
