import { randomUUID } from 'node:crypto'
import type { DesktopTaskMessage, DesktopTaskStatus } from '@/web/model/client/desktop-task'
import { type ClientState, signedInUid, taskWebsiteUrl } from './client-state'
import type { DesktopTask, PendingInput, SavedTask } from './desktop-task'

const INTERRUPTED = '上次运行已中断，请先核对网页，再发送消息继续。'

export type TaskStart = Partial<Omit<SavedTask, 'isDemo' | 'messages'>> & {
  messages?: readonly Readonly<DesktopTaskMessage>[]
}

const isCut = (status?: DesktopTaskStatus) => status === 'running' || status === 'queued'

function restingMessages(messages: DesktopTask['messages']): DesktopTask['messages'] {
  const isDropped = ({ delivery, reviewRound }: Readonly<DesktopTaskMessage>) =>
    delivery === 'queued' && !reviewRound
  if (!messages.some(isDropped)) return messages
  return messages.map((message) =>
    isDropped(message) ? { ...message, delivery: 'cancelled' } : message,
  )
}

function waitingRounds({ messages, profile, profileId }: DesktopTask): PendingInput[] {
  return messages
    .filter(({ delivery }) => delivery === 'queued')
    .map(({ id, text, attachmentFiles = [] }) => ({
      text,
      messageId: id,
      profile,
      profileId,
      attachments: messages.flatMap((message) => message.attachmentFiles ?? []),
      userMessage: true,
      newAttachments: attachmentFiles,
    }))
}

/** Makes a task, also from a saved one: no run outlives the client. */
export function newTask(state: ClientState, start: TaskStart = {}): DesktopTask {
  const { url, ...fields } = start
  const given = Object.fromEntries(
    Object.entries(fields).filter(([, value]) => value !== undefined),
  ) as Omit<TaskStart, 'url'>
  const task: DesktopTask = {
    serverTask: false,
    applicationAttachments: [],
    id: randomUUID(),
    profile: '',
    profileId: null,
    profileSource: start.profile ? 'manual' : 'selected',
    lastBrowserUrl: null,
    applicationUrl: null,
    browserUsed: start.kind === 'application',
    title: '',
    kind: 'conversation',
    originConversationId: null,
    legacyMigrated: false,
    legacyPositionId: null,
    delegatedApplicationIds: [],
    ownerUid: signedInUid(state),
    positionId: null,
    archived: false,
    updatedAt: new Date().toISOString(),
    waitingReason: null,
    todo: null,
    submissionConfirmation: null,
    pendingSubmission: null,
    serviceCompleted: false,
    hasUserSent: false,
    handledAt: '',
    submittedUrl: null,
    untold: [],
    unkept: [],
    ...given,
    messages: restingMessages(start.messages ?? []),
    status: isCut(start.status) ? 'interrupted' : (start.status ?? 'idle'),
    attention: isCut(start.status) ? INTERRUPTED : (start.attention ?? null),
    initialUrl: taskWebsiteUrl(
      { lastBrowserUrl: start.lastBrowserUrl, url, applicationUrl: start.applicationUrl },
      state.workbenchOrigin,
    ),
    activeTabId: null,
    streaming: null,
    trace: '',
    epoch: null,
    stopping: false,
    browserMode: 'human',
    pending: [],
  }
  task.pending = waitingRounds(task)
  state.tasks.set(task.id, task)
  return task
}
