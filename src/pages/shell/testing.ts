import { DesktopPreferences } from '@/web/model/client/desktop-preferences'
import type { ShellFrame, TaskEntry } from '@/web/model/client/desktop-state'

let made = 0

export const makeTask = (given: Partial<TaskEntry> = {}): TaskEntry => ({
  id: `task-${++made}`,
  title: '青禾 · 前端',
  kind: 'application',
  status: 'idle',
  bucket: 'queue',
  waitingReason: null,
  waitingLabel: '待你操作',
  attention: null,
  trace: '',
  queued: 0,
  archived: false,
  updatedAt: '2027-01-01T00:00:00Z',
  url: 'https://jobs.example/',
  applicationUrl: null,
  browserMode: 'human',
  positionId: null,
  originConversationId: null,
  ...given,
})

export const makeFrame = (
  given: Partial<ShellFrame> = {},
  preferences: Partial<DesktopPreferences> = {},
): ShellFrame => ({
  revision: 1,
  mode: 'browser',
  browserVisible: false,
  entryPresentation: null,
  workbenchError: null,
  activeTabId: null,
  taskId: undefined,
  tabs: [],
  metadata: null,
  preview: '',
  tasks: [],
  task: null,
  preferences: { ...DesktopPreferences.parse({}), ...preferences },
  ...given,
})
