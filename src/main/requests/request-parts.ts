import type { Account } from '@/src/main/account'
import type { Prompt, RunningTurn, TaskControl, TaskControls } from '@/src/main/runs'
import type { Tabs } from '@/src/main/tabs'
import type { ClientState } from '@/src/main/tasks'
import type { Publisher, WindowState } from '@/src/main/window'

/** What the pages' requests act on. */
export interface RequestParts {
  state: ClientState
  windowState: WindowState
  leases: TaskControls
  control: TaskControl
  tabs: Tabs
  account: Account
  prompt: Prompt
  answerQuestion: RunningTurn['answerQuestion']
  navigateSection: (section: string, subpage?: string | null) => Promise<void>
  track: (event: string, details: object) => void
  publisher: Publisher
  layout: () => void
  savePreferences: () => void
  /** The workbench's own count of waiting tasks. */
  setTodoCount: (count: number | null) => void
}
