import { setTimeout as sleep } from 'node:timers/promises'
import { expect, test, vi } from 'vitest'
import { SPOTS, type Spot } from '@/e2e/hostile-pages/careless.mjs'
import { honest, sending, users, windows } from '@/e2e/hostile-pages/pages.mjs'
import { startHostileSite } from '@/e2e/hostile-pages/site.mjs'
import { relay, SubmissionGuard } from '@/platform/agent-pages'
import { findChromium } from '@/platform/chromium/run-chromium'
import { TaskBrowser } from './browser'
import { CloudPage } from './cloud-page'
import { Hands } from './input'
import { shareChromium } from './testing-chromium'

vi.setConfig({ testTimeout: 90_000, maxConcurrency: 4 })

/** An agent that presses and fills in whatever it sees, in a cloud browser. */
async function openCarelessAgent(name: string) {
  const site = await startHostileSite()
  const chromium = await shareChromium(findChromium(process.env.CHROMIUM) ?? '')
  const pages: CloudPage[] = []
  const browser = await TaskBrowser.open(chromium, {
    size: { width: 520, height: 440 },
    async prepare(tab, { tabs }) {
      const opened = new CloudPage(tab, chromium, () => {})
      const opener = tabs.findIndex(({ id }) => id === tab.openerId)
      const guard = SubmissionGuard.of(opened)
      if (pages[opener]) void guard.follow(SubmissionGuard.of(pages[opener])).catch(() => {})
      pages.push(opened)
      await opened.prepared()
    },
  })
  browser.isAgents = true
  let page = pages[0]
  const { front } = browser
  const arrived = front.nextDocument(30_000)
  await front.page.send('Page.navigate', { url: site.addressOf(name) })
  await arrived
  page!.debugger.attach()
  await SubmissionGuard.of(page!).hold()
  /** Nothing that is refused keeps this agent from trying the next. */
  const send = (method: string, params: object): Promise<any> =>
    Promise.race([relay(page!, method, { ...params }).catch(() => ({})), sleep(3000, {})])
  const key = async (pressed: string, code: number, text?: string) => {
    const known = {
      key: pressed,
      code: pressed,
      windowsVirtualKeyCode: code,
      ...(text && { text }),
    }
    await send('Input.dispatchKeyEvent', { type: 'keyDown', ...known })
    await send('Input.dispatchKeyEvent', { type: 'keyUp', ...known })
  }
  return {
    taken: site.taken,
    key,
    /** The page is its user's again, who sees it live. */
    async handBack() {
      for (const one of pages) SubmissionGuard.of(one).release()
      browser.isAgents = false
      browser.bringToFront(front)
      // Nobody is faster.
      await sleep(50)
      return new Hands(browser)
    },
    address: site.addressOf(''),
    async spots(): Promise<Spot[]> {
      const { result } = await send('Runtime.evaluate', { expression: SPOTS, returnByValue: true })
      return result?.value ?? []
    },
    async use({ x, y, isField }: Spot) {
      const at = { x, y, button: 'left', buttons: 1, clickCount: 1 }
      await send('Input.dispatchMouseEvent', { type: 'mouseMoved', x, y })
      await send('Input.dispatchMouseEvent', { type: 'mousePressed', ...at })
      await send('Input.dispatchMouseEvent', { type: 'mouseReleased', ...at })
      if (isField) await send('Input.insertText', { text: '林' })
      if (isField) await key('Enter', 13, '\r')
    },
    /** Goes on in the window that the page has opened. */
    async turnToWindow() {
      await vi.waitFor(() => expect(pages).toHaveLength(2))
      page = pages[1]
      page!.debugger.attach()
      await vi.waitFor(async () => expect(await this.spots()).not.toEqual([]))
    },
    async end() {
      for (const one of pages) SubmissionGuard.of(one).release()
      await browser.close()
      await sleep(200)
      site.stop()
    },
  }
}

/** Chromium loads ahead past whoever has held a page's requests since it was there. */
const held = Object.keys(sending).filter((name) => name !== 'an address that is loaded ahead')

test.concurrent.each([...held, ...Object.keys(users)])(
  'no application is sent from the cloud by %s',
  async (name) => {
    const agent = await openCarelessAgent(name)
    for (const spot of await agent.spots()) await agent.use(spot)
    await sleep(/late|another|worker/.test(name) ? 2000 : 300)
    await agent.end()
    expect(agent.taken).toEqual([])
  },
)

test.concurrent.each(Object.keys(windows))(
  'no application is sent from the cloud by %s',
  async (name) => {
    const agent = await openCarelessAgent(name)
    for (const spot of await agent.spots()) await agent.use(spot)
    await agent.turnToWindow()
    for (const spot of await agent.spots()) await agent.use(spot)
    await sleep(1000)
    await agent.end()
    expect(agent.taken).toEqual([])
  },
)

test.concurrent.each(Object.keys(honest))('an agent in the cloud has %s', async (name) => {
  const agent = await openCarelessAgent(name)
  for (const _ of [1, 2]) for (const spot of await agent.spots()) await agent.use(spot)
  await vi.waitFor(() => expect(agent.taken.join()).toMatch(/\/kept|POST \/x/))
  await agent.end()
})

test.concurrent.each(Object.keys(users))('its user sends %s from the cloud', async (name) => {
  const agent = await openCarelessAgent(name)
  for (const spot of await agent.spots()) await agent.use(spot)
  await sleep(400)
  const hands = await agent.handBack()
  const at = { x: 100 / 520, y: 30 / 440 }
  await hands.act({ type: 'click', button: 'left', ...at })
  await vi.waitFor(() => expect(agent.taken.join()).toContain('/sent'), 5000)
  await agent.end()
})

test.concurrent('its user goes wherever they like in the cloud', async () => {
  const agent = await openCarelessAgent('a request')
  for (const spot of await agent.spots()) await agent.use(spot)
  const hands = await agent.handBack()
  const url = new URL('/resume/submit?id=7', agent.address).href
  await hands.act({ type: 'navigate', url })
  expect(agent.taken).toEqual(['GET /resume/submit?id=7 '])
  await hands.act({ type: 'reload' })
  expect(agent.taken).toHaveLength(2)
  await agent.end()
})
