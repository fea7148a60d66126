import { expect, it } from 'vitest'
import { OnboardingProgress } from '@/web/model/profiles/onboarding-progress'
import { sanitizeDashboardPath } from './dashboard-path'
import {
  parseSeoJobEntryPath,
  resolvePostLoginTarget,
  seoApplyRedirectPath,
  wechatEntryRedirect,
  wechatEntryTarget,
} from './entry-paths'
import { isGuestJobHallRoute } from './guest-hall'
import { parseSeoJobIds, validateSelectedJobs } from './job-selection'
import { isPublicPath } from './public-path'

it.each([
  ['/dashboard', true],
  ['/dashboard?tab=1', true],
  ['/dashboard/apply-job/5?from=seo#a', true],
  ['/dashboards', false],
  ['/dashboard/../admin', false],
  ['/dashboard/%2e%2e/admin', false],
  ['/dashboard\\x', false],
  ['/dashboard/a\nb', false],
  ['//evil.example/dashboard', false],
  ['https://evil.example/dashboard', false],
  [`/dashboard/${'x'.repeat(2_990)}`, false],
  [undefined, false],
])('lets only dashboard paths through: %j', (path, safe) => {
  expect(sanitizeDashboardPath(path)).toBe(safe ? path : null)
})

it.each([
  ['/guides/', '/guides'],
  ['/?from=x', '/'],
  ['/jobs/campus/%E4%B8%8A%E6%B5%B7#top', '/jobs/campus/%E4%B8%8A%E6%B5%B7'],
  ['/qiuzhao/2026/bank', '/qiuzhao/2026/bank'],
  ['/qiuzhao/2026/shop', null],
  ['/weekly/2026w07', '/weekly/2026w07'],
  ['/dashboard', null],
  ['//jobs', null],
  ['/jobs/..', null],
  ['/companies/%2e%2e', null],
  ['/companies/a%2Fb', null],
  ['/companies/%zz', null],
  ['/companies/a b', null],
  [`/companies/${'a'.repeat(502)}`, null],
])('knows the pages of the public site: %s', (path, page) => {
  expect(isPublicPath(path)).toBe(page)
})

function idsOrMessage(text: unknown): unknown {
  try {
    return parseSeoJobIds(text)
  } catch (error) {
    return (error as Error).message
  }
}

const UP_TO_FIVE = '岗位选择无效，请返回岗位页重新选择（最多 5 个）'
const INVALID = '岗位选择无效，请返回岗位页重新选择'
it.each([
  [undefined, []],
  ['5,4,3,2,1', [5, 4, 3, 2, 1]],
  ['007', [7]],
  ['1,2,3,4,5,6', UP_TO_FIVE],
  ['1, 2', UP_TO_FIVE],
  [['1'], UP_TO_FIVE],
  ['3,3', INVALID],
  ['0', INVALID],
  ['2147483648', INVALID],
])('reads chosen jobs from an address: %j', (text, ids) => {
  expect(idsOrMessage(text)).toEqual(ids)
})

it('refuses chosen jobs that are closed, have no site or share one', async () => {
  const choose = (...jobs: { id: number; status: string; url: string }[]) =>
    validateSelectedJobs(
      jobs.map(({ id }) => id),
      async (id) => jobs.find((job) => job.id === id)!,
    )
  const open = { id: 1, status: 'open', url: 'https://a.example/x' }
  await expect(choose(open)).resolves.toEqual([open])
  for (const fault of [{ status: 'closed' }, { url: 'javascript:x' }, { url: 'http://a b' }]) {
    await expect(choose(open, { ...open, id: 2, ...fault })).rejects.toThrow('岗位 2 已停止招聘')
  }
  await expect(choose(open, { ...open, id: 2, url: 'HTTPS://A.example/x' })).rejects.toThrow(
    '所选岗位包含重复官网入口',
  )
})

it.each([
  ['7', 'seo', undefined, '/dashboard/apply-job/7?from=seo'],
  ['007', 'seo', '', '/dashboard/apply-job/7?from=seo&intent='],
  ['7', 'seo', ['a'], '/dashboard/apply-job/7?from=seo'],
  ['1,2', 'seo', 'x', null],
  [undefined, 'seo', 'x', null],
  ['7', 'seo_hall', 'x', null],
])('leads one chosen job to its start page: %j %j %j', (jobIds, from, intent, path) => {
  expect(seoApplyRedirectPath(jobIds, from, intent)).toBe(path)
})

it.each([
  ['/dashboard/apply?from=seo&jobIds=9', 9, '/dashboard/apply-job/9?from=seo'],
  ['/dashboard/apply-job/9?from=seo_hall', 9, '/dashboard/apply-job/9?from=seo_hall'],
  ['/dashboard/apply-job/09?from=seo', null, null],
  ['/dashboard/apply-job/9', null, null],
  ['/dashboard/apply?from=seo&jobIds=9,9', null, null],
])('recognises a public job link: %s', (link, jobId, path) => {
  expect(parseSeoJobEntryPath(link)).toEqual(jobId && { jobId, path })
})

const unsettled = OnboardingProgress.parse({ version: 1, startedAt: '2026-01-01T00:00:00Z' })
it.each([
  [unsettled, '/dashboard/apply-job/12?from=seo', '/dashboard/apply-job/12?from=seo'],
  [unsettled, '/dashboard/apply-job/12?from=mail', '/onboarding'],
  [null, '/dashboard/status', '/dashboard/status'],
  [null, 'https://evil.example/dashboard', '/dashboard'],
  [null, undefined, '/dashboard'],
])('leads a fresh login on: %#', (progress, target, path) => {
  expect(resolvePostLoginTarget(progress, target)).toBe(path)
})

it('takes guests in WeChat to its own login, and on to their page', () => {
  const wechat = 'Mozilla/5.0 micromessenger/8.0'
  expect(wechatEntryRedirect('/dashboard/apply', wechat)).toEqual({
    path: '/wechat/entry',
    query: { target: 'apply' },
  })
  const notice = '/dashboard/apply/12?a=1'
  expect(wechatEntryRedirect(notice, wechat)?.query).toEqual({ target: notice })
  expect(wechatEntryTarget(notice)).toBe(notice)
  expect(wechatEntryTarget('https://evil.example/dashboard')).toBe('/dashboard/jobs')
  expect(wechatEntryRedirect('/dashboard/apply', 'Mozilla/5.0')).toBeNull()
})

it('opens the job hall to guests until they act', () => {
  expect(isGuestJobHallRoute('/dashboard/jobs', { tab: 'all' })).toBe(true)
  expect(isGuestJobHallRoute('/dashboard/jobs', { hallAction: 'track' })).toBe(false)
  expect(isGuestJobHallRoute('/dashboard/apply', {})).toBe(false)
})
