import { z } from 'zod'
import { AttentionTodo } from '@/web/model/applications/attention'
import { PendingSubmission, SubmissionConfirmation } from '@/web/model/applications/task'
import { TaskMessage } from '@/web/model/applications/task-message'
import { CountInt } from '@/web/model/field-types'
import { DesktopPreferences } from './desktop-preferences'
import {
  BrowserMode,
  DesktopMessageContent,
  DesktopTaskKind,
  DesktopTaskMessage,
  DesktopTaskStatus,
  ProfileSource,
  StreamingReply,
  TaskBucket,
  WaitingReason,
} from './desktop-task'

/** The workbench's account as the client last saw it. */
export const DesktopAccount = z.object({
  account: z
    .object({
      uid: z.number().int().min(1),
      /** As the server's record of the user says. */
      heedsWords: z.boolean().optional(),
    })
    .nullable(),
  profiles: z.array(z.looseObject({ id: z.number(), name: z.string().nullish() })),
  selectedProfileId: z.number().int().nullable(),
  /** False after a refresh that failed. */
  connected: z.boolean(),
})
export type DesktopAccount = z.infer<typeof DesktopAccount>

export const BrowserCapabilities = z.object({
  observe: z.boolean(),
  screenshot: z.boolean(),
  act: z.boolean(),
  tabs: z.boolean(),
  run: z.boolean(),
  extensions: z.boolean(),
  autofill: z.boolean(),
})
export type BrowserCapabilities = z.infer<typeof BrowserCapabilities>

export const TabEntry = z.object({
  id: z.string(),
  taskId: z.string(),
  title: z.string(),
  url: z.string(),
  error: z.string().nullable(),
  /** Absent when the tab's page is gone. */
  canGoBack: z.boolean().optional(),
  canGoForward: z.boolean().optional(),
  ready: z.boolean().optional(),
  /** Clients that tell it can stop loading, and close a page. */
  loading: z.boolean().optional(),
})
export type TabEntry = z.infer<typeof TabEntry>

/** The last file that a task's user has taken from its pages. */
export const TaskDownload = z.object({
  id: z.string(),
  path: z.string(),
  state: z.enum(['running', 'saved', 'failed']),
})
export type TaskDownload = z.infer<typeof TaskDownload>

export const TaskEntry = z.object({
  id: z.string(),
  title: z.string(),
  kind: DesktopTaskKind,
  status: DesktopTaskStatus,
  bucket: TaskBucket,
  waitingReason: WaitingReason.nullable(),
  waitingLabel: z.string(),
  attention: z.string().nullable(),
  trace: z.string(),
  queued: CountInt,
  archived: z.boolean(),
  updatedAt: z.string(),
  url: z.string(),
  /** Where an application began, wherever its site has led since. */
  applicationUrl: z.string().nullable(),
  browserMode: BrowserMode,
  positionId: z.number().nullable(),
  originConversationId: z.string().nullable(),
})
export type TaskEntry = z.infer<typeof TaskEntry>

export const TaskDetail = z.object({
  id: z.string(),
  status: DesktopTaskStatus,
  attention: z.string().nullable(),
  profile: z.string(),
  profileId: z.number().nullable(),
  profileSource: ProfileSource,
  messages: z.array(DesktopTaskMessage).readonly(),
  started: z.boolean(),
  streaming: StreamingReply.nullable(),
  trace: z.string(),
  stopping: z.boolean(),
  inFlight: z.boolean(),
  title: z.string(),
  kind: DesktopTaskKind,
  originConversationId: z.string().nullable(),
  legacyMigrated: z.boolean(),
  delegatedApplicationIds: z.array(z.string()).readonly(),
  waitingReason: WaitingReason.nullable(),
  browserMode: BrowserMode,
  todo: AttentionTodo.nullable(),
  submissionConfirmation: SubmissionConfirmation.nullable(),
  pendingSubmission: PendingSubmission.nullable(),
})
export type TaskDetail = z.infer<typeof TaskDetail>

/** Everything the shell page draws. Only tasks and tabs of the signed-in account are in it. */
export const ShellSnapshot = z.object({
  /** Pages drop a state older than the one they show. */
  revision: CountInt,
  mode: z.enum(['browser', 'workbench']),
  executionMode: z.enum(['desktop', 'cloud']),
  browserVisible: z.boolean(),
  model: z.string().nullable(),
  agentError: z.string().nullable(),
  ready: z.boolean(),
  agentVersion: z.string(),
  capabilities: BrowserCapabilities,
  entryPresentation: z.enum(['login', 'demo']).nullable(),
  workbenchUrl: z.string(),
  backendApi: z.string(),
  workbenchError: z.string().nullable(),
  demoUrl: z.string(),
  activeTabId: z.string().nullable(),
  taskId: z.string().optional(),
  tabs: z.array(TabEntry),
  task: TaskDetail.nullable(),
  runningTaskId: z.string().nullable(),
  runningTaskIds: z.array(z.string()),
  preferences: DesktopPreferences,
  metadata: DesktopAccount.nullable(),
  /** The page an agent works on, as a JPEG data address, or empty. */
  preview: z.string(),
  detached: z.boolean(),
  download: TaskDownload.optional(),
  tasks: z.array(TaskEntry),
})
export type ShellSnapshot = z.infer<typeof ShellSnapshot>

/** As much of it as the shell page draws, and is told of each change. */
export const ShellFrame = ShellSnapshot.pick({
  revision: true,
  mode: true,
  browserVisible: true,
  entryPresentation: true,
  workbenchError: true,
  activeTabId: true,
  taskId: true,
  tabs: true,
  preferences: true,
  metadata: true,
  preview: true,
  download: true,
  tasks: true,
}).extend({
  task: TaskDetail.pick({
    title: true,
    kind: true,
    status: true,
    inFlight: true,
    stopping: true,
    legacyMigrated: true,
    started: true,
    browserMode: true,
  }).nullable(),
})
export type ShellFrame = z.infer<typeof ShellFrame>

const ChatMessage = TaskMessage.extend({ content: DesktopMessageContent })

/** What the chat view shows of the selected task. */
export const ChatState = z.object({
  revision: CountInt,
  ready: z.boolean(),
  agentError: z.string().nullable(),
  ownerUid: z.number().nullable(),
  task: z
    .object({
      id: z.string(),
      kind: DesktopTaskKind,
      applicationTasks: z.array(
        TaskEntry.pick({
          id: true,
          title: true,
          status: true,
          waitingLabel: true,
          attention: true,
        }),
      ),
      status: DesktopTaskStatus,
      inFlight: z.boolean(),
      stopping: z.boolean(),
      attention: z.string().nullable(),
      todo: AttentionTodo.nullable(),
      submissionConfirmation: SubmissionConfirmation.nullable(),
      pendingSubmission: PendingSubmission.nullable(),
      messages: z.array(ChatMessage),
      streaming: StreamingReply.nullable(),
    })
    .nullable(),
})
export type ChatState = z.infer<typeof ChatState>
/** As it travels: times are texts. */
export type ChatStateInput = z.input<typeof ChatState>

/** What the workbench needs to show a task's conversation and browser in its own pages. */
export const SurfaceState = z.object({
  revision: CountInt,
  taskId: z.string().nullable(),
  activeTabId: z.string().nullable(),
  task: TaskDetail.pick({
    id: true,
    title: true,
    kind: true,
    status: true,
    browserMode: true,
  }).nullable(),
  /** Of the selected task only. */
  tabs: z.array(TabEntry),
  preview: z.string(),
  /** In a window of its own. Absent where the client has none for it. */
  detachedTabId: z.string().nullable().optional(),
  download: TaskDownload.optional(),
  conversations: z.array(TaskEntry.pick({ id: true, title: true, updatedAt: true })),
  /** Those that haven't been ended, the latest first. Absent where the client is an older one. */
  applications: z
    .array(TaskEntry.pick({ id: true, title: true, status: true, waitingLabel: true }))
    .optional(),
})
export type SurfaceState = z.infer<typeof SurfaceState>
