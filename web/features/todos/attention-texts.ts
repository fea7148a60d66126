import { confirmationTexts } from '@/web/features/agent-cards'
import { checkResultLabels } from '@/web/model/attention'
import type { EmailCodePrompt, SmsCodePrompt } from '@/web/model/code-prompts'
import type { ApplicationTask, SubmissionConfirmation } from '@/web/model/task'
import type { ManualAttentionKind } from '@/web/model/waiting-hint'
import type { TaskAttentionKind } from './attention-rules'

type Operation = SubmissionConfirmation['operation']

function manualLabel({ pendingSubmission, attention }: ApplicationTask): string {
  if (pendingSubmission) {
    return pendingSubmission.kind === 'captcha' ? '完成投递验证' : '手动完成投递'
  }
  return attention?.action || '需要你操作'
}

const labels: Record<TaskAttentionKind, string | ((task: ApplicationTask) => string)> = {
  sms: '填短信验证码',
  email: '填邮箱验证码',
  visual: '完成网站验证',
  confirm: (task) => confirmationTexts(task.submissionConfirmation?.operation).label,
  question: '补充信息',
  interrupted: '继续填写',
  manual: manualLabel,
}

export function attentionLabel(task: ApplicationTask, kind: TaskAttentionKind): string {
  const label = labels[kind]
  return typeof label === 'string' ? label : label(task)
}

interface Handled {
  approved?: boolean
  operation?: Operation | null
  login?: ManualAttentionKind | null
}

/** Told once the user has done their part. */
export function attentionDoneText(
  kind: TaskAttentionKind,
  { approved, operation, login }: Handled = {},
): string {
  switch (kind) {
    case 'sms':
      return '验证码已提交，助手正在登录'
    case 'email':
      return '验证码已提交，助手正在填入网页'
    case 'visual':
      return '已请助手检查验证结果'
    case 'confirm':
      return approved === false ? '已暂缓，可继续修改申请内容' : confirmationTexts(operation).done
    case 'manual':
      return `已交还助手，正在检查${login === 'verification' ? '验证结果' : '登录状态'}`
    default:
      return '已提交回答，助手继续填写'
  }
}

/** Why the task's last check failed, and what to do now. */
export function failedCheckText({ attention }: ApplicationTask): string | null {
  const { checkResult, nextStep } = attention ?? {}
  return checkResult && nextStep ? `${checkResultLabels[checkResult]}：${nextStep}` : null
}

export function smsRetryHint({ retry }: Pick<SmsCodePrompt, 'retry'>): string | null {
  if (!retry) return null
  return retry === 'wrong_code'
    ? '网站提示上次的验证码不正确，请核对短信后重新输入'
    : '上一条验证码已过期，助手重新发送了一条，请填写最新收到的验证码'
}

export function emailRetryHint({ retry }: Pick<EmailCodePrompt, 'retry'>): string | null {
  if (!retry) return null
  return retry === 'wrong_code'
    ? '网站提示上次的验证码不正确，请核对邮件后重新输入'
    : '上一个验证码已过期，助手重新发送了一封，请填写最新那封邮件里的验证码'
}

/** The dialog's name in usage events. */
export function attentionDialogSurface(kind: TaskAttentionKind): string {
  if (kind === 'sms' || kind === 'email') return `${kind}_code_dialog`
  return kind === 'visual' ? 'visual_captcha_dialog' : 'human_action_dialog'
}
