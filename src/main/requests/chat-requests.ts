import { currentTask, type DesktopTask, ownsTask, signedInUid } from '@/src/main/tasks'
import type { chatBridge } from '@/web/model/client/desktop-bridges'
import type { BridgeHandlers } from '@/web/model/client/page-bridge'
import { openApplication } from './open-application'
import type { RequestParts } from './request-parts'

const TEXT_LENGTH = 4000

/** The conversation of the selected task. */
export function chatRequests(parts: RequestParts): BridgeHandlers<typeof chatBridge> {
  const { state, control, account, publisher, track } = parts
  return {
    state: () => publisher.chat(),
    async login() {
      await account.refreshAccount()
      if (signedInUid(state) === null) parts.openLogin()
      else await parts.navigateSection('profiles')
    },
    async send({ text, taskId = null, ...message }) {
      if (message.ownerUid !== signedInUid(state)) throw new Error('登录账户已经变化')
      if (text.length > TEXT_LENGTH) throw new Error('消息不能超过 4000 字')
      const reached = await parts.prompt(text, { ...message, taskId })
      track('desktop_conversation_message', {
        taskId: reached,
        attachmentCount: message.attachments.length,
        textLength: text.length,
      })
      return { taskId: reached }
    },
    async selectApplication(taskId) {
      const application = findDelegated(parts, taskId)
      if (!application) throw new Error('投递任务不属于当前助手对话')
      await openApplication(parts, application)
    },
    async stop(taskId) {
      if (!ownsTask(state, state.tasks.get(taskId))) throw new Error('对话不存在')
      track('desktop_task_stopped', { scope: 'single', source: 'chat', count: 1, taskId })
      await control.stopTask(taskId)
    },
    confirm: (taskId, id, approved) => parts.applications.respondConfirmation(taskId, id, approved),
    async answerQuestion(taskId, answer) {
      await parts.answerQuestion(taskId, answer)
      track('desktop_question_answered', { taskId, answerCount: answer.answers.length })
    },
  }
}

/** Only an application that the shown conversation started. */
function findDelegated({ state }: RequestParts, taskId: string): DesktopTask | undefined {
  const shown = currentTask(state)
  const task = state.tasks.get(taskId)
  if (shown?.kind !== 'conversation' || !ownsTask(state, task)) return undefined
  const isIts =
    task.originConversationId === shown.id || shown.delegatedApplicationIds.includes(taskId)
  return isIts ? task : undefined
}
