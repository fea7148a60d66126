import { findBrowserUrl } from '@/platform/agent-pages'
import type { NewWindowRequest, Page, Preventable } from '@/platform/shell'
import {
  addNotice,
  currentTask,
  type DesktopTask,
  finishedTask,
  type TaskTab,
} from '@/src/main/tasks'
import { ownComputerText } from '@/web/model/agents/message-texts'
import { PAGE_GONE } from '@/web/model/browsers/page-error'
import { partitionName, type TabOptions, type TabParts } from './tab-parts'

const ABORTED = -3
/** Some pages wait for ever for a picture or a count of visits. */
const READABLE_AFTER = 4000

type OpenTab = (url: string, task: DesktopTask, options: TabOptions) => Promise<unknown>

const BLANK = 'about:blank'

/** Ties what happens in a page to its task. */
export function watchPage(
  parts: TabParts,
  tab: TaskTab,
  task: DesktopTask,
  openTab: OpenTab,
  opener?: Page,
): void {
  const { state, runs, shown } = parts
  const { page } = tab.view
  guardAddresses(parts, tab, task, openTab)
  page.onLead((from, url) => mayLeadOn(parts, task, from || opener?.url || '', url))
  page.onBeforeLeave((sendsAgain) => mayLeave(parts, task, sendsAgain ? SENDING_AGAIN : LEAVING))

  const setError = (error: string | null) => {
    if (tab.error === error) return
    tab.error = error
    // What has gone wrong is told in the page's place.
    shown.layout()
  }

  noteReadable(parts, tab)
  page.on('domReady', () => parts.recorder?.inject(tab))
  let isReload = false
  page.on('navigationStarted', ({ mainFrame, sameDocument, ...started }) => {
    if (!mainFrame || sameDocument) return
    isReload = started.isReload === true
    // With its document goes what has been recorded in it.
    void parts.recorder?.collect(tab)
  })
  page.on('titleChanged', (title) => {
    tab.title = title
    shown.publish()
  })
  let hasOpened = false
  page.on('navigated', ({ url, sameDocument }) => {
    const isBack = hasOpened && url === tab.url && Boolean(task.submissionConfirmation)
    // The page that follows a form which its user has sent may have its address.
    if (!sameDocument && task.activeTabId === tab.id && (isReload || isBack)) runs.loseForm(task)
    // What has become of a file was read on the page before, unless that was out of sight.
    const { state: download = 'running' } = state.downloads.get(task.id) ?? {}
    const isRead = tab.view.visible && download !== 'running'
    if (!sameDocument && isRead) state.downloads.delete(task.id)
    hasOpened = true
    if (!sameDocument) tab.isOutOfOrder = false
    tab.url = url
    setError(null)
    task.lastBrowserUrl = findBrowserUrl(url, state.workbenchOrigin) ?? task.lastBrowserUrl
    shown.publish()
  })
  page.on('loadFailed', ({ code, description, mainFrame }) => {
    if (!mainFrame || code === ABORTED) return
    setError(`${description} (${code})`)
    tab.title = '页面暂时无法加载'
    runs.drainQueue()
    shown.publish()
  })
  page.on('loadingStarted', () => shown.publish())
  page.on('download', (download) => {
    state.downloads.set(task.id, download)
    shown.publish()
  })
  page.on('loadFinished', () => void settleLogin(parts, tab, task))
  page.on('loadingStopped', () => {
    runs.drainQueue()
    shown.publish()
  })
  page.on('rendererGone', () => {
    if (state.closing || finishedTask(task)) return
    setError(PAGE_GONE)
    void runs.stopTask(task.id)
    task.attention = '招聘网页意外退出，助手已停下。请刷新网页、核对已填内容，再发送“继续”。'
    shown.publish()
  })
}

/** Its user reads what a page was kept from. */
export async function mayLeadOn(
  { mayLead, leases, shown }: Pick<TabParts, 'mayLead' | 'leases' | 'shown'>,
  task: DesktopTask,
  from: string,
  url: string,
): Promise<boolean> {
  if (await mayLead(from, url)) return true
  addNotice(task, ownComputerText(url), leases.has(task.id) ? 'RUNNING' : 'IDLE')
  shown.publish()
  return false
}

/** An agent can begin a while after the document is there, though something in it never comes. */
function noteReadable({ runs }: TabParts, tab: TaskTab): void {
  const { page } = tab.view
  let timer: NodeJS.Timeout | undefined
  const forget = () => clearTimeout(timer)
  page.on('domReady', () => {
    forget()
    timer = setTimeout(() => {
      tab.isReadable = true
      runs.drainQueue()
    }, READABLE_AFTER)
  })
  page.on('navigationStarted', ({ mainFrame, sameDocument }) => {
    if (!mainFrame || sameDocument) return
    forget()
    tab.isReadable = false
  })
  page.on('loadingStopped', forget)
  page.on('destroyed', forget)
}

async function settleLogin(parts: TabParts, tab: TaskTab, task: DesktopTask): Promise<void> {
  const { page } = tab.view
  const partition = parts.shell.partition(partitionName(task))
  const mustReload = await parts.logins?.settle(partition, page).catch(() => false)
  if (!mustReload) parts.runs.drainQueue()
  else if (!page.destroyed) page.reload()
}

function guardAddresses(
  parts: TabParts,
  { view: { page } }: TaskTab,
  task: DesktopTask,
  openTab: OpenTab,
): void {
  const { state, leases, shown } = parts
  const guard = (navigation: Preventable & { url: string }) => {
    if (!findBrowserUrl(navigation.url, state.workbenchOrigin)) navigation.prevent()
  }
  page.on('willNavigate', guard)
  page.on('willRedirect', guard)

  const tell = (text: string) => {
    task.attention = text
    shown.publish()
  }
  const openLink = async (url: string, given: TabOptions = {}) => {
    const activate = currentTask(state) === task
    // Its user may have pressed in a page that has a window of its own.
    if (activate && !leases.has(task.id)) parts.window().focus()
    try {
      await openTab(url, task, { activate, opener: page, ...given })
    } catch (error) {
      tell(error instanceof Error ? error.message : String(error))
    }
  }
  page.onNewWindow(({ url, hasPostBody, window }: NewWindowRequest) => {
    // The address of an empty window comes later, and is looked at then.
    const address = url === BLANK && window ? url : findBrowserUrl(url, state.workbenchOrigin)
    if (address && window) void openLink(address, { window, hasPostBody, internalBlank: true })
    else if (hasPostBody) tell('网站请求以 POST 打开新窗口，请手动操作')
    else if (address) void openLink(address)
    else tell('此链接需要在系统浏览器或网站原入口打开')
  })
}

const LEAVING = {
  message: '离开这个页面？',
  detail: '页面上还没保存的内容可能会丢失。',
  buttons: ['留在页面', '离开'],
}
const SENDING_AGAIN = {
  message: '把表单再提交一次？',
  detail:
    '这个页面是提交表单后打开的，重新打开会把同样的内容再提交一次。企业已经收到时，会变成两份申请。',
  buttons: ['不再提交', '再提交一次'],
}

/** An agent's page stays without asking; otherwise the user decides over what was typed or sent. */
async function mayLeave(
  parts: TabParts,
  task: DesktopTask,
  question: typeof LEAVING,
): Promise<boolean> {
  if (parts.state.closing) return true
  if (parts.leases.has(task.id)) return false
  const goOn = 1
  const answer = await parts.shell.dialogs.ask(parts.window(), {
    ...question,
    defaultButton: 0,
    cancelButton: 0,
  })
  return answer === goOn
}
