import { expect, test } from 'vitest'
import { createMemoryShell } from '@/platform/shell/memory'
import { assertKnownPlace } from './known-places'
import { SubmissionGuard } from './submission-guard'

const NOT_KNOWN = '请先询问用户'

test.each([
  ['https://jobs.cn/apply', ''],
  ['https://campus.jobs.cn/', ''],
  ['https://linked.com.cn/forms', ''],
  ['https://named.cn/', ''],
  ['https://elsewhere.cn/', NOT_KNOWN],
  ['https://other.com.cn/', NOT_KNOWN],
  ['https://linked.com.cn/?mail=lin%40example.cn', '带有用户填写的资料'],
  ['https://jobs.cn/x?name=林一舟&phone=13800138000', '带有用户填写的资料'],
])('an agent that a page tells to open %s: %s', async (url, refusal) => {
  const { page } = createMemoryShell().createView({ partition: 'site' })
  page.attend = () => ({
    holdRequests: async () => {},
    tell: () => {},
    ask: async () => [['https://www.linked.com.cn/']],
  })
  const guard = SubmissionGuard.of(page)
  for (const text of ['林一舟', '13800138000']) guard.note(text)
  const outcome = await assertKnownPlace(url, {
    pages: [page],
    addresses: ['https://www.jobs.cn/'],
    said: ['也可以看看 named.cn'],
    profile: '{"邮箱":"lin@example.cn"}',
  }).then(() => '', String)
  expect(outcome).toContain(refusal)
  expect(outcome === '').toBe(refusal === '')
})
