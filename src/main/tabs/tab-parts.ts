import type { MayLead } from '@/platform/agent-pages'
import type { AppWindow, OpenedWindow, Page, Partition, Shell } from '@/platform/shell'
import type { ClientState, DesktopTask, PageController, TaskTab } from '@/src/main/tasks'

export interface TabOptions {
  /** Shows the new tab. */
  activate?: boolean
  /** Lets the tab begin at `about:blank`. */
  internalBlank?: boolean
  /** The page that opens the tab. */
  opener?: Page
  /** The opener's own window, for the tab to show. */
  window?: OpenedWindow
  /** It gets what a form has sent, which is not to be sent again. */
  hasPostBody?: boolean
}

export interface TabParts {
  shell: Pick<Shell, 'createView' | 'partition' | 'dialogs'>
  /** The main window. */
  window: () => AppWindow
  state: ClientState
  configureSession: (partition: Partition) => void
  /** Whether one address may lead to another. */
  mayLead: MayLead
  createController: (page: Page, tabId: string, assertActive: () => void) => PageController
  leases: { has(taskId: string): boolean; assert(taskId: string, epoch: string): void }
  runs: {
    drainQueue(): void
    stopTask(taskId: string): Promise<void>
    /** Its page is opened anew. */
    loseForm(task: DesktopTask): void
  }
  /** What puts the state before the user. */
  shown: {
    layout(): void
    publish(): void
    clearPreview(): void
    /** Takes the tab back from a window of its own, if it is in one. */
    returnDetached(tabId: string): void
  }
  /** Exchanges the logins to recruiting sites with the account. */
  logins?: {
    pull(task: DesktopTask, partition: Partition, url: string, deadline: number): Promise<unknown>
    /** True when the page has to be loaded again. */
    settle(partition: Partition, page: Page): Promise<boolean>
  }
  recorder?: {
    /** A new document is there. */
    inject(tab: TaskTab): void
    /** Fetches what has been recorded by now. */
    collect(tab: TaskTab): Promise<void>
  }
}

export interface TabFollower {
  /** The tab counts as open when this is done. */
  added(tab: TaskTab): Promise<void>
  removed(tab: TaskTab): void
}

export const FOREIGN_TASK = '这个任务属于其他登录账户'

/** Each account keeps its logins to itself. */
export function partitionName({ ownerUid }: Pick<DesktopTask, 'ownerUid'>): string {
  return `vandu-recruitment-${ownerUid ?? 'guest'}`
}
