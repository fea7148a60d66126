import { setTimeout as sleep } from 'node:timers/promises'
import type { Shell, Size } from '@/platform/shell'
import type { ClientState } from '@/src/main/tasks'
import { openTestClient } from './testing-client'

interface TabsParts {
  shell: Shell
  size: Size
  /** The address of a page that sends nothing. */
  blank: string
  newState: () => ClientState
}

/**
 * Tabs for agents that need one for a few seconds. A new tab takes longer than what they do in it, so
 * each leaves its own to the next. Each has a window: a page that others cover is painted for no gain.
 */
export function shareTabs({ shell, size, blank, newState }: TabsParts) {
  const idle: ReturnType<typeof openWindow>[] = []

  function openWindow() {
    const window = shell.createWindow({ title: 'test', ...size })
    const state = newState()
    return { state, client: openTestClient({ shell, window, state, size }) }
  }

  /** Begins an agent's run on that page. */
  async function open(url: string) {
    const own = idle.pop() ?? openWindow()
    const { state, client } = own
    const [known] = state.tabs.values()
    await known?.view.page.load(url)
    const { task, ask } = known
      ? client.runAgain(state.tasks.get(known.taskId)!)
      : client.run('application', url)
    const stop = () => client.stopTask(task.id)

    /** Others go on in the tab, unless it closes with the page. */
    async function leave({ isClosed = false } = {}) {
      await stop()
      const [tab, ...opened] = state.tabs.values()
      for (const one of opened) client.close(one)
      if (tab && isClosed) client.close(tab)
      // A page that is just leaving by itself ends with the next one.
      else await tab?.view.page.load(blank).catch(() => {})
      idle.push(own)
    }

    return { ask, stop, leave, tab: () => state.tabs.get(task.activeTabId!)! }
  }

  return {
    open,
    /** Opened all at once, they would take a busy machine too long. */
    async prepare(count: number) {
      const opened: Awaited<ReturnType<typeof open>>[] = []
      while (opened.length < count) {
        const opening = await open(blank)
        await opening.ask('cdp_connect')
        const { page } = opening.tab().view
        while (page.loadingMainFrame || page.url !== blank) await sleep(50)
        opened.push(opening)
      }
      await Promise.all(opened.map((tab) => tab.leave()))
    },
  }
}
