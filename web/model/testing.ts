import type { EmailDraft } from './applications/email-application'
import { ApplicationTask, type ApplicationTaskInput } from './applications/task'

/** Builders for tests: a case names only what it is about. */
const sentAt = '2026-12-31T08:00:00.000Z'

/** A task as the server sends it. */
export const taskRecord = (fields: Partial<ApplicationTaskInput> = {}): ApplicationTaskInput => ({
  id: 'task-1',
  uid: 7,
  status: 'RUNNING',
  pendingSubmission: null,
  attention: null,
  createdAt: sentAt,
  updatedAt: sentAt,
  ...fields,
})

export const applicationTask = (fields: Partial<ApplicationTaskInput> = {}): ApplicationTask =>
  ApplicationTask.parse(taskRecord(fields))

/** An e-mail application as the server sends it. */
export const emailDraftRecord = (fields: Partial<EmailDraft> = {}): EmailDraft => ({
  id: 'draft-1',
  profileId: 1,
  status: 'DRAFT',
  revision: 1,
  recipients: 'hr@qinghe.example',
  subject: '应聘前端开发-林一舟',
  body: '您好！',
  attachments: [],
  warnings: [],
  error: '',
  failureReason: '',
  rejected: [],
  fromEmail: 'me@mail.example',
  sourceUrl: '',
  sourceTitle: '',
  companyName: '青禾科技',
  jobTitle: '前端开发',
  jobTitles: [],
  createdAt: sentAt,
  ...fields,
})
