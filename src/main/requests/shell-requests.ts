import { currentTask, type DesktopTask, ownsTask } from '@/src/main/tasks'
import type { PreferenceChange, shellBridge } from '@/web/model/client/desktop-bridges'
import type { DesktopPreferences } from '@/web/model/client/desktop-preferences'
import type { BridgeHandlers } from '@/web/model/client/page-bridge'
import { changeSettings } from './change-settings'
import { detachBrowser } from './detach-browser'
import { ignoreLoad, operateTab } from './operate-tab'
import type { RequestParts } from './request-parts'
import { shellTaskRequests } from './shell-task-requests'
import { takeThumbnail } from './thumbnail'

/** The window's own page. */
export function shellRequests(parts: RequestParts): BridgeHandlers<typeof shellBridge> {
  const { state, windowState, account, tabs, publisher, layout } = parts
  const { snapshot, publish } = publisher
  /** Every change is answered with the state after it. */
  const after = async (change: unknown) => {
    await change
    return snapshot()
  }
  return {
    state: (revision) => (revision === publisher.revision() ? null : snapshot()),
    layout(rectangles) {
      windowState.nativeBounds = rectangles
      layout()
      return null
    },
    overlay(open) {
      windowState.overlayOpen = open
      layout()
      return null
    },
    mode(mode) {
      state.mode = mode
      if (mode === 'browser') state.preferences.section = 'assistant'
      layout()
      publish()
      return snapshot()
    },
    execution(mode) {
      state.executionMode = mode
      parts.track('desktop_execution_mode_changed', { mode })
      publish()
      return snapshot()
    },
    open: (url) => after(tabs.createTab(url)),
    select(id) {
      tabs.selectTab(id)
      return snapshot()
    },
    close: (id) => after(parts.closeTab(id)),
    navigate: (url) => after(operateTab(parts, 'navigate', url).catch(ignoreLoad)),
    back: () => after(operateTab(parts, 'back')),
    forward: () => after(operateTab(parts, 'forward')),
    reload: () => after(operateTab(parts, 'reload')),
    stopLoading: () => after(operateTab(parts, 'stop')),
    stopDownload: () => after(state.downloads.get(currentTask(state)?.id ?? '')?.cancel()),
    detach: () => after(detachBrowser(parts)),
    section: (section, subpage) => after(parts.navigateSection(section, subpage)),
    selectProfile: (id) => after(account.selectProfile(id, true)),
    onboarding() {
      parts.openWorkbench('/onboarding')
      return snapshot()
    },
    assistantTab: (tab) =>
      after(tab === 'conversation' ? showConversation(parts) : showApplications(parts)),
    async batch(input) {
      await parts.applications.startBatch(input)
      state.preferences.bucket = 'queue'
      showApplications(parts)
      return snapshot()
    },
    preferences: (change) => after(changePreferences(parts, change)),
    async workspace(name) {
      const answer = await account.workspaceRead(name)
      if (name === 'profiles') await account.refreshAccount()
      return answer
    },
    thumbnail: (taskId) => takeThumbnail(state, taskId),
    ...shellTaskRequests(parts, after),
  }
}

/** The remembered conversation, else the latest one, else a new one. */
async function showConversation({ state, control }: RequestParts): Promise<void> {
  const isOwn = (task?: DesktopTask) => task?.kind === 'conversation' && ownsTask(state, task)
  const remembered = state.tasks.get(state.preferences.conversationId ?? '')
  const [latest] = [...state.tasks.values()]
    .filter(isOwn)
    .toSorted((a, b) => b.updatedAt.localeCompare(a.updatedAt))
  const task = isOwn(remembered) ? remembered : latest
  if (task) await control.selectTask(task.id)
  else control.newConversation()
}

function showApplications({ state, savePreferences, layout, publisher }: RequestParts): void {
  Object.assign(state.preferences, {
    section: 'assistant',
    assistantTab: 'applications',
    applicationDetail: false,
  } satisfies Partial<DesktopPreferences>)
  state.mode = 'browser'
  savePreferences()
  layout()
  publisher.publish()
}

async function changePreferences(parts: RequestParts, asked: PreferenceChange): Promise<void> {
  const changing = changeSettings(parts, asked)
  // More may run at once now.
  parts.drainQueue()
  const { bucket: _, ...settings } = await changing
  for (const [key, value] of Object.entries(settings)) {
    parts.track('desktop_preference_changed', { key, value })
  }
}
