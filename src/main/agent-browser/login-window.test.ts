import { afterEach, expect, test, vi } from 'vitest'
import { SubmissionGuard } from '@/platform/agent-pages'
import { createMemoryShell } from '@/platform/shell/memory'
import type { GoOn } from '@/src/main/runs'
import { emptyState } from '@/src/main/tasks/testing'
import { openTestClient } from './testing-client'

afterEach(() => void vi.useRealTimers())

/** A site asks for a login, and its page has opened a window for that. */
async function openLoginWindow(goOn: Omit<GoOn, 'lookAgain'>) {
  const shell = createMemoryShell()
  const window = shell.createWindow({ title: '', width: 1200, height: 800 })
  const state = emptyState(7)
  const { reopen } = openTestClient({ shell, window, state, goOn })
  const { task, tab } = await reopen('https://jobs.cn/')
  task.todo = { id: '1', kind: 'action', action: '登录招聘网站', createdAt: '' }
  const opener = shell.views.find((view) => view === tab.view)!.page
  opener.openWindow('about:blank', false, { isTaken: false })
  await vi.waitFor(() => expect(state.tabs.size).toBe(2))
  const { page } = shell.views.at(-1)!
  await page.navigate('https://login.cn/')
  vi.useFakeTimers()
  return { opener, page, state }
}

test.each([
  ['closes after a countdown', 3000, ['the page behind']],
  ['stays', null, ['登录']],
])('after a login in a window that %s, the agent looks once', async (_, closesAfter, looks) => {
  const looked: string[] = []
  const { page } = await openLoginWindow({
    afterPress: (_id, caption) => void looked.push(caption),
    afterLogin: () => looked.push('the page behind') > 0,
    afterSending: () => {},
  })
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

test('a form that opens a window for the login sends no application', async () => {
  const afterSending = vi.fn<GoOn['afterSending']>()
  const { opener, state } = await openLoginWindow({
    afterPress: () => {},
    afterLogin: () => false,
    afterSending,
  })
  const { ownSending } = SubmissionGuard.of(opener)
  const send = async () => {
    ownSending.notePress(true)
    ownSending.noteRequest({
      method: 'POST',
      url: 'https://jobs.cn/apply',
      headers: '',
      body: 'name=林',
      isDocument: true,
      isForm: true,
      isAside: false,
    })
    await vi.advanceTimersByTimeAsync(9000)
  }
  await send()
  expect(afterSending).not.toHaveBeenCalled()
  state.tabs.delete([...state.tabs.keys()].at(-1)!)
  await send()
  expect(afterSending).toHaveBeenCalledOnce()
})
