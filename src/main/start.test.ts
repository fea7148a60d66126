import { readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createMemoryShell, type MemoryShellOptions } from '@/platform/shell/memory'
import { makeWorkspace } from './testing'

const TASK = '11111111-1111-4111-8111-111111111111'
let workspace: Awaited<ReturnType<typeof makeWorkspace>>
let root = ''
beforeEach(async () => {
  workspace = await makeWorkspace()
  ;({ root } = workspace)
})
afterEach(() => workspace.remove())

function start(env: Record<string, string> = {}, options: MemoryShellOptions = {}) {
  const shell = createMemoryShell({ version: '1.2.3', ...options })
  return { shell, ...workspace.start(shell, env) }
}

const saveTasks = (...tasks: object[]) =>
  writeFileSync(join(root, 'data/tasks.json'), JSON.stringify(tasks))
const savedTasks = () => JSON.parse(readFileSync(join(root, 'data/tasks.json'), 'utf8'))

test('the window opens with the workbench and the conversation, served by the client itself', async () => {
  const { shell, shows } = start()
  await shows()
  expect(shell.app.schemes).toEqual(['vandu'])
  const urls = ['vandu://workbench/dashboard/jobs', 'vandu://workbench/desktop-chat']
  await vi.waitFor(() => expect(shell.views.map(({ page }) => page.url)).toEqual(urls))
  expect(shell.views[0]?.page.bridge?.values).toEqual({
    version: '1.2.3',
    shellVersion: 1,
    isFramed: false,
  })
  const answer = await shell.partition('vandu-workbench').schemes.get('vandu')!({
    url: 'vandu://workbench/dashboard/jobs',
    method: 'GET',
    headers: new Headers(),
    initiator: null,
    signal: new AbortController().signal,
    body: async () => new Uint8Array(),
  })
  expect(await answer.text()).toBe('workbench')
})

test('a task that ran comes back interrupted, and quitting keeps it', async () => {
  const message = { id: 'm', role: 'user', text: '继续', time: '2026-01-01', delivery: 'queued' }
  saveTasks({ id: TASK, kind: 'conversation', status: 'running', messages: [message] })
  const first = start()
  await first.shows()
  await first.client.control.selectTask(TASK)
  const chat = await first.shell.views[1]!.page.call('state')
  expect(chat).toMatchObject({
    task: {
      status: 'interrupted',
      attention: '上次运行已中断，请先核对网页，再发送消息继续。',
      messages: [{ content: { delivery: 'failed' } }],
    },
  })
  first.shell.app.quit()
  await vi.waitFor(() => expect(first.shell.app.exitStatus).toBe(0))
  expect(savedTasks()).toMatchObject([{ id: TASK, status: 'interrupted' }])
  const second = start()
  await second.shows()
  expect([...second.client.state.tasks.keys()]).toEqual([TASK])
})

test('the named first page opens as a task of its own, apart from the workbench', async () => {
  const { shell, client, shows } = start({ VANDU_DESKTOP_INITIAL_URL: 'https://jobs.example/a' })
  await shows()
  const [, , tab] = shell.views
  expect(tab).toMatchObject({
    partition: 'vandu-recruitment-guest',
    page: { url: 'https://jobs.example/a', bridge: undefined },
  })
  expect([...client.state.tasks.values()]).toMatchObject([{ kind: 'application' }])
})

test('closing the last page of an application ends it and shows what has ended', async () => {
  const { client, shell, shows } = start({ VANDU_DESKTOP_INITIAL_URL: 'https://jobs.example/a' })
  await shows()
  const { state, closeTab } = client
  await closeTab(state.activeTabId!)
  expect([...state.tasks.values()]).toMatchObject([
    { status: 'closed', archived: true, initialUrl: 'https://jobs.example/a', activeTabId: null },
  ])
  expect(state).toMatchObject({ selectedTaskId: null, activeTabId: null })
  expect(state.preferences).toMatchObject({ assistantTab: 'applications', bucket: 'finished' })
  expect(shell.views[2]?.page.destroyed).toBe(true)
})

test('the practice page is served to this computer alone', async () => {
  const { client, shows } = start()
  await shows()
  const { demoUrl } = client.opened
  expect(new URL(demoUrl).hostname).toBe('127.0.0.1')
  expect(await (await fetch(demoUrl)).text()).toContain('本地填写体验')
  expect((await fetch(`${demoUrl}x`)).status).toBe(404)
})

test('the section that was open last is shown again', async () => {
  writeFileSync(join(root, 'data/preferences.json'), '{"section":"progress"}')
  const { shell, shows } = start()
  await shows()
  const workbench = shell.views[0]!.page
  await vi.waitFor(() => expect(workbench.url).toBe('vandu://workbench/dashboard/status'))
  await workbench.load('vandu://workbench/dashboard/profile/resumes')
  shell.app.quit()
  await vi.waitFor(() => expect(shell.app.exitStatus).toBe(0))
  const saved = readFileSync(join(root, 'data/preferences.json'), 'utf8')
  expect(JSON.parse(saved)).toMatchObject({ section: 'profiles' })
})

test('a frame around the workbench marks the section that its user goes to there', async () => {
  const site = 'https://workbench.example'
  const { shell, client, shows } = start({ VANDU_DESKTOP_WEB_URL: `${site}/dashboard/jobs` })
  await shows()
  const [workbench] = shell.views
  await client.navigateSection('jobs')
  await vi.waitFor(() => expect(workbench!.page.url).toBe(`${site}/dashboard/jobs`))
  await workbench!.page.load(`${site}/dashboard/status/calendar`)
  const told = shell.windows[0]!.page.pushed.at(-1)
  expect(told).toMatchObject({ name: 'onState', value: { preferences: { section: 'progress' } } })

  await shell.windows[0]!.page.call('assistantTab', 'applications')
  await workbench!.page.load(`${site}/dashboard/mianjing/reports`)
  expect(client.state.preferences.section).toBe('assistant')
})

test('links of the workbench open where their user sees them, and make no task', async () => {
  const { shell, client, shows } = start()
  await shows()
  const workbench = shell.views[0]!.page
  workbench.openWindow('https://jobs.example/1')
  await vi.waitFor(() => expect(shell.opened).toEqual(['https://jobs.example/1']))
  expect([client.state.tasks.size, client.state.tabs.size]).toEqual([0, 0])
})

test('a workbench that is loaded anew has yet to say where the conversation goes', async () => {
  const { shell, client, shows } = start()
  await shows()
  const [workbench, chat] = shell.views
  const { id: taskId } = client.control.newConversation()
  const place = { x: 0, y: 0, width: 300, height: 400 }
  await workbench!.page.call('surface', { owner: 'page', taskId, chat: place, browser: null })
  expect(chat!.visible).toBe(true)
  workbench!.page.reload()
  await vi.waitFor(() => expect(chat!.visible).toBe(false))
})

test('quitting before the client has started ends it without a word', async () => {
  const { shell } = start()
  shell.app.quit()
  await vi.waitFor(() => expect(shell.app.exitStatus).toBe(0))
  expect([shell.windows, shell.errors]).toEqual([[], []])
})

test('a second start shows the window; without a tray closing it asks, and then ends the client', async () => {
  const { shell, shows } = start({}, { withoutTray: true })
  await shows()
  const [window] = shell.windows
  window?.hide()
  shell.app.emit('secondInstance')
  expect(window?.visible).toBe(true)
  window?.close()
  await vi.waitFor(() => expect(shell.questions).toMatchObject([{ message: '退出岚舟求职？' }]))
  expect([window?.destroyed, shell.app.exitStatus]).toEqual([false, null])
  vi.spyOn(shell.dialogs, 'ask').mockResolvedValue(0)
  await vi.waitFor(() => {
    window?.close()
    expect(shell.app.exitStatus).toBe(0)
  })
})

test('tasks that cannot be saved keep the client open', async () => {
  const { shell, client, shows } = start()
  await shows()
  const persist = vi.spyOn(client.taskFile, 'persist').mockImplementation(() => {
    throw new Error('桌面任务保存失败，请检查磁盘空间后重试')
  })
  shell.app.quit()
  expect(shell.errors[0]?.text).toBe('桌面任务保存失败，请检查磁盘空间后重试')
  expect([shell.app.exitStatus, client.state.closing]).toEqual([null, false])
  persist.mockRestore()
})

test('without a workbench the client says so and ends', async () => {
  rmSync(join(root, 'dist/web'), { recursive: true })
  const { shell } = start()
  await vi.waitFor(() => expect(shell.app.exitStatus).toBe(1))
  expect(shell.errors).toEqual([
    { title: '岚舟桌面启动失败', text: '客户端界面资源不兼容，请重新安装最新客户端' },
  ])
})

test('an account’s tasks take the place of those of nobody, each in storage of its own', async () => {
  saveTasks({ id: TASK, kind: 'application', ownerUid: 7, url: 'https://jobs.example/7' })
  const { shell, client, shows } = start({ VANDU_DESKTOP_INITIAL_URL: 'https://jobs.example/' })
  await shows()
  const workbench = shell.views[0]!.page
  workbench.answer = (script) => {
    const result = script.includes('/user/info')
      ? { user: { uid: 7 } }
      : [{ id: 3, name: '校招', isDefault: true }]
    return { status: 200, envelope: { code: 0, result } }
  }
  await client.account.refreshAccount()
  await client.account.refreshAccount()
  expect(shell.views.map(({ partition }) => partition).slice(2)).toEqual([
    'vandu-recruitment-guest',
    'vandu-recruitment-7',
  ])
  expect(await workbench.call('surfaceState')).toMatchObject({ taskId: TASK, tabs: [{}] })
  expect(await workbench.call('getProfileSelection')).toEqual({ id: 3, name: '校招', ownerUid: 7 })

  workbench.answer = () => ({ status: 401, envelope: null })
  await workbench.load('vandu://workbench/dashboard/apply?type=all')
  await client.account.refreshAccount()
  expect(workbench.url).toBe('vandu://workbench/auth?redirect=%2Fdashboard%2Fapply%3Ftype%3Dall')
  expect(client.state.metadata).toMatchObject({ account: null, connected: true })
})

test('own pages whose process ends come back at once, and the user is told about them together', async () => {
  const { shell, shows } = start()
  await shows()
  const [workbench, chat] = shell.views.map(({ page }) => page)
  await vi.waitFor(() => expect(chat?.url).toMatch('desktop-chat'))
  const loaded = vi.fn<() => void>()
  for (const page of [workbench, chat]) {
    page?.on('loadFinished', loaded)
    page?.emit('rendererGone')
  }
  expect(loaded).toHaveBeenCalledTimes(2)
  expect(shell.errors).toMatchObject([{ title: '页面意外退出，正在重新打开' }])
})
