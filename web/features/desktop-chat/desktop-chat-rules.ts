import { type ChatItem, workLabel } from '@/web/features/conversations'
import { type AttentionTodo, attentionResumeText } from '@/web/model/applications/attention'
import {
  attentionActionKind,
  buildWaitingHint,
  manualDoneReply,
  type WaitingHint,
  type WaitingKind,
} from '@/web/model/applications/waiting-hint'
import type { ChatState } from '@/web/model/client/desktop-state'
import type { DesktopChatTask } from './desktop-chat-state'

type Task = DesktopChatTask | null | undefined

export const hasEnded = (task: Task): boolean =>
  task?.status === 'closed' || task?.status === 'completed'

/** How it has ended, in words for its user. */
export function endingOf(task: Task): string | null {
  if (task?.status === 'completed') return '投递成功，对话记录已保留。其他岗位可以从岗位大厅投递。'
  return hasEnded(task)
    ? '任务已结束，对话记录已保留。需要继续投递时，请从岗位大厅新建任务。'
    : null
}

/** An application that can still ask for something. */
const openApplication = (task: Task) =>
  task?.kind === 'application' && !hasEnded(task) ? task : null

export const shownConfirmation = (task: Task) =>
  openApplication(task)?.submissionConfirmation ?? null

export interface ShownHint extends WaitingHint {
  /** What the button sends in the user's name; null where it leads to the text field. */
  reply: string | null
}

/** An agent that was cut off goes on when it is told to. */
const rests: Partial<Record<DesktopChatTask['status'], WaitingKind>> = {
  stopped: 'stopped',
  interrupted: 'interrupted',
  error: 'interrupted',
}

/** Its turn is over, and nothing was left to its user. */
const PAUSED = {
  title: '助手在等你',
  body: '告诉助手接下来怎么做。网页上处理好了，就点下面的按钮，助手会先看一下页面再接着做。',
}

/** What for is said below: not only a fault of the agent's. */
const RESTS = { title: '助手停在这里' }

function restHint({ status, attention }: DesktopChatTask): ShownHint | null {
  if (status === 'idle') return { ...buildWaitingHint('stopped'), ...PAUSED, reply: '继续' }
  const kind = rests[status]
  if (!kind) return null
  const hint = buildWaitingHint(kind)
  const body = attention || hint.panelBody
  return { ...hint, ...(status === 'interrupted' && RESTS), body, reply: '继续' }
}

/** The client's agent hears of such a press by itself. */
const AFTER_PRESS = '点击后，助手会在下一页接着填写。它没有继续时，点下面的按钮。'
const UPLOADS =
  '档案里有这份文件的话，点下面的按钮，助手替你上传；没有的话，在对话框里加上文件发送，或者自己在网页上选好，再发送「继续」。'

function todoHint(todo: AttentionTodo): ShownHint {
  const { action } = todo
  const kind = attentionActionKind(todo)
  const hint = buildWaitingHint(kind, todo)
  if (action.startsWith('上传'))
    return { ...hint, title: action, body: UPLOADS, action, reply: action }
  const isPress = /^(自行)?点击/.test(action)
  const reply = kind === 'manual' ? manualDoneReply : null
  return { ...hint, ...(isPress && { body: AFTER_PRESS }), reply }
}

export function waitingHintOf(task: Task): ShownHint | null {
  const application = openApplication(task)
  if (!application || application.inFlight || application.submissionConfirmation) return null
  const { status, todo, pendingSubmission } = application
  // It is done, and its agent waits for others: pressed once more, it would be told twice.
  if (status === 'queued') return null
  // It was about to look whether the user has sent it by now.
  if (pendingSubmission && status === 'error') return restHint(application)
  if (pendingSubmission) {
    return { ...buildWaitingHint('manual', todo, pendingSubmission), reply: manualDoneReply }
  }
  if (!todo) return restHint(application)
  if (todo.action !== attentionResumeText) return todoHint(todo)
  const hint = buildWaitingHint('interrupted')
  return { ...hint, body: hint.panelBody, reply: manualDoneReply }
}

interface Activity {
  state: ChatState | null
  sending: boolean
  uploading: boolean
  lastItem: ChatItem | undefined
}

export function activityLabel({ state, sending, uploading, lastItem }: Activity): string {
  const task = state?.task
  if (hasEnded(task)) return '任务已结束，对话记录已保留'
  if (uploading) return '上传简历中…'
  if (sending) return '正在发送…'
  if (!state?.ready) return state?.agentError || '助手正在启动…'
  if (state.agentError) return state.agentError
  if (task?.stopping) return '正在停止…'
  if (task?.inFlight) return workLabel(lastItem)
  if (task?.status === 'queued') return '正在准备投递…'
  return task?.kind === 'application' ? '需要修改时告诉我' : '告诉我你的求职需求'
}
