import { z } from 'zod'
import { QuestionAnswer } from '@/web/model/agents/question'
import { RecommendationAttribution } from '@/web/model/jobs/recommendation'
import { ChatState, ShellFrame, ShellSnapshot, SurfaceState } from './desktop-state'
import { DesktopTaskStatus, TaskBucket } from './desktop-task'
import type { BridgeContract, PageBridge } from './page-bridge'

const nothing = z.void()
const none = z.tuple([])
const oneText = z.tuple([z.string()])
const DesktopId = z.string().regex(/^[0-9a-f-]{36}$/)

export const Rectangle = z.object({
  x: z.number(),
  y: z.number(),
  width: z.number(),
  height: z.number(),
})
export type Rectangle = z.infer<typeof Rectangle>

/** A place that makes no sense counts as not reported. */
const Place = Rectangle.nullish().catch(null)

export const ExecutionMode = z.enum(['desktop', 'cloud'])
const ViewMode = z.enum(['browser', 'workbench'])

export const ProfileSummary = z.object({
  id: z.number().nullable(),
  name: z.string().nullable(),
  ownerUid: z.number().nullable(),
})
export type ProfileSummary = z.infer<typeof ProfileSummary>

export const ProfileText = z.string().max(100_000)

export const BatchInput = z.object({
  urls: z.array(z.string()),
  profile: z.string(),
  limit: z.number().optional().catch(undefined),
  start: z.boolean(),
})
export type BatchInput = z.infer<typeof BatchInput>

const setting = z.boolean().optional().catch(undefined)

/** Settings that make no sense are left as they are. */
const SettingChange = z.object({
  keepBackground: setting,
  notifications: setting,
  tray: setting,
  globalShortcut: setting,
  syncLogins: setting,
})
export const PreferenceChange = SettingChange.extend({
  maxConcurrent: z.number().int().min(1).max(5).optional().catch(undefined),
  bucket: TaskBucket.optional().catch(undefined),
})
export type PreferenceChange = z.infer<typeof PreferenceChange>

const snapshotAfter = <Args extends z.ZodType<unknown[]>>(args: Args, refusal?: string) => ({
  args,
  answer: ShellSnapshot,
  ...(refusal !== undefined && { refusal }),
})

/** What the user of a site's page wants of the pane around it. */
const BrowserKey = z.enum(['address', 'close'])

/** The window's own page. */
export const shellBridge = {
  name: 'vandu',
  calls: {
    /** Null when the page already shows this revision. */
    state: { args: z.tuple([z.number().nullish()]), answer: ShellSnapshot.nullable() },
    open: snapshotAfter(oneText),
    select: snapshotAfter(oneText),
    close: snapshotAfter(oneText),
    navigate: snapshotAfter(oneText),
    back: snapshotAfter(none),
    forward: snapshotAfter(none),
    reload: snapshotAfter(none),
    stopLoading: snapshotAfter(none),
    stopDownload: snapshotAfter(none),
    mode: snapshotAfter(z.tuple([ViewMode]), '模式无效'),
    execution: snapshotAfter(z.tuple([ExecutionMode]), '执行方式无效'),
    prompt: snapshotAfter(oneText),
    stop: snapshotAfter(none),
    profile: snapshotAfter(z.tuple([ProfileText]), '资料过长'),
    exportChat: snapshotAfter(none),
    selectProfile: snapshotAfter(z.tuple([z.number()]), '档案不存在，请刷新后重试'),
    section: snapshotAfter(z.tuple([z.string(), z.string().nullish()]), '页面不存在'),
    onboarding: snapshotAfter(none),
    assistantTab: snapshotAfter(z.tuple([z.enum(['conversation', 'applications'])]), '页签无效'),
    layout: {
      args: z.tuple([z.object({ workspace: Place, browser: Place, chat: Place })]),
      answer: z.null(),
    },
    overlay: { args: z.tuple([z.boolean()]), answer: z.null() },
    rename: snapshotAfter(
      z.tuple([
        z.string(),
        z
          .string()
          .max(80)
          .refine((title) => title.trim() !== ''),
      ]),
      '名称无效',
    ),
    newConversation: snapshotAfter(none),
    task: snapshotAfter(oneText),
    archive: snapshotAfter(oneText),
    complete: snapshotAfter(oneText),
    resume: snapshotAfter(none),
    detach: snapshotAfter(none),
    batch: snapshotAfter(z.tuple([BatchInput])),
    pauseAll: snapshotAfter(none),
    preferences: snapshotAfter(z.tuple([PreferenceChange])),
    /** Reads the server's answer as it is. */
    workspace: { args: oneText, answer: z.unknown() },
    /** A PNG data address 360 pixels wide. */
    thumbnail: { args: oneText, answer: z.string().nullable() },
  },
  listeners: {
    onCommand: z.enum(['batch', 'palette']),
    onState: ShellFrame,
    onBrowserKey: BrowserKey,
  },
} satisfies BridgeContract
export type ShellBridge = PageBridge<typeof shellBridge>

export const ChatSend = z.object({
  taskId: z.string().nullish(),
  /** Of a conversation that the page starts. */
  newTaskId: DesktopId.nullish(),
  ownerUid: z.number().nullable(),
  clientMessageId: DesktopId,
  text: z.string(),
  attachments: z
    .array(
      z.object({
        id: z.union([z.string(), z.number()]),
        name: z.string(),
        mimeType: z.string(),
        url: z.string(),
        /** The file in Base64. */
        data: z.string(),
      }),
    )
    .default([]),
})
export type ChatSend = z.infer<typeof ChatSend>

/** The view that always shows the conversation of the selected task. */
export const chatBridge = {
  name: 'vanduChat',
  calls: {
    login: { args: none, answer: nothing },
    state: { args: none, answer: ChatState },
    send: {
      args: z.tuple([ChatSend]),
      answer: z.object({ taskId: z.string() }),
      refusal: '消息编号无效',
    },
    selectApplication: { args: oneText, answer: nothing },
    stop: { args: oneText, answer: nothing },
    confirm: { args: z.tuple([z.string(), z.string(), z.boolean()]), answer: nothing },
    answerQuestion: {
      args: z.tuple([
        z.string(),
        z.object({ callId: z.string(), answers: z.array(QuestionAnswer), text: z.string() }),
      ]),
      answer: nothing,
    },
  },
  listeners: { onState: ChatState },
} satisfies BridgeContract
export type ChatBridge = PageBridge<typeof chatBridge> & { readonly version: string }

export const ApplicationStart = z.object({
  url: z.string().optional(),
  jobId: z.number().optional(),
  positionId: z.number().nullish(),
  profileId: z.number().nullish(),
  details: z.record(z.string(), z.unknown()).nullish(),
  profile: ProfileText.optional(),
  autoStart: z.boolean().optional(),
  recommendation: RecommendationAttribution.optional(),
  background: z.boolean().optional().catch(undefined),
  /** The user knows that it was sent before, and wants another. */
  again: z.boolean().optional().catch(undefined),
})
export type ApplicationStart = z.infer<typeof ApplicationStart>

export const ApplicationStarted = z.object({
  desktop: z.literal(true),
  taskId: z.string(),
  title: z.string(),
  status: DesktopTaskStatus,
  reused: z.boolean(),
  positionId: z.number().nullish(),
  message: z.string().optional(),
})
export type ApplicationStarted = z.infer<typeof ApplicationStarted>

/** Where a page of the workbench keeps room for the conversation and the browser of one task. */
export const SurfaceReport = z.union([
  z.object({ owner: z.string().max(64), clear: z.literal(true) }),
  z.object({
    owner: z.string().max(64),
    clear: z.literal(false).optional(),
    taskId: z.string(),
    chat: Place,
    browser: Place,
  }),
])
export type SurfaceReport = z.infer<typeof SurfaceReport>

export const BrowserOperation = z.object({
  taskId: z.string(),
  /** Into a window of its own, and back. */
  operation: z.enum([
    'select',
    'close',
    'back',
    'forward',
    'reload',
    'stop',
    'navigate',
    'detach',
    'return',
    'stopDownload',
  ]),
  tabId: z.string().optional(),
  url: z.string().optional(),
})
export type BrowserOperation = z.infer<typeof BrowserOperation>

/** What a user switches on and off in the client. An older one lacks the last two. */
export const ClientSettings = z.object({
  tray: z.boolean(),
  keepBackground: z.boolean(),
  notifications: z.boolean(),
  globalShortcut: z.boolean().optional(),
  syncLogins: z.boolean().optional(),
})
export type ClientSettings = z.infer<typeof ClientSettings>
export type ClientSetting = keyof ClientSettings

/** The web front-end inside the client. */
export const workbenchBridge = {
  name: 'vanduDesktop',
  calls: {
    surfaceState: { args: none, answer: SurfaceState },
    surface: { args: z.tuple([SurfaceReport]), answer: nothing, refusal: '布局编号无效' },
    openAssistant: {
      args: z.tuple([z.boolean().nullish(), z.string().nullish()]),
      answer: z.string(),
    },
    localApplication: { args: oneText, answer: z.boolean() },
    applicationState: { args: oneText, answer: z.enum(['active', 'finished']).nullable() },
    closeApplication: { args: oneText, answer: nothing },
    syncTitle: { args: z.tuple([z.string(), z.unknown()]), answer: nothing },
    browser: { args: z.tuple([BrowserOperation]), answer: nothing, refusal: '网页操作无效' },
    executionMode: { args: none, answer: ExecutionMode },
    startApplication: {
      args: z.tuple([ApplicationStart]),
      answer: ApplicationStarted,
      refusal: '任务参数无效',
    },
    showApplication: { args: oneText, answer: z.null() },
    entryState: { args: none, answer: z.object({ preferences: ClientSettings }) },
    setTodoCount: {
      args: z.tuple([z.number().int().min(0).max(999).nullable()]),
      answer: z.null(),
      refusal: '待办数量无效',
    },
    configure: {
      args: z.tuple([SettingChange]),
      answer: z.object({ notifications: z.boolean(), notificationSupported: z.boolean() }),
    },
    finishEntry: {
      args: z.tuple([z.string().regex(/^\/(dashboard|onboarding)(?=[/?#]|$)/)]),
      answer: z.null(),
      refusal: '进入页面无效',
    },
    getProfileSelection: { args: none, answer: ProfileSummary },
    notifyProfileSelection: {
      args: z.tuple([z.number()]),
      answer: ProfileSummary,
      refusal: '档案不存在，请刷新后重试',
    },
    /** The account of this uid has been deleted. */
    forgetAccount: { args: z.tuple([z.number().int()]), answer: nothing },
  },
  listeners: {
    onSurfaceState: SurfaceState,
    /** A path of the workbench to open. */
    onNavigate: z.string(),
    onOpenAssistant: nothing,
    onBrowserKey: BrowserKey,
    onProfileSelected: ProfileSummary,
  },
} satisfies BridgeContract
export type WorkbenchBridge = PageBridge<typeof workbenchBridge> & {
  readonly version: string
  /** Its presence says that the client manages native views and local applications. */
  readonly shellVersion: number
  /** The client draws a frame of its own around a workbench from the web. */
  readonly isFramed?: boolean
}
