import { afterEach, expect, test, vi } from 'vitest'
import { SubmissionGuard } from '@/platform/agent-pages'
import { createMemoryShell } from '@/platform/shell/memory'
import { emptyState } from '@/src/main/tasks/testing'
import { openTestClient } from './testing-client'

afterEach(() => void vi.useRealTimers())

test.each([
  ['closes after a countdown', 3000, ['the page behind']],
  ['stays', null, ['登录']],
])('after a login in a window that %s, the agent looks once', async (_, closesAfter, looks) => {
  const shell = createMemoryShell()
  const window = shell.createWindow({ title: '', width: 1200, height: 800 })
  const state = emptyState(7)
  const looked: string[] = []
  const goOn = {
    afterPress: (_id: string, caption: string) => void looked.push(caption),
    afterLogin: () => looked.push('the page behind') > 0,
    afterSending: () => {},
  }
  const { reopen } = openTestClient({ shell, window, state, goOn })
  const { task, tab } = await reopen('https://jobs.cn/')
  task.todo = { id: '1', kind: 'action', action: '登录招聘网站', createdAt: '' }
  shell.views
    .find((view) => view === tab.view)!
    .page.openWindow('about:blank', false, { isTaken: false })
  await vi.waitFor(() => expect(state.tabs.size).toBe(2))
  const { page } = shell.views.at(-1)!
  await page.navigate('https://login.cn/')

  vi.useFakeTimers()
  const { awaited } = SubmissionGuard.of(page)
  awaited.notePress('登录')
  awaited.noteDocument(false)
  if (closesAfter !== null) {
    vi.advanceTimersByTime(closesAfter)
    page.emit('closing')
  }
  vi.advanceTimersByTime(10_000)
  expect(looked).toEqual(looks)
})
