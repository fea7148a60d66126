import { askUserQuestionTool } from '@/web/model/agents/question'
import { questionOutcome } from '@/web/model/agents/question-cards'
import type { WaitingReason } from '@/web/model/client/desktop-task'
import type { DesktopTask } from './desktop-task'

const IS_RECEIVED = '网页没有说明是否收到申请，请核对后在对话里回答。'

type Registered = Pick<DesktopTask, 'todo' | 'submissionConfirmation' | 'pendingSubmission'>

const loginWords = /登录|登陆|注册|扫码/
const materialWords = /资料|信息|补充|附件|上传/

/** What the agent registered decides, never the wording of its reply. */
export function waitingReasonOf(task: Registered): WaitingReason | null {
  const { todo, submissionConfirmation, pendingSubmission } = task
  if (submissionConfirmation?.status === 'pending') return 'confirm_submission'
  if (pendingSubmission) {
    return pendingSubmission.kind === 'captcha' ? 'captcha' : 'manual_control'
  }
  if (!todo) return null
  if (todo.kind === 'verification' || todo.checkResult === 'verification_required') return 'captcha'
  if (todo.asks === 'upload' || todo.asks === 'missing_info') return 'missing_info'
  if (loginWords.test(todo.action) || todo.checkResult || todo.asks === 'login') return 'login'
  return materialWords.test(todo.action) ? 'missing_info' : 'manual_control'
}

export function waitingText(task: Registered): string | null {
  const { todo, submissionConfirmation, pendingSubmission } = task
  if (submissionConfirmation?.status === 'pending') {
    return submissionConfirmation.operation === 'received'
      ? IS_RECEIVED
      : '申请已填好，请核对后在对话里确认是否投递。'
  }
  if (pendingSubmission) return pendingSubmission.instructions
  return todo && [todo.action, todo.nextStep].filter(Boolean).join('：')
}

/** The turn has ended with a question card, which says itself what is wanted. */
export function hasAsked({ messages, epoch }: Pick<DesktopTask, 'messages' | 'epoch'>): boolean {
  const { content } =
    messages.findLast((one) => one.epoch === epoch && one.content?.type === 'tool_result') ?? {}
  return (
    content?.type === 'tool_result' &&
    content.name === askUserQuestionTool &&
    ['open', 'continued'].includes(questionOutcome(content).state)
  )
}
