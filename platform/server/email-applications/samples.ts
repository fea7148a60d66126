import type { ServerParts } from '@/platform/server/parts'
import type { EmailDraft } from '@/web/model/applications/email-application'
import { showAsApplied } from './sent-positions'
import { writeEmail } from './write-email'

const MINUTE = 60_000

interface SampleEmail {
  company: string
  jobTitle: string
  to: string
  hoursAgo: number
  known?: (at: string) => Partial<EmailDraft>
}

const sampleEmails: SampleEmail[] = [
  {
    company: '江州市城建档案馆',
    jobTitle: '信息化助理',
    to: 'hr@jiangzhou-archive.example',
    hoursAgo: 75,
    known: (at) => ({ status: 'SENT', sentAt: at }),
  },
  {
    company: '远帆出版社',
    jobTitle: '数字编辑实习生',
    to: 'hr@yuanfan-press.example',
    hoursAgo: 26,
    known: (at) => ({
      status: 'FAILED',
      sentAt: at,
      bouncedAt: at,
      failureReason: 'recipient_moved',
      error: 'hr@yuanfan-press.example 退回了邮件：这个邮箱已停用',
      rejected: ['hr@yuanfan-press.example'],
    }),
  },
  {
    company: '清和档案科技',
    jobTitle: '前端开发实习生',
    to: 'zhaopin@qinghe-archive.example',
    hoursAgo: 0.7,
  },
]

/** A mailbox, and e-mails that are written, sent and sent back. */
export function addEmailSamples(
  { store, clock, state }: Pick<ServerParts, 'store' | 'clock' | 'state'>,
  uid: number,
  profileId: number,
) {
  const { mailboxes, emailDrafts, profiles, materials, seal } = store
  const email = 'lin.yizhou@mail.example'
  mailboxes.put({
    id: crypto.randomUUID(),
    uid,
    email,
    host: 'smtp.mail.example',
    port: 465,
    displayName: '林一舟',
    profileIds: [profileId],
    // Of the form that the mail sink takes.
    sealedCode: seal.close('lanzhousample001'),
  })
  const resume = materials.of(uid).find(({ type }) => type === 'resume')
  const attachments = resume ? [{ materialId: resume.id, filename: resume.name }] : []
  const record = profiles.find(profileId)?.record ?? null
  for (const { company, jobTitle, to, hoursAgo, known } of sampleEmails) {
    const opening = {
      employer: company,
      jobTitles: [jobTitle],
      emails: [to],
      emailSubject: '姓名-学校-应聘岗位',
      deadline: null,
    }
    const { recipients, ...content } = writeEmail(opening, record, attachments)
    const time = clock.now() - hoursAgo * 60 * MINUTE
    const at = new Date(time).toISOString()
    const draft = emailDrafts.put({
      id: crypto.randomUUID(),
      uid,
      profileId,
      status: 'DRAFT',
      revision: 1,
      ...content,
      recipients: recipients.join(', '),
      fromEmail: email,
      createdAt: at,
      ...known?.(at),
    })
    if (draft.status === 'SENT') {
      showAsApplied({ store, state, clock: { ...clock, now: () => time } }, draft)
    }
  }
}
