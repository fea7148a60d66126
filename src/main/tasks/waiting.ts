import { askUserQuestionTool } from '@/web/model/agents/question'
import { questionOutcome } from '@/web/model/agents/question-cards'
import type { SubmissionConfirmation } from '@/web/model/applications/task'
import type { WaitingReason } from '@/web/model/client/desktop-task'
import type { DesktopTask } from './desktop-task'

const FORM_LOST = '官网页面重新打开过，填好的内容没有保留。'
const FILLED_AGAIN = `${FORM_LOST}点确认后，助手会重新填写，再请你核对一次。`
const IS_RECEIVED = '网页没有说明是否收到申请，请核对后在对话里回答。'
const SENT_PERHAPS = `${FORM_LOST}已经提交过就告诉助手；还没有的话发送「继续」，助手会重新填写。`

/** The card tells of a form that is empty by now. */
export const isFormLost = ({ consequences = '' }: SubmissionConfirmation) =>
  consequences.includes(FORM_LOST)

/** The same task's words once its page has been opened anew. */
export function withoutForm({ submissionConfirmation: card, pendingSubmission }: Registered) {
  const isAsking = card?.status === 'pending' && card.operation !== 'received' && !isFormLost(card)
  const consequences = [card?.consequences, FILLED_AGAIN].filter(Boolean).join('\n\n')
  return {
    submissionConfirmation: isAsking ? { ...card, consequences } : card,
    pendingSubmission: pendingSubmission && { ...pendingSubmission, instructions: SENT_PERHAPS },
  }
}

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
  if (loginWords.test(todo.action) || todo.checkResult) return 'login'
  return materialWords.test(todo.action) ? 'missing_info' : 'manual_control'
}

export function waitingText(task: Registered): string | null {
  const { todo, submissionConfirmation, pendingSubmission } = task
  if (submissionConfirmation?.status === 'pending') {
    if (submissionConfirmation.operation === 'received') return IS_RECEIVED
    return isFormLost(submissionConfirmation)
      ? FILLED_AGAIN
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
