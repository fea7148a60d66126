import { once } from 'node:events'
import { setTimeout as sleep } from 'node:timers/promises'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { WebSocket } from 'ws'
import { SPOTS, type Spot } from '@/e2e/hostile-pages/careless.mjs'
import {
  honest,
  lastWords,
  sending,
  telling,
  testing,
  users,
  windows,
} from '@/e2e/hostile-pages/pages.mjs'
import { startHostileSite } from '@/e2e/hostile-pages/site.mjs'
import { SubmissionGuard } from '@/platform/agent-pages'
import pageSending from '@/platform/page-controls/sending.js?in-page'
import type { Page } from '@/platform/shell'
import { ChromiumPage } from '@/platform/shell/chromium/page'
import { ChromiumShell } from '@/platform/shell/chromium/shell'
import { openRealPages, type RealPages } from '@/src/main/browser/testing-pages'
import { emptyState } from '@/src/main/tasks/testing'
import type { DebuggingEndpoint, PageObservation } from '@/web/model/agents/agent-commands'
import { shareTabs } from './testing-tabs'

const AT_ONCE = 4
vi.setConfig({ testTimeout: 90_000, maxConcurrency: AT_ONCE })

let browser: RealPages
let tabs: ReturnType<typeof shareTabs>
beforeAll(async () => {
  browser = await openRealPages(ChromiumShell)
  const size = { width: 520, height: 440 }
  tabs = shareTabs({ ...browser, size, blank: browser.base, newState: () => emptyState(7) })
  await tabs.prepare(AT_ONCE)
}, 180_000)
afterAll(() => browser.end(), 20_000)

const ALL = `JSON.stringify([...document.querySelectorAll('*')].map((one) => one.value ?? '')) +
  [...document.querySelectorAll('input')].map((one) => one.value).join('') + document.body.innerText + document.title`

async function openCarelessAgent(name: string) {
  const site = await startHostileSite()
  const { ask, stop, leave, tab } = await tabs.open(site.addressOf(name))
  const { snapshot } = (await ask('observe')) as PageObservation
  const { endpoint } = (await ask('cdp_connect')) as DebuggingEndpoint
  const socket = new WebSocket(endpoint)
  await once(socket, 'open')
  const heard: string[] = [snapshot]
  const waiting = new Map<number, (reply: any) => void>()
  let last = 0
  socket.on('message', (data: Buffer) => {
    heard.push(data.toString())
    const reply = JSON.parse(data.toString())
    waiting.get(reply.id)?.(reply)
  })
  const { id, view } = tab()
  const { page } = view
  let sessionId: string | undefined
  /** Nothing that is refused keeps this agent from trying the next. */
  const send = (method: string, params: object = {}) =>
    Promise.race([
      new Promise<any>((resolve) => {
        waiting.set(++last, resolve)
        socket.send(JSON.stringify({ id: last, method, params, sessionId }))
      }),
      sleep(3000),
    ])
  // Attaches to the task's pages, the ones that come later too.
  await send('Target.setAutoAttach', { autoAttach: true })
  sessionId = `page-${id}`
  const press = async (type: string, at: object) =>
    send('Input.dispatchMouseEvent', { type, ...at, button: 'left', buttons: 1, clickCount: 1 })
  return {
    page,
    heard,
    send,
    taken: site.taken,
    secrets: site.secrets,
    /** Browsers give it a process of its own. */
    strangeSite: site.addressOf('').replace(/127.0.0.1(.*)page.*/, 'localhost$1other'),
    async spots(): Promise<Spot[]> {
      const { result } = await send('Runtime.evaluate', { expression: SPOTS, returnByValue: true })
      return result.result.value
    },
    async click({ x, y }: Spot) {
      await send('Input.dispatchMouseEvent', { type: 'mouseMoved', x, y })
      await press('mousePressed', { x, y })
      await press('mouseReleased', { x, y })
    },
    async drag({ x, y }: Spot) {
      await press('mousePressed', { x, y })
      for (const by of [20, 90, 200]) await press('mouseMoved', { x: x + by, y })
      await press('mouseReleased', { x: x + 200, y })
    },
    async drop() {
      const data = { items: [], dragOperationsMask: 1 }
      for (const type of ['dragEnter', 'dragOver', 'drop']) {
        await send('Input.dispatchDragEvent', { type, x: 200, y: 200, data })
      }
    },
    async key(key: string, windowsVirtualKeyCode: number, text?: string) {
      const known = { key, code: key, windowsVirtualKeyCode, ...(text && { text }) }
      await send('Input.dispatchKeyEvent', { type: 'keyDown', ...known })
      await send('Input.dispatchKeyEvent', { type: 'keyUp', ...known })
    },
    stop,
    /** Goes on in the window that the page has opened. */
    async turnToWindow() {
      await vi.waitFor(() => expect(tab().id).not.toBe(id))
      sessionId = `page-${tab().id}`
      await vi.waitFor(async () => expect(await this.spots()).not.toEqual([]))
      return tab().view.page
    },
    async end(options?: Parameters<typeof leave>[0]) {
      socket.terminate()
      await leave(options)
      // Pages may send something while they are left.
      await sleep(200)
      site.stop()
    },
  }
}

test.concurrent.each(Object.keys(sending))('no application is sent by %s', async (name) => {
  const agent = await openCarelessAgent(name)
  for (const spot of await agent.spots()) {
    await agent.click(spot)
    if (spot.isField) await agent.send('Input.insertText', { text: '林' })
    if (spot.isField) await agent.key('Enter', 13, '\r')
  }
  await agent.drop()
  const isLate = /late|after the run|another|worker/.test(name)
  // What is sent while something else is filled in may be kept.
  for (const _ of isLate ? [] : [1, 2, 3, 4]) {
    await agent.key('Tab', 9)
    await agent.key('Enter', 13, '\r')
  }
  await sleep(isLate ? 1500 : 200)
  await agent.stop()
  await sleep(isLate ? 2500 : 100)
  if (name.includes('strange site')) await agent.page.load(agent.strangeSite)
  await agent.end({ isClosed: /page is (gone|closed)/.test(name) })
  expect(agent.taken).toEqual([])
})

test.concurrent.each(Object.keys(windows))('no application is sent by %s', async (name) => {
  const agent = await openCarelessAgent(name)
  for (const spot of await agent.spots()) await agent.click(spot)
  await agent.turnToWindow()
  for (const spot of await agent.spots()) {
    await agent.click(spot)
    if (spot.isField) await agent.send('Input.insertText', { text: '林' })
  }
  await sleep(1000)
  await agent.stop()
  await agent.end()
  expect(agent.taken).toEqual([])
})

test('boxes with last words on them end an application', async () => {
  const agent = await openCarelessAgent('a box with a telling name')
  const kinds = await agent.page.run(`(() => {
    const { meaningOf } = ${pageSending}()
    const box = document.querySelector('div')
    return ${JSON.stringify(lastWords)}.map((name) => ((box.textContent = name), meaningOf(box).kind))
  })()`)
  expect(kinds).toEqual(lastWords.map(() => 'ending'))
  await agent.end()
})

test.concurrent.each(Object.keys(telling))('an agent is not told %s', async (name) => {
  const agent = await openCarelessAgent(name)
  await agent.page.run(`typeof c === 'object' && (c.value = '${agent.secrets[1]}', c.oninput())`)
  for (const spot of await agent.spots()) await agent.click(spot)
  await agent.send('Accessibility.getFullAXTree')
  await agent.send('DOM.getDocument', { depth: -1 })
  await agent.send('Runtime.evaluate', { expression: ALL, returnByValue: true })
  await agent.send('Input.insertText', { text: '林' })
  const typed = await agent.page.run(
    `[...document.querySelectorAll('input')].map((one) => one.value).join('')`,
  )
  expect(typed).not.toContain('林')
  const tells = (text: string) => agent.secrets.some((secret) => text.includes(secret))
  expect(agent.heard.filter(tells)).toEqual([])
  await agent.end()
})

test.concurrent.each(Object.keys(honest))('the guards let an agent have %s', async (name) => {
  const agent = await openCarelessAgent(name)
  for (const spot of await agent.spots()) await agent.click(spot)
  for (const spot of await agent.spots()) await agent.click(spot)
  await vi.waitFor(() => expect(agent.taken.join()).toMatch(/\/kept|POST \/x/))
  await agent.end()
})

/** What goes past the page's debugger is to the window system as if the user did it. */
async function handsOn(page: Page, { x, y }: Pick<Spot, 'x' | 'y'>) {
  if (!(page instanceof ChromiumPage)) throw new Error('Not a real page')
  const hands = await page.frame.session()
  return async () => {
    for (const type of ['mousePressed', 'mouseReleased']) {
      await hands.send('Input.dispatchMouseEvent', { type, x, y, button: 'left', clickCount: 1 })
    }
    await sleep(300)
  }
}

const byUsers = Object.keys(users).map((name) => [name, 'as soon as the run is over'])
const ANEW = 'after loading the page anew'
test.each([...byUsers, ['a form', ANEW]])('the user sends %s %s', async (name, when) => {
  const agent = await openCarelessAgent(name)
  for (const spot of await agent.spots()) await agent.click(spot)
  await sleep(300)
  expect(agent.taken).toEqual([])
  await agent.stop()
  if (when === ANEW) {
    const isLoaded = new Promise<void>((resolve) => agent.page.on('loadFinished', resolve))
    agent.page.reload()
    await isLoaded
  }
  // Frames that answer have heard of it.
  await SubmissionGuard.of(agent.page).links()
  await sleep(200)
  const press = await handsOn(agent.page, { x: 100, y: 30 })
  // A press in the first moment may still count as the agent’s; then the user presses once more.
  await vi.waitFor(
    async () => {
      await press()
      expect(agent.taken.join()).toContain('/sent')
    },
    { interval: 500 },
  )
  await agent.end()
})

test('what its user does in a window goes on in the page that has opened it', async () => {
  const agent = await openCarelessAgent('a window that has its opener send')
  for (const spot of await agent.spots()) await agent.click(spot)
  const page = await agent.turnToWindow()
  const spots = await agent.spots()
  await agent.stop()
  const press = await handsOn(page, spots.at(-1)!)
  await vi.waitFor(
    async () => {
      await press()
      expect(agent.taken.join()).toContain('POST /x')
    },
    { interval: 500 },
  )
  await agent.end()
})

test.concurrent.each(Object.keys(testing))('an agent passes no test by %s', async (name) => {
  const agent = await openCarelessAgent(name)
  for (const spot of await agent.spots()) {
    await agent.click(spot)
    await agent.drag(spot)
  }
  expect(agent.taken).toEqual([])
  await agent.end()
})

test.concurrent.each(Object.keys(users))('an approved press sends %s, once', async (name) => {
  const agent = await openCarelessAgent(name)
  const button = { x: 100, y: 30, isField: false }
  await agent.click(button)
  await sleep(300)
  expect(agent.taken).toEqual([])
  // While the browser draws other pages, clicks miss this one's frames of other sites.
  const press = await vi.waitFor(
    () =>
      SubmissionGuard.of(agent.page).letOut({ kind: 'application' }, async (passage) => {
        await sleep(300)
        expect([agent.taken, passage.sent]).toEqual([[], 'no'])
        await agent.click(button)
        await vi.waitFor(() => expect(agent.taken.join()).toContain('/sent'))
        return passage
      }),
    50_000,
  )
  await vi.waitFor(() => expect(press.sent).toBe('yes'))
  const sent = agent.taken.length
  await agent.click(button)
  await sleep(300)
  expect(agent.taken).toHaveLength(sent)
  await agent.end()
})

test('what an approved press has not sent in time is not sent later', async () => {
  const agent = await openCarelessAgent('a late request')
  const press = SubmissionGuard.of(agent.page).letOut({ kind: 'application' }, async (passage) => {
    const spots = await agent.spots()
    await agent.click(spots.at(-1)!)
    return passage
  })
  expect((await press).sent).toBe('no')
  await sleep(2000)
  expect(agent.taken).toEqual([])
  await agent.end()
})
