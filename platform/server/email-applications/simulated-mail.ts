import type { EmailDraft } from '@/web/model/email-application'
import { splitRecipients } from '@/web/model/email-application'
import type { MailboxBindRequest } from '@/web/model/email-mailbox'

/*
 * In place of the mail servers of the world: no e-mail leaves this computer. An address at one of
 * these domains shows what can go wrong; every other one takes its mail.
 */
const sendersLockedOut = 'expired-mail.example'
const recipients = {
  /** Refuses at once. */
  unknown: 'closed-hr.example',
  /** Takes it, and sends it back after a while. */
  moved: 'yuanfan-press.example',
  /** Never says whether it has taken it. */
  silent: 'silent-hr.example',
}

const MOST_BYTES = 20 * 1024 * 1024
const MOST_LINKS = 5

const isAt = (domain: string) => (address: string) => address.toLowerCase().endsWith(`@${domain}`)

/** Why the mailbox's server refuses the login; nothing when it is fine. */
export function refusedLogin({ host, authorizationCode }: MailboxBindRequest): string | undefined {
  if (!/^(?:smtp|mail)[\w-]*\.[\w-]+(?:\.[\w-]+)*$/i.test(host)) {
    return `连不上 SMTP 服务器 ${host}，请检查地址和端口`
  }
  // Providers print it in groups of four.
  if (!/^[a-z\d]{16}$/i.test(authorizationCode.replaceAll(/\s/g, ''))) {
    return '邮箱服务器拒绝了登录：授权码是 16 位字母或数字，不是邮箱的登录密码'
  }
  return undefined
}

type Outcome = Pick<EmailDraft, 'status'> &
  Partial<Pick<EmailDraft, 'error' | 'failureReason' | 'rejected'>>

const failed = (failureReason: string, error: string, rejected: string[] = []): Outcome => ({
  status: 'FAILED',
  failureReason,
  error,
  rejected,
})

/** How the attempt to send ends. `bytes`: of the attached files. */
export function deliver(draft: EmailDraft, bytes: number): Outcome {
  const addresses = splitRecipients(draft.recipients)
  if (isAt(sendersLockedOut)(draft.fromEmail)) {
    return failed('auth_failed', '发件邮箱拒绝了登录，授权码可能已失效')
  }
  if (bytes > MOST_BYTES) return failed('too_large', '附件合计超过 20 MB，邮件服务器不接收')
  if ((draft.body.match(/https?:\/\//g)?.length ?? 0) > MOST_LINKS) {
    return failed('spam', '邮件服务器认为这是垃圾邮件')
  }
  const refused = addresses.filter(isAt(recipients.unknown))
  if (refused.length === addresses.length) {
    return failed('recipient_unknown', '对方邮件服务器说没有这个收件人', refused)
  }
  if (addresses.some(isAt(recipients.silent))) {
    return {
      status: 'UNKNOWN',
      error: '邮件服务器没有回复，请到发件箱确认是否已发出，不要重复发送',
    }
  }
  return { status: 'SENT', rejected: refused }
}

/** What comes back later of an e-mail that was sent. */
export const bouncing = ({ recipients: to }: EmailDraft): string[] =>
  splitRecipients(to).filter(isAt(recipients.moved))
