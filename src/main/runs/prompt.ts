import { join } from 'node:path'
import type { Account, ServerCopies } from '@/src/main/account'
import type { Agent } from '@/src/main/agent'
import {
  addMessage,
  type ClientState,
  currentTask,
  type DesktopTask,
  finishedTask,
  ownsTask,
  tabUrl,
} from '@/src/main/tasks'
import type { DesktopTaskMessage } from '@/web/model/client/desktop-task'
import { type KeepTold, replyIn } from './keep-answers'
import { readMaterials, saveAttachments, type SentFile } from './message-attachments'
import { queueMessage } from './queue-message'
import type { RunningTurn } from './running-turn'

const TEXT_LENGTH = 50_000
const FILES = 5
const STOPPING = '上一轮正在停止，请稍候再继续'

export interface PromptInput {
  /** Left out for the current task, empty for the one named `newTaskId`. */
  taskId?: string | null
  newTaskId?: string | null
  /** The account for which the message was written. */
  ownerUid?: number | null
  /** A message sent twice counts once. */
  clientMessageId?: string
  attachments?: readonly SentFile[]
}

export interface PromptParts {
  state: ClientState
  dataRoot: string
  account: Pick<Account, 'requireAccount' | 'selectedProfileData' | 'workspaceRead'>
  agent: Pick<Agent, 'isReady'>
  copies: Pick<ServerCopies, 'postMessage'>
  turn: RunningTurn
  keepTold?: KeepTold
  newConversation: (id?: string) => DesktopTask
  drainQueue: () => void
  /** Learns where the user was while the page was theirs. */
  logins?: { userWasHere(task: DesktopTask, url: string): void }
}

/** Takes a message of the user to a task. */
export function createPrompt(parts: PromptParts) {
  const { state, account, agent } = parts

  /** Asked again after every wait: the account or the task may have changed. */
  function checkTask(task: DesktopTask): void {
    if (!ownsTask(state, task)) throw new Error('登录账户已经变化，请重新打开对话')
    if (finishedTask(task)) throw new Error('这个任务已结束，请新建投递或对话')
  }

  function findTask(input: PromptInput): DesktopTask | undefined {
    if (!('taskId' in input)) return currentTask(state)
    const task = state.tasks.get(input.taskId || input.newTaskId || '')
    if (input.taskId && !ownsTask(state, task)) throw new Error('对话不存在或账号已变化')
    return task
  }

  async function startConversation({ newTaskId, ownerUid }: PromptInput): Promise<DesktopTask> {
    const uid = await account.requireAccount()
    if (ownerUid !== undefined && ownerUid !== uid) throw new Error('登录账户已经变化')
    if (newTaskId && !/^[0-9a-f-]{36}$/.test(newTaskId)) throw new Error('对话编号无效')
    if (newTaskId && state.tasks.has(newTaskId)) throw new Error('对话编号已占用')
    return parts.newConversation(newTaskId || undefined)
  }

  async function takeProfile(task: DesktopTask): Promise<void> {
    if (task.profileSource !== 'selected') return
    const { id, text } = await account.selectedProfileData()
    checkTask(task)
    task.profile = text
    task.profileId = id
  }

  async function keepFiles(task: DesktopTask, sent: readonly SentFile[]) {
    if (sent.length === 0) return []
    const { result, unauthenticated } = await account.workspaceRead('materials')
    const materials = unauthenticated ? null : readMaterials(result)
    if (!materials || !ownsTask(state, task)) throw new Error('请重新登录后读取附件')
    return saveAttachments(join(parts.dataRoot, 'attachments', task.id), materials, sent)
  }

  return async function prompt(text: string, input: PromptInput = {}): Promise<string> {
    if (!agent.isReady()) throw new Error(state.agent.agentError ?? 'Agent 正在启动，请稍候')
    const { clientMessageId, attachments = [] } = input
    const words = text.trim()
    if (text.length > TEXT_LENGTH || (!words && attachments.length === 0)) {
      throw new Error('请输入消息或添加附件')
    }
    if (attachments.length > FILES) throw new Error('最多添加 5 个附件')
    const task = findTask(input) ?? (await startConversation(input))
    const isKnown = () =>
      clientMessageId !== undefined &&
      task.messages.some((message) => message.clientMessageId === clientMessageId)
    if (isKnown()) return task.id
    checkTask(task)
    if (task.stopping) throw new Error(STOPPING)
    await takeProfile(task)
    const files = await keepFiles(task, attachments)
    if (isKnown()) return task.id
    checkTask(task)
    if (task.kind === 'application' && task.browserMode === 'human') {
      parts.logins?.userWasHere(task, tabUrl(state, task))
    }

    const answer = files.length === 0 ? replyIn(task, words) : undefined
    if (answer) {
      await parts.turn.answerQuestion(task.id, { ...answer, clientMessageId })
      void parts.keepTold?.(task, answer.rest).catch(() => {})
      return task.id
    }
    const message = addMessage(task, 'user', words, {
      delivery: 'queued',
      ...(clientMessageId !== undefined && { clientMessageId }),
      ...(files.length > 0 && { attachmentFiles: files, content: contentWith(words, files) }),
    })
    const queued = queueMessage(task, message)
    if (task.serverTask) void parts.copies.postMessage(task, message).catch(() => {})
    if (task.epoch !== null && files.length === 0) void parts.turn.splice(task, queued)
    parts.drainQueue()
    // Without the server it holds for this application all the same.
    void parts.keepTold?.(task, words).catch(() => {})
    return task.id
  }
}

export type Prompt = ReturnType<typeof createPrompt>

function contentWith(
  text: string,
  files: Awaited<ReturnType<typeof saveAttachments>>,
): NonNullable<DesktopTaskMessage['content']> {
  const attachments = files.map(({ id, name, url = '', mimeType = '' }) => ({
    id,
    name,
    url,
    mimeType,
  }))
  return { type: 'text', text, attachments }
}
