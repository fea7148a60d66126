import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { MenuItem } from '@/platform/shell'
import { createMemoryShell, type MemoryShellOptions } from '@/platform/shell/memory'
import { newTask, type TaskStart } from '@/src/main/tasks'
import { signIn } from '@/src/main/tasks/testing'
import { makeWorkspace } from './testing'

let workspace: Awaited<ReturnType<typeof makeWorkspace>>
beforeEach(async () => {
  workspace = await makeWorkspace()
})
afterEach(() => workspace.remove())

async function open(options: MemoryShellOptions = {}) {
  const shell = createMemoryShell(options)
  const { client, shows } = workspace.start(shell)
  await shows()
  const [workbench] = shell.views
  await vi.waitFor(() => expect(workbench!.page.url).toMatch('/dashboard/'))
  signIn(client.state, 7)
  workbench!.page.answer = (script) => {
    const result = script.includes('/user/info') ? { user: { uid: 7 } } : []
    return { status: 200, envelope: { code: 0, result } }
  }
  const wait = (start: TaskStart = {}) =>
    newTask(client.state, { kind: 'application', status: 'needs_user', ...start })
  const ask = (method: string, ...args: unknown[]) => workbench!.page.call(method, ...args)
  return { client, shell, window: shell.windows[0]!, workbench: workbench!, wait, ask }
}

const labels = (items: readonly MenuItem[]) =>
  items.map((item) => (item.separator ? '-' : item.label))

const entriesOf = (menu: MenuItem) => (!menu.separator && menu.items) || []

function press(items: readonly MenuItem[], label: string): void {
  const found = items.find((item) => !item.separator && item.label === label)
  if (found && !found.separator) found.click?.()
}

test('badge and tray tell what waits, and lead to it', async () => {
  const { client, shell, window, workbench, wait, ask } = await open()
  const tasks = Array.from({ length: 9 }, (_, at) => wait({ title: `第 ${at + 1} 份` }))
  client.publisher.publish()
  const [tray] = shell.trays
  expect([shell.app.badge, tray?.tooltip]).toEqual([9, '岚舟求职 · 9 项待你处理'])
  await ask('setTodoCount', 12)
  expect(shell.app.badge).toBe(12)
  expect(labels(tray!.menu)).toEqual([
    '待你处理 12 项',
    ...tasks.slice(0, 8).map(({ title }) => `待你操作 · ${title}`),
    '-',
    '打开岚舟',
    '暂停全部投递',
    '-',
    '退出岚舟',
  ])
  window.hide()
  press(tray!.menu, '待你操作 · 第 3 份')
  expect([window.visible, client.state.selectedTaskId]).toEqual([true, tasks[2]!.id])
  const path = `/dashboard/apply/${tasks[2]!.id}`
  expect(workbench.page.pushed).toContainEqual({ name: 'onNavigate', value: path })

  signIn(client.state, null)
  client.publisher.publish()
  expect([shell.app.badge, tray?.tooltip]).toEqual([0, '岚舟求职'])
})

test('closed into the tray, the client goes on until it is told to quit', async () => {
  const { shell, window, ask } = await open()
  window.close()
  expect([window.visible, window.destroyed, shell.questions]).toEqual([false, false, []])
  shell.trays[0]!.click()
  expect(window.visible).toBe(true)
  await ask('configure', { keepBackground: false })
  window.close()
  await vi.waitFor(() => expect(shell.app.exitStatus).toBe(0))
  expect(shell.trays).toEqual([])
})

test.each<[door: string, (client: Awaited<ReturnType<typeof open>>) => void]>([
  ['the menu', ({ shell }) => press(shell.menu.template.flatMap(entriesOf), '退出岚舟')],
  ['the tray', ({ shell }) => press(shell.trays[0]!.menu, '退出岚舟')],
  ['closing the window', ({ window }) => window.close()],
])('by %s nobody quits over unsaved text without being asked', async (_door, leave) => {
  const opened = await open()
  const { client, shell, window, workbench, ask } = opened
  await ask('configure', { keepBackground: false })
  let isTextKept = false
  workbench.page.answer = (script) => script.includes('beforeunload') && !isTextKept
  window.hide()
  leave(opened)
  await vi.waitFor(() => expect(shell.questions).toMatchObject([{ message: '还有内容没保存' }]))
  expect([window.visible, shell.app.exitStatus]).toEqual([true, null])
  isTextKept = true
  await vi.waitFor(() => {
    if (!client.state.closing) leave(opened)
    expect(shell.app.exitStatus).toBe(0)
  })
  expect(shell.questions).toHaveLength(1)
})

test('the shortcut works as long as it is wanted', async () => {
  const { shell, window } = await open()
  await vi.waitFor(() => expect(window.page.url).toMatch('shell.html'))
  await window.page.call('preferences', { globalShortcut: true })
  window.hide()
  shell.shortcutActions.get('CommandOrControl+Shift+J')?.()
  expect(window.visible).toBe(true)
  await window.page.call('preferences', { globalShortcut: false, tray: false })
  expect([shell.shortcutActions.size, shell.trays]).toEqual([0, []])
})

test('what the system lacks is shown as off', async () => {
  const { window, ask, client } = await open({ withoutShortcuts: true, withoutTray: true })
  await vi.waitFor(() => expect(window.page.url).toMatch('shell.html'))
  const state = await window.page.call('preferences', { globalShortcut: true })
  expect(state).toMatchObject({ preferences: { globalShortcut: false, tray: false } })
  expect(await ask('entryState')).toMatchObject({ preferences: { tray: false } })
  // A panel may come later.
  expect(client.state.preferences.tray).toBe(true)
})

test('a page goes into a window of its own, and back when that is closed', async () => {
  const { client, shell, window, workbench, wait, ask } = await open()
  const task = wait()
  const tab = await client.tabs.createTab('https://jobs.example/', task)
  const operate = (operation: string) => ask('browser', { taskId: task.id, operation })
  const { view } = tab
  client.leases.acquire(task.id)
  await expect(operate('detach')).rejects.toThrow('先停止或等待助手完成当前轮')
  client.leases.stop(task.id)
  await operate('detach')
  const own = shell.windows[1]!
  expect([own.views, own.title, window.views.includes(view)]).toEqual([
    [view],
    '正在加载 · 岚舟浏览器',
    false,
  ])
  expect(await ask('surfaceState')).toMatchObject({ detachedTabId: tab.id })
  own.setSize(700, 500)
  expect(view).toMatchObject({ visible: true, bounds: { x: 0, y: 0, width: 700, height: 500 } })

  own.close()
  expect([own.destroyed, view.page.destroyed, window.views.at(-1)]).toEqual([true, false, view])
  await operate('detach')
  workbench.page.answer = () => ({ status: 401, envelope: null })
  await client.account.refreshAccount()
  expect([shell.windows[2]!.destroyed, view.visible]).toEqual([true, false])
})

test('a notification leads to its task, and comes only where it is wanted', async () => {
  const { client, shell, window, wait } = await open()
  const task = wait({ title: '青禾 · 前端' })
  client.native.notify(task, '请登录')
  expect(shell.notified).toEqual([])
  client.state.preferences.notifications = true
  client.native.notify(task, '请登录')
  expect(shell.notified).toMatchObject([{ title: '青禾 · 前端', body: '请登录' }])
  window.hide()
  shell.notified[0]!.click?.()
  expect([window.visible, client.state.selectedTaskId]).toEqual([true, task.id])
})
