import type {
  EmailCompose,
  EmailDraft,
  EmailDraftStatus,
} from '@/web/model/applications/email-application'
import type { HallJobDetail } from '@/web/model/jobs/hall-job'

export const MOST_LINKS = 10
const LONGEST_TEXT = 20_000

/** The links, when there is nothing but links; otherwise the text itself is the requirements. */
export function splitRequirementLinks(text: string): string[] {
  const pieces = text.trim().split(/\s+/).filter(Boolean)
  if (!pieces.every((piece) => /^https?:\/\/\S/i.test(piece))) return []
  return [...new Set(pieces.map(withoutFragment))]
}

function withoutFragment(link: string): string {
  if (!URL.canParse(link)) return link
  const url = new URL(link)
  url.hash = ''
  return url.href
}

/** What a job of the job hall asks for, as its applicant could have pasted it. */
export function requirementsOfJob(job: HallJobDetail): string {
  const { company, title, applyEmails, emailSubjectRule, applyNote, description, rawFields } = job
  const raw = Object.keys(rawFields).length > 0 ? JSON.stringify(rawFields) : job.snippet
  return [
    `${company} · ${title}`,
    applyEmails.length > 0 && `投递邮箱：${applyEmails.join('、')}`,
    emailSubjectRule && `邮件主题要求：${emailSubjectRule}`,
    applyNote && `投递要求：${applyNote}`,
    description || raw,
  ]
    .filter(Boolean)
    .join('\n')
    .slice(0, LONGEST_TEXT)
}

const statusLabels: Record<EmailDraftStatus, string> = {
  DRAFT: '草稿',
  SENDING: '发送中',
  SENT: '已发送',
  FAILED: '发送失败',
  UNKNOWN: '结果待确认',
  CLOSED: '已关闭，不会发送',
}
export const emailStatusLabel = ({ status, bouncedAt }: EmailDraft): string =>
  status === 'FAILED' && bouncedAt ? '被退信' : statusLabels[status]

const ADDRESS_LINE =
  /^\s*(?:(?:电子邮箱|联系邮箱|邮箱|e-?mail)\s*[:：]\s*)?<?[\w.!#$%&'*+/=?^`{|}~-]+@[a-z\d-]+(?:\.[a-z\d-]+)+>?\s*$/i
const SIGNATURE = /^(?:[\p{Script=Han}·]{2,8}|[a-z][a-z.'’-]*(?: [a-z][a-z.'’-]*){0,4})$/iu
const NO_SIGNATURE = /招聘|收件|邮箱|联系|发送|投递|地址|发至/

/** Some authors put the sender's own address below the name, where the e-mail shows it anyway. */
export function trimTrailingEmailLines(text: string): string {
  const lines = text.split(/\r?\n/)
  let last = lines.length - 1
  let isTrimmed = false
  for (; last >= 0; last--) {
    const line = lines[last]!
    if (line.trim() === '') continue
    if (!ADDRESS_LINE.test(line)) break
    isTrimmed = true
  }
  const name = lines[last]?.trim() ?? ''
  if (!isTrimmed || name.length > 60 || !SIGNATURE.test(name) || NO_SIGNATURE.test(name))
    return text
  return lines.slice(0, last + 1).join(text.includes('\r\n') ? '\r\n' : '\n')
}

export const composeOf = (draft: EmailDraft): EmailCompose => ({
  revision: draft.revision,
  recipients: draft.recipients,
  subject: draft.subject,
  body:
    draft.status === 'DRAFT' || draft.status === 'FAILED'
      ? trimTrailingEmailLines(draft.body)
      : draft.body,
  attachments: draft.attachments.map(({ materialId, filename }) => ({ materialId, filename })),
})

/** What the last failure asks to be changed, as long as it stands there unchanged. */
export function failureHints(draft: EmailDraft, form: EmailCompose) {
  if (draft.status !== 'FAILED') return {}
  const { failureReason: reason } = draft
  const before = composeOf(draft)
  const files = ({ attachments }: Pick<EmailCompose, 'attachments'>) =>
    attachments.map(({ materialId }) => materialId).join()
  return {
    ...(reason.startsWith('recipient_') &&
      form.recipients === before.recipients && { recipients: '改成正确的招聘邮箱后重新发送' }),
    ...(reason === 'spam' && form.body === before.body && { body: '精简链接和重复内容后重新发送' }),
    ...(reason === 'too_large' &&
      files(form) === files(before) && { attachments: '附件太大，删掉或换小一点的再发送' }),
  }
}
