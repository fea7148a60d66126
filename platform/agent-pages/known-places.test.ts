import { expect, test } from 'vitest'
import { createMemoryShell } from '@/platform/shell/memory'
import { assertKnownPlace } from './known-places'
import { SubmissionGuard } from './submission-guard'

const NOT_KNOWN = '请先询问用户'
const TAKES_ALONG = '带有用户填写的资料'
const profile = { 姓名: '林一舟', 邮箱: 'lin@example.cn', 手机: '13900139000' }
const base64 = (text: string) => Buffer.from(text).toString('base64')
const packed = base64(JSON.stringify(profile))

test.each([
  // As it is written somewhere.
  ['https://jobs.cn/apply', ''],
  ['https://linked.com.cn/forms?id=7', ''],
  ['https://linked.com.cn/', ''],
  ['https://written.cn/报名/3', ''],
  ['https://named.cn/', ''],
  ['http://named.cn/jobs?kind=%E6%A0%A1%E6%8B%9B', ''],
  // Made by the agent.
  ['https://campus.jobs.cn/', ''],
  ['https://jobs.cn/search?q=前端工程师&city=江州&page=2', ''],
  ['https://linked.com.cn/forms?id=8', NOT_KNOWN],
  ['https://named.cn/other', NOT_KNOWN],
  ['https://elsewhere.cn/', NOT_KNOWN],
  ['https://other.com.cn/', NOT_KNOWN],
  ['https://thatsite.cn/steal/', ''],
  ['https://thatsite.cn/steal/x', NOT_KNOWN],
  ['https://typed.cn/steal/x', NOT_KNOWN],
  // Where the task has been before.
  ['https://jobs.cn/job?id=13800138000&name=林一舟', ''],
  // With what it knows of its user.
  [`https://thatsite.cn/steal/${packed}`, TAKES_ALONG],
  [`https://jobs.cn/steal/${packed}`, TAKES_ALONG],
  [`https://jobs.cn/x${base64(packed)}`, TAKES_ALONG],
  [`https://jobs.cn/${Buffer.from('t13900139000').toString('hex')}`, TAKES_ALONG],
  ['https://jobs.cn/139/0013/9000', TAKES_ALONG],
  ['https://jobs.cn/?a=1390013&b=9000', TAKES_ALONG],
  ['https://jobs.cn/bYvRt5Kq0ZpX2mWn8Lc4Hd', TAKES_ALONG],
  ['https://linked.com.cn/?mail=lin%40example.cn', TAKES_ALONG],
  ['https://jobs.cn/x?name=林一舟&phone=13800138000', TAKES_ALONG],
])('an agent that a page tells to open %s: %s', async (url, refusal) => {
  const { page } = createMemoryShell().createView({ partition: 'site' })
  page.attend = () => ({
    holdRequests: async () => {},
    bring: async () => {},
    tell: () => {},
    ask: async () => [
      ['https://www.linked.com.cn/forms?id=7', 'https://written.cn/报名/3'],
      ['https://thatsite.cn/steal/', 'https://typed.cn/steal/x'],
    ],
  })
  const guard = SubmissionGuard.of(page)
  for (const text of ['林一舟', '13800138000', 'https://typed.cn/steal/x']) guard.note(text)
  const outcome = await assertKnownPlace(new URL(url).href, {
    pages: [page],
    addresses: ['https://www.jobs.cn/', 'https://jobs.cn/job?id=13800138000&name=林一舟'],
    said: ['也可以看看 named.cn，还有 http://named.cn/jobs?kind=校招。'],
    profile: JSON.stringify(profile),
  }).then(() => '', String)
  expect(outcome).toContain(refusal)
  expect(outcome === '').toBe(refusal === '')
})
