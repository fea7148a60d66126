import { writeOwnFile } from '@/src/files'
import { currentTask, MANUAL_DONE_REPLY, ownsTask, shownMessages } from '@/src/main/tasks'
import type { shellBridge } from '@/web/model/client/desktop-bridges'
import type { ShellSnapshot } from '@/web/model/client/desktop-state'
import type { BridgeHandlers } from '@/web/model/client/page-bridge'
import { completeByHand } from './complete-by-hand'
import type { RequestParts } from './request-parts'

type TaskCalls = Pick<
  BridgeHandlers<typeof shellBridge>,
  | 'newConversation'
  | 'task'
  | 'archive'
  | 'rename'
  | 'complete'
  | 'prompt'
  | 'resume'
  | 'stop'
  | 'pauseAll'
  | 'profile'
  | 'exportChat'
>

/** What the window's own page does with tasks. */
export function shellTaskRequests(
  parts: RequestParts,
  after: (change: unknown) => Promise<ShellSnapshot>,
): TaskCalls {
  const { state, control, publisher, track } = parts
  return {
    newConversation() {
      control.newConversation()
      track('desktop_conversation_created', { source: 'shell' })
      return publisher.snapshot()
    },
    task: (id) => after(control.selectTask(id)),
    archive: (id) => after(control.endTask(id)),
    rename(id, title) {
      const task = state.tasks.get(id)
      if (!ownsTask(state, task)) throw new Error('名称无效')
      task.title = title.trim()
      publisher.publish()
      return publisher.snapshot()
    },
    complete: (id) => after(completeByHand(parts, id)),
    async prompt(text) {
      const taskId = await parts.prompt(text)
      const textLength = text.length
      track('desktop_conversation_message', { taskId, attachmentCount: 0, textLength })
      return publisher.snapshot()
    },
    async resume() {
      parts.detached.returnDetached()
      const taskId = await parts.prompt(MANUAL_DONE_REPLY)
      track('desktop_manual_takeover_resumed', { taskId })
      return publisher.snapshot()
    },
    stop: () => after(stopOne(parts)),
    pauseAll: () => after(stopAll(parts)),
    profile: (text) => after(setProfile(parts, text)),
    exportChat: () => after(exportChat(parts)),
  }
}

async function stopOne({ state, leases, control, track }: RequestParts): Promise<void> {
  const taskId = currentTask(state)?.id ?? leases.owner
  if (taskId === null) return
  track('desktop_task_stopped', { scope: 'single', source: 'shell', count: 1, taskId })
  await control.stopTask(taskId)
}

async function stopAll({ state, leases, control, track }: RequestParts): Promise<void> {
  const busy = [...state.tasks.values()].filter(
    (task) => ownsTask(state, task) && (leases.has(task.id) || task.pending.length > 0),
  )
  track('desktop_task_stopped', { scope: 'all', source: 'shell', count: busy.length })
  await Promise.all(busy.map(({ id }) => control.stopTask(id)))
}

function setProfile({ state, publisher }: RequestParts, text: string): void {
  const task = currentTask(state)
  if (!task || task.status === 'running') throw new Error('请先停止当前任务再修改资料')
  task.profile = text
  task.profileSource = text.trim() ? 'manual' : 'selected'
  task.profileId = null
  publisher.publish()
}

async function exportChat({ state, shell, window }: RequestParts): Promise<void> {
  const task = currentTask(state)
  if (!task) throw new Error('暂无任务')
  const place = { title: '导出对话', fileName: '岚舟桌面对话.txt' }
  const path = await shell.dialogs.saveFile(window(), place)
  if (path === null) return
  const text = shownMessages(task).map((message) => `${message.role}\n${message.text}`)
  await writeOwnFile(path, text.join('\n\n'))
}
