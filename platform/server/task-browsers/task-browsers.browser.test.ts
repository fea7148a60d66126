import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { setTimeout as sleep } from 'node:timers/promises'
import { afterEach, expect, it, vi } from 'vitest'
import { WebSocket } from 'ws'
import { startRecruitingSite } from '@/e2e/recruiting-site/site.mjs'
import { relay as relayTo, SubmissionGuard } from '@/platform/agent-pages'
import { evaluate, type Session } from '@/platform/chromium/protocol'
import { findChromium } from '@/platform/chromium/run-chromium'
import { openCloud, soon } from '@/platform/server/task-agent/testing'
import { launchInProcess } from '@/src/agent-worker/in-process'
import { browserAsleepText, pageChangedText } from '@/web/model/browsers/page-input'
import { taskBrowserCalls } from '@/web/model/calls/task-browsers'
import { TaskBrowser } from './browser'
import { CloudPage } from './cloud-page'
import { Hands } from './input'
import type { Tab } from './tab'
import { openView } from './test-view'
import { shareChromium } from './testing-chromium'

const MINUTE = 60_000
const cleanUps: (() => unknown)[] = []
afterEach(async () => {
  for (const cleanUp of cleanUps.splice(0).toReversed()) await cleanUp()
})

/** A cloud task on the sample recruiting site that waits for its user to log in there. */
async function waitingTask(options: { chromium?: string } = {}) {
  const site = await startRecruitingSite()
  const cloud = await openCloud({ site, launchAgent: launchInProcess, ...options })
  cleanUps.push(() => cloud.end())
  const { server, tasks, token } = cloud
  const prepared: string[] = []
  server.browsers.prepareEach((_tab, _browser, taskId) => void prepared.push(taskId))
  const { id } = await tasks.create({ body: { url: 'https://campus.example/jobs/7' } })
  await cloud.reached(id, { status: 'IDLE', attention: { action: '登录招聘网站' } })
  const browsers = server.apiOf(taskBrowserCalls, token)
  return { ...cloud, browsers, id, prepared }
}

/** The middle of what a selector finds, in fractions of the page. */
async function placeOf(page: Session, selector: string) {
  const place = `(() => { const { x, y, width, height } =
    document.querySelector('${selector}').getBoundingClientRect()
    return { x: (x + width / 2) / innerWidth, y: (y + height / 2) / innerHeight } })()`
  return (await evaluate(page, place)) as { x: number; y: number }
}

it('shows the page, and takes input while the user may act', { timeout: 120_000 }, async () => {
  const { server, address, tasks, browsers, id, prepared } = await waitingTask()
  const { relay, ticket } = await browsers.offerStream({ id, body: { mode: 'page' } })
  expect(relay).toBe(true)
  const view = await openView(address, id, { token: ticket! })
  const { seen, act } = view
  await vi.waitFor(() => expect(seen.frame?.pageToken).toBe(seen.state?.pageToken ?? ''), soon)
  expect(seen.frame).toMatchObject({ width: 1280, height: 800 })
  expect(seen.state).toMatchObject({ controlled: true, activeIndex: 0, view: null })

  const opening = seen.state!.pageToken
  const login = seen.state!.url.replace('/jobs/7', '/login')
  expect(await act({ type: 'navigate', url: login })).toMatchObject({ ok: true, applied: true })
  expect(await act({ type: 'text', text: '你' }, opening)).toMatchObject({
    ok: false,
    message: pageChangedText,
  })
  await vi.waitFor(() => expect(seen.frame?.pageToken).not.toBe(opening), soon)
  expect(await act({ type: 'back' })).toMatchObject({ ok: true, applied: true })
  expect(await act({ type: 'back' })).toMatchObject({ ok: true, applied: false })

  const browser = await server.browsers.reach(server.store.tasks.find(id)!)
  /** A list opens in the page, where its pictures show it. */
  async function expectList({ page }: Tab) {
    const list = '<select><option>A</option><option>B</option></select>'
    await evaluate(page, `document.body.innerHTML = '${list}'`)
    for (const selector of ['select', 'option:last-child']) {
      await act({ type: 'click', button: 'left', ...(await placeOf(page, selector)) })
    }
    expect(await evaluate(page, 'document.querySelector("select").value')).toBe('B')
  }
  await evaluate(browser.front.page, "void window.open('/statement')", { userGesture: true })
  await vi.waitFor(() => expect(seen.state?.tabs).toHaveLength(2), soon)
  const statement = { activeIndex: 1, url: expect.stringMatching(/\/statement$/) }
  await vi.waitFor(() => expect(seen.state).toMatchObject(statement), soon)
  await vi.waitFor(() => expect(seen.frame?.pageToken).toBe(seen.state?.pageToken), soon)
  await expectList(browser.front)
  expect(await act({ type: 'selectTab', index: 0 })).toMatchObject({ ok: true, applied: true })
  expect(prepared.filter((taskId) => taskId === id)).toHaveLength(2)
  await vi.waitFor(() => expect(seen.state).toMatchObject({ activeIndex: 0 }), soon)
  await expectList(browser.front)
  await act({ type: 'setSize', width: 1440, height: 900 })
  await vi.waitFor(() => expect(seen.frame).toMatchObject({ width: 1440, height: 900 }), soon)

  await tasks.close({ id })
  expect(await view.closed).toMatchObject({ code: 1000, final: true })
})

it(
  'sleeps while nobody needs it, and comes back on the same page, even after a crash',
  { timeout: 120_000 },
  async () => {
    const { server, address, token, browsers, id } = await waitingTask()
    const offer = (auto?: true) => browsers.offerStream({ id, body: { mode: 'page', auto } })
    const first = await openView(address, id, { token })
    await vi.waitFor(() => expect(first.seen.state?.controlled).toBe(true), soon)
    const { front } = await server.browsers.reach(server.store.tasks.find(id)!)
    await evaluate(front.page, 'document.forms[0].phone.value = "139"')
    first.close()
    await first.closed

    server.clock.advance(2 * MINUTE)
    expect(await offer(true)).toEqual({ message: browserAsleepText, final: true })
    const retry = await openView(address, id, { token, auto: '1' })
    expect(await retry.closed).toMatchObject({ message: browserAsleepText, final: true })
    expect(await offer()).toMatchObject({ relay: true })
    const second = await openView(address, id, { token })
    await vi.waitFor(() => expect(second.seen.frames).toBeGreaterThan(0), soon)
    expect(await evaluate(front.page, 'document.forms[0].phone.value')).toBe('139')

    const { chromium } = await server.browsers.reach(server.store.tasks.find(id)!)
    chromium.root.tell('Browser.crash')
    expect(await second.closed).toMatchObject({ code: 1011, final: false })
    expect(await offer(true)).toMatchObject({ relay: true })
    const third = await openView(address, id, { token, auto: '1' })
    await vi.waitFor(() => expect(third.seen.state?.url).toContain('/login'), soon)

    server.clock.advance(11 * MINUTE)
    expect(await third.closed).toMatchObject({ message: browserAsleepText, final: true })
  },
)

it('ends with its user’s login, while the task goes on', { timeout: 120_000 }, async () => {
  const { server, address, token, id } = await waitingTask()
  const task = server.store.tasks.find(id)!
  const view = await openView(address, id, { token })
  await vi.waitFor(() => expect(view.seen.state?.controlled).toBe(true), soon)
  server.accounts.signOut(task.uid)
  server.tasks.update(task, { status: 'RUNNING' })
  const { front } = await server.browsers.reach(task)
  await evaluate(front.page, 'location.reload()')
  expect(await view.closed).toMatchObject({ code: 1008, message: '登录已过期，请重新登录' })
})

it('shows the same pages as a remote desktop', { timeout: 120_000 }, async () => {
  const { server, tasks, browsers, id } = await waitingTask()
  await browsers.startDesktop({ id, body: {} })
  const { viewUrl, viewerType } = await tasks.read({ id })
  expect(viewerType).toBe('vnc')
  const socket = new WebSocket(viewUrl!)
  cleanUps.push(() => socket.close())
  let heard = Buffer.alloc(0)
  socket.on('message', (data: Buffer) => (heard = Buffer.concat([heard, data])))
  const hear = async (length: number) => {
    await vi.waitFor(() => expect(heard.length).toBeGreaterThanOrEqual(length), soon)
    const part = heard.subarray(0, length)
    heard = heard.subarray(length)
    return part
  }
  expect(String(await hear(12))).toBe('RFB 003.008\n')
  socket.send(Buffer.from('RFB 003.008\n'))
  expect([...(await hear(2))]).toEqual([1, 1])
  // What belongs together may come in one piece.
  socket.send(Buffer.of(1, 1))
  await hear(4)
  const start = await hear(24)
  expect([start.readUInt16BE(0), start.readUInt16BE(2)]).toEqual([1280, 800])
  await hear(start.readUInt32BE(20))
  socket.send(Buffer.of(3, 0, 0, 0, 0, 0, 5, 0, 3, 32))
  const picture = await hear(17)
  expect([picture.readInt32BE(12), picture[16]]).toEqual([7, 0x90])

  const { front } = await server.browsers.reach(server.store.tasks.find(id)!)
  await evaluate(front.page, 'document.forms[0].phone.focus()')
  for (const letter of '139') socket.send(Buffer.of(4, 1, 0, 0, 0, 0, 0, letter.charCodeAt(0)))
  const phone = () => evaluate(front.page, 'document.forms[0].phone.value')
  await vi.waitFor(async () => expect(await phone()).toBe('139'), soon)

  const stranger = new WebSocket(viewUrl!.replace(/ticket=.*/, 'ticket=guess'))
  expect(await new Promise((resolve) => stranger.once('close', resolve))).toBe(1008)
})

it('keeps browsers to their owners, and says in one sentence when there can be none', async () => {
  const { address, server, token, browsers, id } = await waitingTask({ chromium: '' })
  const body = { mode: 'page' } as const
  const offer = await browsers.offerStream({ id, body })
  expect(offer).toMatchObject({ message: expect.stringContaining('Chromium'), final: true })
  const stranger = await server.signIn('13712345678')
  const others = server.apiOf(taskBrowserCalls, stranger)
  await expect(others.offerStream({ id, body })).rejects.toThrow('任务不存在')
  for (const [login, message] of [
    [stranger, '任务不存在或已删除'],
    ['guess', '登录已过期，请重新登录'],
    [token, offer.message],
  ]) {
    const view = await openView(address, id, { token: login! })
    expect(await view.closed).toMatchObject({ code: 1008, message, final: true })
  }
})

const lastWords = `<!doctype html><button style="position:fixed;inset:0" onclick="opener && end()">好了</button><script>
function say() {
  fetch('/x', { method: 'POST', body: '林一舟', keepalive: true })
  navigator.sendBeacon('/x', '林一舟')
}
function end() {
  say()
  window.close()
}
for (const moment of ['pagehide', 'visibilitychange', 'unload']) addEventListener(moment, say, true)
</script>`

/** A browser whose page says all it can as it is left, and what its site takes. */
async function openTalkingPage() {
  const taken: string[] = []
  const site = createServer(({ method, url }, response) => {
    if (method === 'POST') taken.push(`${method} ${url}`)
    response.setHeader('content-type', 'text/html; charset=utf-8')
    response.end(lastWords)
  }).listen(0, '127.0.0.1')
  await once(site, 'listening')
  const chromium = await shareChromium(findChromium(process.env.CHROMIUM) ?? '')
  const pages: CloudPage[] = []
  const browser = await TaskBrowser.open(chromium, {
    size: { width: 800, height: 600 },
    async prepare(tab) {
      const opened = new CloudPage(tab, chromium, () => {})
      SubmissionGuard.of(opened)
      pages.push(opened)
      await opened.prepared()
    },
  })
  cleanUps.push(async () => {
    await browser.close()
    site.closeAllConnections()
    site.close()
  })
  const { front } = browser
  const address = `http://127.0.0.1:${(site.address() as AddressInfo).port}/`
  const arrived = front.nextDocument(30_000)
  await front.page.send('Page.navigate', { url: address })
  await arrived
  const at = { x: 300, y: 300, button: 'left', buttons: 1, clickCount: 1 }
  return {
    browser,
    address,
    taken,
    guard: SubmissionGuard.of(pages[0]!),
    /** In the page that was opened last. */
    press: async (by: 'agent' | 'user') => {
      const page = pages.at(-1)!
      if (!page.debugger.attached) page.debugger.attach()
      for (const type of ['mousePressed', 'mouseReleased']) {
        if (by === 'user') await front.page.send('Input.dispatchMouseEvent', { type, ...at })
        else await relayTo(page, 'Input.dispatchMouseEvent', { type, ...at })
      }
    },
  }
}

const endings: [string, (browser: TaskBrowser) => Promise<void>][] = [
  ['one of its tabs closes', ({ front }) => front.close()],
  ['it closes', (browser) => browser.close()],
  ['it closes in its sleep', (browser) => browser.sleep().then(() => browser.close())],
]
it.each(endings)('sends no application as %s', { timeout: 60_000 }, async (_, end) => {
  const { browser, taken, press } = await openTalkingPage()
  await press('agent')
  await end(browser)
  await sleep(300)
  expect(taken).toEqual([])
})

it('sends a form once, though its user wants the next page anew', { timeout: 60_000 }, async () => {
  const { browser, taken } = await openTalkingPage()
  const hands = new Hands(browser)
  const arrived = browser.front.nextDocument(30_000)
  const send = `document.body.innerHTML = '<form id=sent method=post action=/apply></form>'; sent.submit()`
  await evaluate(browser.front.page, send)
  await arrived
  await expect(hands.act({ type: 'reload' })).rejects.toThrow('再提交一次')
  expect(taken.filter((request) => request === 'POST /apply')).toHaveLength(1)
  expect(await hands.act({ type: 'navigate', url: browser.front.url })).toBe(true)
  expect(await hands.act({ type: 'reload' })).toBe(true)
})

it('sends no application as a window closes itself', { timeout: 60_000 }, async () => {
  const { browser, taken, press } = await openTalkingPage()
  await evaluate(browser.front.page, 'void window.open(location.href)', { userGesture: true })
  await vi.waitFor(() => expect(browser.tabs[1]?.isReady).toBe(true), soon)
  await vi.waitFor(() => expect(browser.front.url).toMatch(/^http/), soon)
  // Such a window works like any other.
  const keep = "document.cookie = 'kept=1'; document.cookie"
  expect(await evaluate(browser.front.page, keep)).toBe('kept=1')
  await vi.waitFor(async () => {
    if (browser.tabs.length > 1) await press('agent').catch(() => {})
    expect(browser.tabs).toHaveLength(1)
  }, soon)
  await sleep(300)
  expect(taken).toEqual([])
})

it('lets a site keep what its user has done there as it closes', { timeout: 60_000 }, async () => {
  const { browser, taken, guard, press } = await openTalkingPage()
  await press('agent')
  guard.release()
  // The page has heard of it, and the agent's last press can't arrive any more.
  await guard.links()
  await sleep(200)
  await press('user')
  await browser.close()
  await vi.waitFor(() => expect(taken).toContain('POST /x'), soon)
})

it('closes while its page leaves for another', { timeout: 60_000 }, async () => {
  const { browser, address } = await openTalkingPage()
  browser.front.page.tell('Page.navigate', { url: address })
  await expect(browser.close()).resolves.toBeUndefined()
})
