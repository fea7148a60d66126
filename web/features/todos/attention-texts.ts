import { checkResultLabels } from '@/web/model/applications/attention'
import type { EmailCodePrompt, SmsCodePrompt } from '@/web/model/applications/code-prompts'
import type { ApplicationTask } from '@/web/model/applications/task'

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
