import { once } from 'node:events'
import { chromium } from '@playwright/test'
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest'
import { WebSocket } from 'ws'
import { ChromiumShell } from '@/platform/shell/chromium/shell'
import { openRealPages, type RealPages } from '@/src/main/browser/testing-pages'
import { tabsOf } from '@/src/main/tasks'
import { emptyState } from '@/src/main/tasks/testing'
import type { DebuggingEndpoint, PageObservation } from '@/web/model/agents/agent-commands'
import { openTestClient } from './testing-client'

let site: RealPages
beforeAll(async () => void (site = await openRealPages(ChromiumShell)), 60_000)
afterAll(() => site.end(), 20_000)

const ends: (() => void)[] = []
afterEach(() => {
  for (const end of ends.splice(0)) end()
})

function openClient() {
  const state = emptyState(7)
  const startApplication = vi.fn<(command: object) => Promise<unknown>>(async (command) => {
    if ('url' in command) return command.url
    throw new Error('没有网址')
  })
  const client = openTestClient({ ...site, state, startApplication })
  ends.push(client.end)
  return { ...client, state, startApplication }
}

/** The way an agent's own tools reach its pages. */
async function connect(ask: (action: string) => Promise<unknown>) {
  const { endpoint: address } = (await ask('cdp_connect')) as DebuggingEndpoint
  const socket = new WebSocket(address)
  await once(socket, 'open')
  const events: { method: string; sessionId?: string; params: Record<string, unknown> }[] = []
  const waiting = new Map<number, (reply: object) => void>()
  let last = 0
  socket.on('message', (data: Buffer) => {
    const message = JSON.parse(data.toString())
    if (message.id === undefined) events.push(message)
    else waiting.get(message.id)?.(message.error ?? message.result)
  })
  const send = (method: string, params: object = {}, sessionId?: string) =>
    new Promise<Record<string, any>>((resolve) => {
      waiting.set(++last, resolve)
      socket.send(JSON.stringify({ id: last, method, params, sessionId }))
    })
  return { address, socket, events, send }
}

test('a conversation touches no page, an application starts no other', async () => {
  const { run, state, startApplication } = openClient()
  const conversation = run('conversation', `${site.base}jobs`)
  for (const action of ['observe', 'tabs', 'cdp_connect', 'agent_api']) {
    await expect(conversation.ask(action)).rejects.toThrow(
      '求职助手只负责协调；浏览器操作必须交给独立投递 Agent',
    )
  }
  expect([state.tabs.size, conversation.task.browserUsed]).toEqual([0, false])
  const applications = [{ url: 'a' }, {}, { url: 'b' }]
  expect(await conversation.ask('start_applications', { applications })).toEqual({
    tasks: ['a', 'b'],
    errors: [{ index: 1, message: '没有网址' }],
  })
  const tooMany = Array.from({ length: 21 }, () => ({}))
  await expect(conversation.ask('start_applications', { applications: tooMany })).rejects.toThrow(
    '每次可分派 1–20 个岗位',
  )
  await expect(run('application').ask('start_application')).rejects.toThrow(
    '投递 Agent 只执行本岗位；新岗位由求职助手创建独立任务',
  )
  expect(startApplication).toHaveBeenCalledTimes(3)
})

test('an agent sees and manages the tabs of its own task alone', async () => {
  const { run, state, stopTask } = openClient()
  const other = run('application', `${site.base}other`)
  await other.ask('observe')
  const { task, ask } = run('application', `${site.base}mine`)
  expect(await ask('observe')).toMatchObject({ url: `${site.base}mine`, title: '/mine' })

  await expect(ask('tabs', { operation: 'close', id: task.activeTabId })).rejects.toThrow(
    '不能关闭本任务最后一个标签页',
  )
  const foreign = { operation: 'select', id: other.task.activeTabId }
  await expect(ask('tabs', foreign)).rejects.toThrow('不能操作其他任务的标签页')
  const first = task.activeTabId
  await ask('tabs', { operation: 'new', url: `${site.base}second` })
  const second = task.activeTabId
  const left = await ask('tabs', { operation: 'close', id: second })
  expect(left).toMatchObject({ active: first, tabs: [{ id: first }] })

  const { snapshot, tabId } = (await other.ask('observe')) as PageObservation
  expect([snapshot.includes('elsewhere'), tabId]).toEqual([true, other.task.activeTabId])
  await stopTask(task.id)
  await expect(ask('observe')).rejects.toThrow('操作已暂停，请重新观察页面后继续')
  expect(state.tabs.get(first!)?.operationEpoch).toBeNull()
})

test('no page and no agent leads a tab to files or to the workbench', async () => {
  const { run, state } = openClient()
  const { task, ask } = run('application', `${site.base}mine`)
  await ask('observe')
  const { page } = state.tabs.get(task.activeTabId!)!.view
  const { send } = await connect(ask)
  const { sessionId } = await send('Target.attachToTarget', {
    targetId: (await send('Target.getTargets')).targetInfos[0].targetId,
  })
  for (const url of ['file:///etc/passwd', 'vandu://workbench/dashboard', 'data:text/html,root:']) {
    await expect(ask('tabs', { operation: 'new', url })).rejects.toThrow('只能在浏览器中打开')
    expect(await send('Page.navigate', { url }, sessionId)).toMatchObject({ code: -32000 })
    expect(await send('Target.createTarget', { url })).toMatchObject({ code: -32000 })
    await page.run(`location.href = ${JSON.stringify(url)}; 0`).catch(() => {})
  }
  expect(page.url).toBe(`${site.base}mine`)
  expect(tabsOf(state, task.id)).toHaveLength(1)
  // The address under which the window system itself loads the workbench.
  await page.run(`setTimeout(() => location.href = 'https://workbench.vandu.localhost/'); 0`)
  await expect
    .poll(() => page.run('location.href').catch(() => ''))
    .toBe('chrome-error://chromewebdata/')
})

test('the endpoint is a browser that has the tabs of one task', async () => {
  const { run, state, stopTask } = openClient()
  const other = run('application', `${site.base}other`)
  await other.ask('observe')
  const foreign = await connect(other.ask)
  const { targetInfos: others } = await foreign.send('Target.getTargets')

  const { task, ask } = run('application', `${site.base}mine`)
  await ask('observe')
  const { address, socket, send, events } = await connect(ask)
  const plain = await fetch(address.replace('ws:', 'http:'))
  expect([plain.status, await plain.text()]).toEqual([404, ''])
  const stranger = new WebSocket(new URL('/json', address))
  await expect(once(stranger, 'open')).rejects.toThrow('socket hang up')

  await send('Target.setDiscoverTargets', { discover: true })
  const { targetInfos } = await send('Target.getTargets')
  expect(targetInfos).toMatchObject([{ type: 'page', url: `${site.base}mine` }])
  const [{ targetId }] = targetInfos
  const notMine = { code: -32000, message: 'CDP target 不属于本任务' }
  expect(await send('Target.attachToTarget', { targetId: others[0].targetId })).toEqual(notMine)
  const theirs = `page-${other.task.activeTabId}`
  expect(await send('Runtime.evaluate', { expression: '1' }, theirs)).toEqual({
    code: -32000,
    message: 'CDP session 不属于本任务',
  })

  const { sessionId } = await send('Target.attachToTarget', { targetId })
  const title = { expression: 'document.title' }
  expect(await send('Runtime.evaluate', title, sessionId)).toMatchObject({
    result: { value: '/mine' },
  })
  expect(await send('Target.getTargets', {}, sessionId)).toEqual({
    code: -32000,
    message: '不能通过页面 session 访问其他浏览器目标',
  })
  const last = { code: -32000, message: '不能关闭本任务最后一个标签页' }
  expect(await send('Target.closeTarget', { targetId })).toEqual(last)
  expect(await send('Page.close', {}, sessionId)).toEqual(last)

  await send('Target.setAutoAttach', { autoAttach: true })
  const made = await send('Target.createTarget')
  expect(await send('Target.closeTarget', made)).toEqual({ success: true })
  expect(events.map(({ method }) => method)).toEqual([
    'Target.targetCreated',
    'Target.attachedToTarget',
    'Target.targetCreated',
    'Target.attachedToTarget',
    'Target.detachedFromTarget',
    'Target.targetDestroyed',
  ])

  // Also a program that no longer listens loses the pages at once.
  const { debugger: link } = state.tabs.get(task.activeTabId!)!.view.page
  const closed = once(socket, 'close')
  socket.pause()
  await stopTask(task.id)
  await expect.poll(() => link.attached).toBe(false)
  socket.resume()
  await closed
  await expect(once(new WebSocket(address), 'open')).rejects.toThrow('socket hang up')
  expect([foreign.socket.readyState, tabsOf(state, task.id).length]).toEqual([WebSocket.OPEN, 1])
})

test('an automation program that knows only browsers can use the endpoint', async () => {
  const { run, state } = openClient()
  const { task, ask } = run('application', `${site.base}mine`)
  await ask('observe')
  const { endpoint } = (await ask('cdp_connect')) as DebuggingEndpoint
  const browser = await chromium.connectOverCDP(endpoint)
  const [page] = browser.contexts()[0]!.pages()
  await page!.setContent(
    '<input><button onclick="title = 1">看</button><iframe srcdoc="<p>里面</p>">',
  )
  await page!.fill('input', '林一舟')
  await page!.click('button')
  expect(await page!.frameLocator('iframe').locator('p').innerText()).toBe('里面')
  const { page: own } = state.tabs.get(task.activeTabId!)!.view
  expect(
    await own.run(
      '[document.querySelector("input").value, document.querySelector("button").title]',
    ),
  ).toEqual(['林一舟', '1'])
  const second = await browser.contexts()[0]!.newPage()
  await second.goto(`${site.base}second`)
  expect(await second.title()).toBe('/second')
  await browser.close()
  expect(tabsOf(state, task.id)).toHaveLength(2)
})

test('pictures of an element and of the whole page leave the view as it was', async () => {
  const { run, state } = openClient()
  const { task, ask } = run('application', `${site.base}mine`)
  await ask('observe')
  const tab = state.tabs.get(task.activeTabId!)!
  const { page } = tab.view
  await page.run(`document.body.style.cssText = 'margin:0;height:3000px'; scrollTo(0, 500)`)
  const { send } = await connect(ask)
  await send('Target.setAutoAttach', { autoAttach: true })
  const session = `page-${tab.id}`
  const sizeOf = async (params: object) => {
    const { data, message } = await send('Page.captureScreenshot', params, session)
    if (message) return message
    const head = Buffer.from(data, 'base64')
    return [head.readUInt32BE(16), head.readUInt32BE(20)]
  }
  expect(await sizeOf({})).toEqual([800, 600])
  expect(await sizeOf({ clip: { x: 100, y: 600, width: 200, height: 50 } })).toEqual([200, 50])
  const whole = { captureBeyondViewport: true, clip: { x: 0, y: 0, width: 800, height: 3000 } }
  expect(await sizeOf(whole)).toEqual([800, 3000])
  expect([tab.view.bounds.height, await page.run('scrollY')]).toEqual([600, 500])
  const huge = { ...whole, clip: { width: 16_001, height: 1 } }
  expect(await sizeOf(huge)).toBe('整页截图尺寸无效或过大')
})
