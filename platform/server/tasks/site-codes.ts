import { randomInt } from 'node:crypto'
import type { ServerParts } from '@/platform/server/parts'
import { codeSites } from '@/platform/server/task-browsers/first-page'
import { maskPhone } from '@/web/model/accounts/phone'
import type { AttentionTodo } from '@/web/model/applications/attention'
import type { SmsCodePrompt } from '@/web/model/applications/code-prompts'
import type { SentCode, StoredTask, TaskStage } from './kinds'

type CodeStage = SentCode['by']

export function wayIn({ company, url }: Pick<StoredTask, 'company' | 'url'>): TaskStage {
  const site = `${company} ${url}`
  if (codeSites.sms.test(site)) return 'smsCode'
  return codeSites.email.test(site) ? 'emailCode' : 'login'
}

const maskEmail = (email: string) => email.replace(/^(.{1,2}).*@/, '$1***@')

/** Plays the sites that send a code: it is printed instead, and is the only one that they take. */
export function createSiteCodes({
  store,
  clock,
  log,
}: Pick<ServerParts, 'store' | 'clock' | 'log'>) {
  const now = () => new Date(clock.now()).toISOString()

  function receiverOf(uid: number, by: CodeStage): string {
    const { phone, email } = store.accounts.find(uid) ?? {}
    return by === 'smsCode' ? (phone ?? '13800138000') : (email ?? 'lin@mail.example')
  }

  function send({ uid, company }: StoredTask, by: CodeStage): SentCode {
    const code = String(randomInt(1_000_000)).padStart(6, '0')
    log(`【${company}】${code} 是你的登录验证码（发给 ${receiverOf(uid, by)}）`)
    return { code, by, sentAt: now() }
  }

  /** What a task has to become to wait for a code; a second time it says why. */
  return function askForCode(
    task: StoredTask,
    by: CodeStage,
    retry?: SmsCodePrompt['retry'],
  ): Pick<StoredTask, 'attention' | 'sentCode'> {
    // After a slip the code that was sent still counts.
    const sentCode = (retry === 'wrong_code' && task.sentCode) || send(task, by)
    const prompt = { sentAt: sentCode.sentAt, attempt: retry ? 2 : 1, retry }
    const receiver = receiverOf(task.uid, by)
    const attention: AttentionTodo = {
      id: crypto.randomUUID(),
      kind: 'action',
      action: by === 'smsCode' ? '填写短信验证码' : '填写邮箱验证码',
      createdAt: now(),
      ...(by === 'smsCode'
        ? { smsCode: { ...prompt, arm: 'dialog', phone: maskPhone(receiver) } }
        : { emailCode: { ...prompt, email: maskEmail(receiver) } }),
    }
    return { attention, sentCode }
  }
}
