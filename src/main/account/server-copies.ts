import {
  addMessage,
  type ClientState,
  type DesktopTask,
  finishedTask,
  ownsTask,
} from '@/src/main/tasks'
import { ApplicationTask } from '@/web/model/applications/task'
import type { DesktopApplicationRegistration } from '@/web/model/applications/task-requests'
import type { CallInput } from '@/web/model/calls/call'
import { callRequest } from '@/web/model/calls/call-path'
import { desktopApplicationCalls } from '@/web/model/calls/desktop-applications'
import { taskCalls } from '@/web/model/calls/tasks'
import type { DesktopTaskMessage } from '@/web/model/client/desktop-task'
import { serverErrorCodes } from '@/web/model/error-codes'
import { prepareApplicationAssets } from './application-assets'
import { refreshProfile } from './bound-profile'
import { createOutbox } from './outbox'
import { closeRemoteTask, ensureRemoteTask } from './remote-task'
import { askServer, mayPass, type Server, ServerError } from './server'
import type { WorkbenchPage } from './workbench-page'

/** Shorter than the tables' names. */
const calls = desktopApplicationCalls
const RemoteTask = ApplicationTask.pick({ browserProvider: true })
const ACCOUNT_CHANGED = '登录账户已经变化'
const ADDRESS_LENGTH = 8000

/** What the server is told of an application. */
export type StateReport = CallInput<typeof calls.report>['body']

export interface ServerCopyParts {
  state: ClientState
  server: Server
  workbench: WorkbenchPage
  dataRoot: string
  publish: () => void
}

/** Known only when the task is new: what led the user to the job, and that they want it once more. */
type StartFacts = Pick<DesktopApplicationRegistration, 'recommendation' | 'again'>

/** The server's copies of the applications that run in this client. */
export function createServerCopies({
  state,
  server,
  workbench,
  dataRoot,
  publish,
}: ServerCopyParts) {
  const outbox = createOutbox({ state, server, publish })

  const checkOwner = (task: DesktopTask) => {
    if (!ownsTask(state, task)) throw new Error(ACCOUNT_CHANGED)
  }

  async function create(
    { id, applicationUrl, initialUrl, positionId, ...task }: DesktopTask,
    { again, ...started }: StartFacts,
  ) {
    const profileId = task.runProfile?.id ?? task.profileId
    if (profileId === null) throw new Error('请先选择求职档案')
    const body = { id, url: applicationUrl || initialUrl, profileId, positionId, ...started }
    await askServer(server, calls.register, { body }).catch((error: unknown) => {
      // Only a server that refuses a second application knows that one may be wanted.
      const isKnown =
        error instanceof ServerError && error.code === serverErrorCodes.ALREADY_APPLYING
      if (!again || !isKnown) throw error
      return askServer(server, calls.register, { body: { ...body, again } })
    })
  }

  /** Another client's task, or one that runs in the cloud, must not be taken over. */
  async function isOurs({ id }: DesktopTask): Promise<boolean> {
    const known = await askServer(server, taskCalls.read, { id })
    return RemoteTask.safeParse(known).data?.browserProvider === 'desktop'
  }

  const close = (task: DesktopTask) =>
    closeRemoteTask(task, () => outbox.tell(task, callRequest(calls.close, { id: task.id })))

  const stateNews = ({ id }: DesktopTask, body: StateReport) =>
    callRequest(calls.report, { id, body })

  /**
   * Not every server knows what a to-do asks for, nor has a card that asks whether a site got it: the words of
   * the to-do say both, too.
   */
  async function report(task: DesktopTask, news: StateReport): Promise<unknown> {
    try {
      return await outbox.send(task, stateNews(task, news))
    } catch (error) {
      const { attention, submissionConfirmation: card } = news
      const isCardNew = card?.operation === 'received'
      if ((!attention?.asks && !isCardNew) || mayPass(error)) throw error
      const known = {
        ...(attention && { attention: { ...attention, asks: undefined } }),
        ...(isCardNew && { submissionConfirmation: null }),
      }
      return outbox.send(task, stateNews(task, { ...news, ...known }))
    }
  }

  async function ensureServerTask(task: DesktopTask, started: StartFacts = {}): Promise<void> {
    if (task.serverTask) return
    await ensureRemoteTask(
      task,
      () => create(task, started),
      () => isOurs(task),
    )
    // The user may have ended it while the server still made its copy.
    if (finishedTask(task)) await close(task)
    publish()
  }

  /** Null when the server hands out no files. */
  async function readManifest(task: DesktopTask): Promise<unknown> {
    const reply = await workbench.call(callRequest(calls.assets, { id: task.id }))
    checkOwner(task)
    if ('unsupported' in reply) return null
    if ('result' in reply && reply.result) return reply.result
    throw new Error('rejected' in reply ? reply.rejected : '请登录后重试读取任务附件')
  }

  async function download(task: DesktopTask, path: string): Promise<Uint8Array> {
    checkOwner(task)
    const bytes = await server.download(path)
    if (!bytes) throw new Error(ACCOUNT_CHANGED)
    return bytes
  }

  async function readFiles(task: DesktopTask): Promise<void> {
    const manifest = await readManifest(task)
    if (manifest) {
      const files = await prepareApplicationAssets({
        taskId: task.id,
        dataRoot,
        manifest,
        download: (path) => download(task, path),
      })
      checkOwner(task)
      task.profileAttachments = files
    } else if (!task.profileAttachments) {
      task.profileAttachments = []
      addMessage(
        task,
        'system',
        '线上服务还不支持自动下载档案附件，请在投递对话中手动添加简历和材料。',
      )
    }
  }

  /** Before each run of an application: what its profile and its files say by now. */
  async function ensureApplicationReady(task: DesktopTask): Promise<void> {
    await ensureServerTask(task)
    if (task.assetsPrepared) return
    const isKnown = task.profileAttachments !== undefined
    // What was read before is better than no run.
    await readFiles(task).catch((error: unknown) => {
      if (!isKnown) throw error
    })
    await refreshProfile({ state, server }, task).catch(() => {})
    task.assetsPrepared = true
    publish()
  }

  return {
    ensureServerTask,
    ensureApplicationReady,

    /** Fails where the server does: what it says decides over what happens here. */
    report,
    /** For what has happened here anyway. */
    tell: (task: DesktopTask, news: StateReport) => outbox.tell(task, stateNews(task, news)),
    tellAgain: outbox.tellAgain,

    close,

    reportSuccess(task: DesktopTask, submittedUrl: string, note: string) {
      const body = { submittedUrl: submittedUrl.slice(0, ADDRESS_LENGTH), note }
      return outbox.tell(task, callRequest(calls.succeed, { id: task.id, body }))
    },

    /** Puts a message of the user among the server's. */
    postMessage(task: DesktopTask, message: Readonly<DesktopTaskMessage>) {
      const { id, clientMessageId, text, time: createdAt } = message
      // The server keeps no attachment without an address.
      const attachments = message.content?.type === 'text' && message.content.attachments
      const content = {
        type: 'text' as const,
        text,
        ...(attachments && { attachments: attachments.filter(({ url }) => url) }),
      }
      const place = { turn: 0, step: 0, seq: 0 }
      const row = { ...place, role: 'user' as const, type: 'text' as const, content, createdAt }
      const rows = [{ id: `${task.id}:${clientMessageId ?? id}`, ...row }]
      return askServer(server, calls.saveMessages, { id: task.id, body: { rows } })
    },
  }
}
export type ServerCopies = ReturnType<typeof createServerCopies>
