import { expect, test } from 'vitest'
import { createMemoryShell } from '@/platform/shell/memory'
import { SubmissionGuard } from '@/src/main/browser'
import { addMessage, newTask, type TaskTab } from '@/src/main/tasks'
import { emptyState } from '@/src/main/tasks/testing'
import { createKnownPlaces } from './known-places'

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
  const state = emptyState(7)
  const task = newTask(state, { kind: 'application', url: 'https://www.jobs.cn/' })
  task.profile = '{"邮箱":"lin@example.cn"}'
  addMessage(task, 'user', '也可以看看 named.cn')
  addMessage(task, 'assistant', '网页说要去 elsewhere.cn')
  const view = createMemoryShell().createView({ partition: 'site' })
  view.page.attend = () => ({
    holdRequests: async () => {},
    tell: () => {},
    ask: async () => [['https://www.linked.com.cn/']],
  })
  const guard = SubmissionGuard.of(view.page)
  for (const text of ['林一舟', '13800138000']) guard.note(text)
  state.tabs.set('tab', { id: 'tab', taskId: task.id, view } as unknown as TaskTab)
  const outcome = await createKnownPlaces(state)(url, task).then(() => '', String)
  expect(outcome).toContain(refusal)
  expect(outcome === '').toBe(refusal === '')
})
