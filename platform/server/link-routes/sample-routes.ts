import { createHash } from 'node:crypto'
import { FIRST_JOB } from '@/platform/server/jobs/samples'
import type { ServerState } from '@/platform/server/state'
import type { LinkRoute } from '@/web/model/applications/link-route'
import { unread } from './route-of-page'

/** What the sample announcements say, told apart by their address. */
const samples: (Pick<LinkRoute, 'method' | 'emails' | 'emailSubject' | 'title' | 'reason'> &
  Partial<LinkRoute>)[] = [
  { method: 'web', emails: [], emailSubject: '', title: '2027 届校园招聘公告', reason: '' },
  { method: 'web', emails: [], emailSubject: '', title: '实习生招聘启事', reason: '' },
  {
    method: 'email',
    emails: ['zhaopin@qinghe-archive.example'],
    emailSubject: '姓名-学校-应聘岗位',
    title: '清和档案科技 2027 届招聘公告',
    employer: '清和档案科技',
    jobTitles: ['档案数字化助理'],
    reason: '',
  },
  {
    method: 'failed',
    emails: [],
    emailSubject: '',
    title: '',
    reason: '页面里没有找到网申入口或投递邮箱',
  },
]

/** Reading an announcement takes a moment. */
const READING_TIME = 6_000

/** The time of the first question is a part of the id, so nothing has to be remembered. */
export const recognitionId = (url: string, now: number): string =>
  Math.floor(now / 1000)
    .toString(16)
    .padStart(8, '0') + createHash('sha256').update(url).digest('hex').slice(0, 24)

/** Where the sample jobs are applied for, the announcements lead, too. */
export function applicationSite({ jobs }: Pick<ServerState, 'jobs'>): string {
  return new URL(jobs.get(FIRST_JOB)?.url ?? 'https://campus.example').origin
}

const startedAt = (id: string) => Number.parseInt(id.slice(0, 8), 16) * 1000

/** What has been found out about an invented link by now. `site`: where the sample jobs are applied for. */
export function sampleRouteOf(url: string, taskId: string, now: number, site: string): LinkRoute {
  const open = { ...unread, url, state: 'resolving' as const, taskId }
  if (now - startedAt(taskId) < READING_TIME) return open
  const isSite = new URL(url).origin === new URL(site).origin
  const sample = samples[isSite ? 0 : Number.parseInt(taskId.slice(8, 10), 16) % samples.length]!
  const applyUrl = sample.method === 'web' ? (isSite ? url : site) : null
  return { ...open, ...sample, state: 'resolved', applyUrl }
}
