import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, it, test, vi } from 'vitest'
import { LoadError } from '@/platform/shell'
import { createMemoryShell, type MemoryShellOptions } from '@/platform/shell/memory'
import { addMessage, newTask, type TaskStart } from '@/src/main/tasks'
import { makeWorkspace } from '@/src/main/testing'
import type { ShellSnapshot } from '@/web/model/client/desktop-state'

let workspace: Awaited<ReturnType<typeof makeWorkspace>>
beforeEach(async () => {
  workspace = await makeWorkspace()
})
afterEach(() => workspace.remove())

/** The client as its own frame asks it. */
async function open(options: MemoryShellOptions = {}) {
  const shell = createMemoryShell(options)
  const { client, shows } = workspace.start(shell)
  await shows()
  const page = shell.windows[0]!.page
  await vi.waitFor(() => expect(page.url).toMatch('shell.html'))
  const call = (method: string, ...args: unknown[]) =>
    page.call(method, ...args) as Promise<ShellSnapshot>
  const makeTask = (start: TaskStart = {}) =>
    newTask(client.state, { kind: 'application', title: '青禾 · 前端', ...start })
  return { client, shell, call, makeTask }
}

test('a title has at most 80 characters, blanks around it among them', async () => {
  const { call, makeTask } = await open()
  const { id } = makeTask()
  const longest = 'x'.repeat(80)
  expect((await call('rename', id, longest)).tasks[0]?.title).toBe(longest)
  for (const title of [` ${longest}`, '  ']) {
    await expect(call('rename', id, title)).rejects.toThrow('名称无效')
  }
})

test('settings that make no sense stay as they were', async () => {
  const { call } = await open()
  const change = { maxConcurrent: 2.5, tray: 'no', notifications: true, bucket: 'queue' }
  const { preferences } = await call('preferences', change)
  expect(preferences).toMatchObject({
    maxConcurrent: 5,
    tray: true,
    notifications: true,
    bucket: 'queue',
  })
  const saved = readFileSync(join(workspace.root, 'data/preferences.json'), 'utf8')
  expect(JSON.parse(saved)).toMatchObject(preferences)
})

test('the workbench reaches the same settings; the system without notices keeps theirs off', async () => {
  const { call, client, shell } = await open()
  const workbench = shell.views[0]!.page
  vi.spyOn(client.account, 'requireOwner').mockResolvedValue(7)
  Object.assign(shell.notifications, { supported: false })
  await workbench.call('configure', { notifications: true, syncLogins: false, tray: 'no' })
  expect(await workbench.call('entryState')).toEqual({
    preferences: {
      tray: true,
      keepBackground: true,
      notifications: false,
      globalShortcut: false,
      syncLogins: false,
    },
  })
  expect((await call('preferences', { notifications: true })).preferences.notifications).toBe(false)
})

test('the conversation tab shows the remembered one, else the latest, else a new one', async () => {
  const { call, makeTask, client } = await open()
  const made = (await call('assistantTab', 'conversation')).taskId
  const late = makeTask({ kind: 'conversation', updatedAt: '2999-01-01' })
  expect((await call('assistantTab', 'conversation')).taskId).toBe(made)
  client.state.preferences.conversationId = 'gone'
  expect((await call('assistantTab', 'conversation')).taskId).toBe(late.id)
  const { preferences } = await call('assistantTab', 'applications')
  expect(preferences).toMatchObject({ assistantTab: 'applications', applicationDetail: false })
})

it.each([
  [{}, 0, 'completed', 0],
  [{ positionId: 5 }, 0, 'needs_user', 1],
  [{ positionId: 5 }, 1, 'completed', 1],
])('an application %o sent by hand, answered %i: %s', async (start, button, status, questions) => {
  const { call, makeTask, client, shell } = await open({ answer: () => button })
  const recorded = vi.spyOn(client.applications, 'recordSucceeded').mockResolvedValue()
  const task = makeTask({ status: 'needs_user', attention: '完成投递', ...start })
  await call('complete', task.id)
  expect(task).toMatchObject({ status, archived: false })
  expect(shell.questions).toHaveLength(questions)
  expect(recorded).toHaveBeenCalledTimes(questions === 1 && status === 'completed' ? 1 : 0)
})

test('a conversation opens the applications that it started, and no other', async () => {
  const { call, makeTask, shell } = await open()
  const [workbench, chat] = shell.views.map(({ page }) => page)
  const conversation = makeTask({ kind: 'conversation' })
  const mine = makeTask({ url: 'https://jobs.example/', originConversationId: conversation.id })
  const other = makeTask()
  await call('task', conversation.id)
  await expect(chat!.call('selectApplication', other.id)).rejects.toThrow(
    '投递任务不属于当前助手对话',
  )
  await chat!.call('selectApplication', mine.id)
  expect(workbench!.pushed.findLast(({ name }) => name === 'onNavigate')).toEqual({
    name: 'onNavigate',
    value: `/dashboard/apply/${mine.id}`,
  })
  expect((await call('mode', 'browser')).tabs).toMatchObject([{ taskId: mine.id }])
})

test('an exported conversation has what was shown', async () => {
  const path = join(workspace.root, 'chat.txt')
  const { call, makeTask } = await open({ savePath: () => path })
  const task = makeTask({ kind: 'conversation' })
  await expect(call('exportChat')).rejects.toThrow('暂无任务')
  await call('task', task.id)
  addMessage(task, 'user', '内部说明', { hidden: true })
  addMessage(task, 'user', '你好')
  addMessage(task, 'assistant', '你好！')
  await call('exportChat')
  expect(readFileSync(path, 'utf8')).toBe('user\n你好\n\nassistant\n你好！')
})

test("the workbench's browser: pages close but the last, and what has gone wrong gives way", async () => {
  const { client, makeTask, shell } = await open()
  vi.spyOn(client.account, 'requireOwner').mockResolvedValue(7)
  const task = makeTask()
  const first = await client.tabs.createTab('https://jobs.cn/a', task)
  const second = await client.tabs.createTab('https://jobs.cn/b', task)
  const ask = (operation: string, tabId?: string) =>
    shell.views[0]!.page.call('browser', { taskId: task.id, operation, tabId })
  const shown = async () => (await client.publisher.surface()).tabs

  await ask('close', second.id)
  await ask('close', first.id)
  expect(await shown()).toMatchObject([{ id: first.id, loading: false }])

  const { page } = shell.views.find((view) => view === first.view)!
  page.emit('rendererGone')
  expect(await shown()).toMatchObject([{ error: '页面进程已退出，请刷新' }])
  await ask('reload')
  expect(await shown()).toMatchObject([{ error: null }])

  // Some sites have no encrypted line, and others hide behind a false certificate.
  const refuses = (code: number) => (url: string) => {
    if (url.startsWith('https:')) throw new LoadError(code, 'ERR', url)
  }
  const visit = async (code: number, url: string) => {
    page.beforeLoad = refuses(code)
    await shell.views[0]!.page.call('browser', { taskId: task.id, operation: 'navigate', url })
    return page.url
  }
  expect(await visit(-107, 'old.cn/1')).toBe('http://old.cn/1')
  expect(await visit(-202, 'false.cn/1')).toBe('http://old.cn/1')
  expect(await visit(-107, 'https://old.cn/2')).toBe('http://old.cn/1')

  // The site doesn't answer, and its user gives up before there is a page.
  page.beforeLoad = () => new Promise(() => {})
  vi.spyOn(page, 'url', 'get').mockReturnValue('')
  await ask('stop')
  expect(await shown()).toMatchObject([{ error: '加载已停止。', loading: false }])
})
