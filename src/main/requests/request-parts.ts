import type { AppWindow, Shell } from '@/platform/shell'
import type { Account } from '@/src/main/account'
import type { Agent } from '@/src/main/agent'
import type { Applications } from '@/src/main/applications'
import type { LaunchSettings } from '@/src/main/preferences'
import type { Prompt, RunningTurn, RunWitnesses, TaskControl, TaskControls } from '@/src/main/runs'
import type { Tabs } from '@/src/main/tabs'
import type { ClientState } from '@/src/main/tasks'
import type { DetachedBrowser, NativeFeatures, Publisher, WindowState } from '@/src/main/window'

/** What the pages' requests act on. */
export interface RequestParts {
  shell: Pick<Shell, 'dialogs' | 'notifications'>
  /** Fails while there is none. */
  window: () => AppWindow
  settings: LaunchSettings
  state: ClientState
  windowState: WindowState
  leases: TaskControls
  control: TaskControl
  tabs: Tabs
  closeTab: (id: string) => Promise<void>
  account: Account
  forgetAccount: (uid: number) => Promise<void>
  agent: Pick<Agent, 'send'>
  applications: Applications
  witnesses: RunWitnesses
  drainQueue: () => void
  prompt: Prompt
  answerQuestion: RunningTurn['answerQuestion']
  /** Brings this page of the workbench before the user. */
  openWorkbench: (path: string) => void
  /** Where people log in; afterwards they are back at their page. */
  openLogin: () => void
  navigateSection: (section: string, subpage?: string | null) => Promise<void>
  track: (event: string, details: object) => void
  publisher: Publisher
  layout: () => void
  savePreferences: () => void
  native: NativeFeatures
  detached: DetachedBrowser
}
