import { expect, it } from 'vitest'
import { emailDraftRecord } from '@/web/model/testing'
import {
  buildEmailTodoRows,
  emailDraftRow,
  type EmailLinkJob,
  mergeTasksAndEmailRows,
  pendingCountText,
  sortEmailRows,
} from './email-rows'

const at = (minute: number) => `2026-12-31T08:${String(minute).padStart(2, '0')}:00.000Z`
const draft = (id: string, minute: number, fields = {}) =>
  emailDraftRecord({ id, createdAt: at(minute), ...fields })
const job = (id: string, fields: Partial<EmailLinkJob> = {}): EmailLinkJob => ({
  id,
  profileId: 1,
  url: 'https://qinghe.example/a',
  taskId: 'a'.repeat(32),
  title: '青禾科技',
  status: 'waiting_mailbox',
  error: '',
  createdAt: at(0),
  ...fields,
})

it.each([
  [
    { status: 'FAILED', bouncedAt: at(1) },
    { badge: '被退信', tab: 'needs_action' },
  ],
  [{ status: 'SENT' }, { detail: '已发送到 hr@qinghe.example', tab: 'completed' }],
  [
    { status: 'SENT', recipients: 'a@b.example; c@d.example', rejected: ['c@d.example'] },
    { detail: '已发送到 a@b.example，未送达 c@d.example' },
  ],
  [
    { status: 'CLOSED', error: '没发出去' },
    { error: '', tab: 'closed' },
  ],
  [{ companyName: '', jobTitle: '', subject: '' }, { title: '投递邮件' }],
  [{ jobTitle: '' }, { title: '青禾科技' }],
])('shows a draft with %j', (fields, shown) => {
  expect(emailDraftRow(emailDraftRecord(fields as object))).toMatchObject(shown)
})

it('counts as a to-do what waits for the user, the newest first', () => {
  const drafts = [draft('old', 1), draft('sent', 9, { status: 'SENT' }), draft('new', 5)]
  const jobs = [job('waits'), job('writes', { status: 'generating' })]
  const keys = buildEmailTodoRows(jobs, drafts).map(({ key }) => key)
  expect(keys).toEqual(['draft:new', 'draft:old', 'link:waits'])
})

it('puts tasks and e-mails into one list, the task first of two as old', () => {
  const rows = sortEmailRows(
    [draft('c', 1), draft('a', 9), draft('b', 5)].map((one) => emailDraftRow(one)),
  )
  const tasks = [
    { id: '1', createdAt: new Date(at(5)) },
    { id: '2', createdAt: new Date(at(3)) },
  ]
  const keys = mergeTasksAndEmailRows(tasks, rows).map(({ key }) => key)
  expect(keys).toEqual(['draft:a', 'task:1', 'draft:b', 'task:2', 'draft:c'])
})

it.each([
  [2, 3, '2 个网申任务和 3 封邮件投递'],
  [2, 0, '2 个网申任务'],
  [0, 0, '0 封邮件投递'],
])('counts %i tasks and %i e-mails', (tasks, emails, text) => {
  expect(pendingCountText(tasks, emails)).toBe(text)
})
