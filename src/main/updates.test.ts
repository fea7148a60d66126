import { existsSync, mkdirSync, rmSync, writeFileSync } from 'node:fs'
import { createServer, type RequestListener, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { setImmediate as turn } from 'node:timers/promises'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { MenuItem } from '@/platform/shell'
import { createMemoryShell } from '@/platform/shell/memory'
import { readLaunchSettings } from './preferences'
import { TaskControls } from './runs'
import { emptyState } from './tasks/testing'
import { bootIn, makeWorkspace } from './testing'
import { createUpdates } from './updates'
import { sha256Of, workbenchManifest } from './workbench/manifest'

let workspace: Awaited<ReturnType<typeof makeWorkspace>>
let server: Server
let answer: RequestListener
let address = ''

beforeEach(async () => {
  workspace = await makeWorkspace()
  server = createServer((request, response) => answer(request, response))
  await new Promise<void>((listening) => server.listen(0, '127.0.0.1', listening))
  address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
})
afterEach(async () => {
  await workspace.remove()
  server.closeAllConnections()
  server.close()
})

type Shell = ReturnType<typeof createMemoryShell>

function press(shell: Shell, id: string): void {
  const entries = (items: readonly MenuItem[]): MenuItem[] =>
    items.flatMap((item) => (item.separator ? [] : [item, ...entries(item.items ?? [])]))
  const entry = entries(shell.menu.template).find((item) => !item.separator && item.id === id)
  if (entry && !entry.separator) entry.click?.()
}

async function pageOf(shell: Shell): Promise<string> {
  const { signal } = new AbortController()
  const asked = { url: 'vandu://workbench/', method: 'GET', headers: new Headers(), signal }
  const given = { ...asked, initiator: null, body: async () => new Uint8Array() }
  return (await shell.partition('vandu-workbench').schemes.get('vandu')!(given)).text()
}

test('a new workbench is taken when it is whole, and shown after a restart of its user’s choice', async () => {
  const published = join(workspace.root, 'published')
  mkdirSync(published)
  writeFileSync(join(published, 'index.html'), 'new workbench')
  const manifest = await workbenchManifest(published, { builtAt: '2100-01-01T00:00:00.000Z' })
  let page = 'changed on its way'
  answer = ({ url = '' }, response) => {
    const isPage = url === `/files/${sha256Of('new workbench')}`
    response.end(isPage ? page : JSON.stringify(manifest))
  }
  const env = { VANDU_DESKTOP_WORKBENCH_REMOTE: address }
  const shell = createMemoryShell()
  const { client, shows } = workspace.start(shell, env)
  await shows()
  const check = () => shell.menu.item('check-updates')
  await vi.waitFor(() => expect(check()?.enabled).toBe(true))
  press(shell, 'check-updates')
  expect(check()).toMatchObject({ enabled: false, label: '正在检查更新…' })
  await vi.waitFor(() => expect(shell.questions).toHaveLength(1))
  expect(shell.questions[0]).toMatchObject({
    message: '检查更新没有成功',
    detail: expect.stringContaining('工作台文件 index.html 校验不符'),
  })
  expect(existsSync(join(workspace.root, 'data/workbench', manifest.version))).toBe(false)

  page = 'new workbench'
  press(shell, 'check-updates')
  await vi.waitFor(() => expect(shell.questions).toHaveLength(2))
  expect(shell.questions[1]?.message).toBe('新界面已下载，重启后生效')
  expect(shell.menu.item('restart-workbench')?.visible).toBe(true)
  expect([await pageOf(shell), shell.app.relaunches]).toEqual(['workbench', false])

  // A dialog of the workbench holds text, and its writer keeps it the first time.
  const [workbench] = shell.views
  workbench!.page.answer = (script) => script.includes('beforeunload')
  const ask = vi.spyOn(shell.dialogs, 'ask').mockResolvedValue(0)
  ask.mockResolvedValueOnce(0).mockResolvedValueOnce(1)
  press(shell, 'restart-workbench')
  await vi.waitFor(() => expect(ask).toHaveBeenCalledTimes(2))
  expect(ask).toHaveBeenLastCalledWith(
    client.opened.window,
    expect.objectContaining({ message: '还有内容没保存' }),
  )
  await turn()
  expect(client.state.closing).toBe(false)
  press(shell, 'restart-workbench')
  await vi.waitFor(() => expect(shell.app.exitStatus).toBe(0))
  expect(shell.app.relaunches).toBe(true)
  const next = createMemoryShell()
  await workspace.start(next, env).shows()
  expect(await pageOf(next)).toBe('new workbench')
})

test('a server that refuses this version is told of once, whoever asks it', async () => {
  answer = (_request, response) => response.writeHead(426).end()
  const shell = createMemoryShell()
  const { client, shows } = workspace.start(shell, { VANDU_DESKTOP_API_BASE: address })
  await shows()
  const relay = shell.partition('vandu-workbench').schemes.get('vandu')!
  for (let times = 0; times < 5; times += 1) {
    const { signal } = new AbortController()
    const asked = { url: 'vandu://workbench/api/x', method: 'GET', headers: new Headers(), signal }
    await relay({ ...asked, initiator: null, body: async () => new Uint8Array() })
  }
  client.updates.required()
  await vi.waitFor(() => expect(shell.questions).toHaveLength(1))
  expect(shell.questions).toMatchObject([{ message: '当前版本过旧，需要更新后才能继续使用' }])
})

test('an agent that fails where its libraries are gone needs a new installer', async () => {
  const shell = createMemoryShell()
  const window = shell.createWindow({ title: '', width: 1, height: 1 })
  const { agentFailed } = createUpdates({
    boot: { ...bootIn(workspace.root, shell), standalone: true },
    settings: readLaunchSettings({}, {}),
    state: emptyState(),
    leases: new TaskControls(),
    window: () => window,
    pages: () => [],
    track: () => {},
  })
  const library = join(workspace.root, 'agent/node_modules/pdfjs-dist')
  mkdirSync(library, { recursive: true })
  writeFileSync(join(library, 'package.json'), '{}')
  agentFailed()
  await new Promise(setImmediate)
  expect(shell.questions).toEqual([])
  rmSync(library, { recursive: true })
  agentFailed()
  await vi.waitFor(() => expect(shell.questions).toHaveLength(1))
})
