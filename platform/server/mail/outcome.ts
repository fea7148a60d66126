import type { EmailDraft } from '@/web/model/applications/email-application'

/** What became of an attempt to send. */
export type Outcome = Pick<EmailDraft, 'status'> &
  Partial<Pick<EmailDraft, 'error' | 'failureReason' | 'rejected'>>

/** As the SMTP client reports it. */
export interface MailError {
  code?: string | undefined
  /** The server's answer, when there was one. */
  responseCode?: number | undefined
  response?: string | undefined
  /** At which it failed. */
  command?: string | undefined
  message: string
}

const failed = (failureReason: string, error: string): Outcome => ({
  status: 'FAILED',
  failureReason,
  error,
})

const gbk = new TextDecoder('gb18030')
export const isForNow = (responseCode = 0) => responseCode >= 400 && responseCode < 500

const SPAM = /spam|junk|DT:S|content (?:denied|rejected)|block|reputation|5\.7\.1/i
const TOO_LARGE = /too large|size larger|exceed\w* .*size|5\.3\.4|5\.2\.3/i
const UNKNOWN_MAILBOX = /5\.1\.[1-6]|unknown|not found|not exist|no such|invalid|unavailable/i

/** Not only for now. */
export const isRefusedLogin = ({ code, responseCode = 0 }: MailError) =>
  [530, 534, 535].includes(responseCode) || (code === 'EAUTH' && !isForNow(responseCode))

/** The server's words, for whoever asks the provider; some write them in an encoding of old. */
export function wordsOf(response: string): string {
  const isOld = /[\u0080-\u00ff]/.test(response) && !/[\u0100-\uffff]/.test(response)
  const text = isOld ? gbk.decode(Buffer.from(response, 'latin1')) : response
  return `（${text.slice(0, 200)}）`
}

/** `isOnItsWay`: the server has asked for the e-mail's text. */
export function outcomeOf(error: MailError, isOnItsWay: boolean): Outcome {
  const { responseCode = 0, response = '', command, message } = error
  const isAnswered = responseCode >= 400
  if (isOnItsWay && !isAnswered) {
    return {
      status: 'UNKNOWN',
      error: '邮件服务器没有回复，请到发件箱确认是否已发出，不要重复发送',
    }
  }
  if (isRefusedLogin(error)) return failed('auth_failed', '发件邮箱拒绝了登录，授权码可能已失效')
  if (responseCode === 552 || TOO_LARGE.test(response || message)) {
    return failed('too_large', '附件太大，邮件服务器不接收')
  }
  if (!isAnswered) return failed('', '连不上发件邮箱的服务器，邮件没有发出，请稍后重试')
  const words = wordsOf(response)
  if (isForNow(responseCode)) return failed('', `邮件服务器暂时不接收，请稍后重试${words}`)
  if (command === 'RCPT TO') {
    return UNKNOWN_MAILBOX.test(response)
      ? failed('recipient_unknown', '对方邮件服务器说没有这个收件人')
      : failed('recipient_refused', `对方邮件服务器拒绝了这个收件人${words}`)
  }
  if (SPAM.test(response)) return failed('spam', `邮件服务器认为这是垃圾邮件${words}`)
  return failed('', `邮件服务器拒绝了这封邮件${words}`)
}
