import { expect, it } from 'vitest'
import { applicationTask } from '@/web/model/testing'
import { isNextJobsEligible, pickSameDirectionJobs } from './next-jobs-rules'
import { nextLoginTasks } from './next-login-tasks'

const login = (createdAt: string) => ({
  id: crypto.randomUUID(),
  kind: 'action' as const,
  action: '登录招聘官网',
  createdAt,
})
const waiting = (id: string, more = {}) =>
  applicationTask({
    id,
    profileId: 1,
    status: 'IDLE',
    browserId: 'b',
    attention: login('2026-10-01T08:00:00Z'),
    ...more,
  })
const current = applicationTask({ id: 'current', profileId: 1, status: 'SUCCEEDED' })

it('lines up the logins of the same profile, the oldest first', () => {
  const confirmation = { id: crypto.randomUUID(), summary: '', status: 'pending' as const }
  const tasks = [
    waiting('c', { attention: login('2026-10-01T09:00:00Z') }),
    waiting('b'),
    waiting('a'),
    waiting('other profile', { profileId: 2 }),
    waiting('no browser', { browserId: null }),
    waiting('on a desktop', { browserProvider: 'desktop' }),
    waiting('to be approved', { submissionConfirmation: confirmation }),
    waiting('a question', { attention: { ...login('2026-10-01T08:00:00Z'), action: '选择城市' } }),
  ]
  const idsFor = (task = current) => nextLoginTasks(task, tasks).map(({ id }) => id)
  expect(idsFor()).toEqual(['a', 'b', 'c'])
  expect(idsFor(waiting('current'))).toEqual([])
  expect(idsFor(applicationTask({ ...current, status: 'RUNNING' } as never))).toEqual([])
  expect(idsFor(applicationTask({ ...current, browserProvider: 'desktop' } as never))).toEqual([])
})

it('suggests one open job of each other employer beside the first application', () => {
  const task = applicationTask({ company: '青禾', jobPosition: '前端', url: 'https://a.example/1' })
  expect(isNextJobsEligible(task, [task], 7)).toBe(true)
  expect(isNextJobsEligible(task, [task, current], 7)).toBe(false)

  const job = (id: number, company: string, more = {}) =>
    ({ id, company, brand: null, status: 'open', url: `https://b.example/${id}`, ...more }) as never
  const jobs = [
    job(1, '青禾'),
    job(2, '白榆集团', { brand: '白榆' }),
    job(3, '白榆云', { brand: '白榆' }),
    job(4, '云杉', { status: 'closed' }),
    job(5, '赤竹', { url: task.url }),
    job(6, '微澜', { url: null }),
    ...[7, 8, 9, 10, 11].map((id) => job(id, `企业${id}`)),
  ]
  const picked = pickSameDirectionJobs(jobs, task, [task])
  expect(picked.map(({ id }) => id)).toEqual([2, 7, 8, 9, 10])
})
