import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { setTimeout as sleep } from 'node:timers/promises'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { relay, SubmissionGuard } from '@/platform/agent-pages'
import { ChromiumPage } from '@/platform/shell/chromium/page'
import { ChromiumShell } from '@/platform/shell/chromium/shell'
import { openRealPages, type RealPages } from '@/src/main/browser/testing-pages'
import { emptyState } from '@/src/main/tasks/testing'
import { keptText } from '@/web/model/agents/message-texts'
import { openTestClient } from './testing-client'

vi.setConfig({ testTimeout: 60_000 })

let pages: RealPages
beforeAll(async () => {
  pages = await openRealPages(ChromiumShell)
}, 60_000)
afterAll(() => pages.end(), 20_000)

const BUTTON = 'style="position: fixed; left: 0; top: 0; width: 200px; height: 60px"'
const FIELDS = '<input name="name" value="林一舟"><input name="phone" value="13800138000">'

/** What a site does some time after its user's last press. */
const ways = {
  request: `fetch('/sent', { method: 'POST', body: '{"name":"林一舟","phone":"13800138000"}' })`,
  form: `document.forms[0].requestSubmit()`,
  'form of a script': `document.forms[0].submit()`,
  'form in a window': `document.forms[0].target = '_blank'; document.forms[0].submit()`,
}

async function openForm(way: string, afterSending = () => {}) {
  const goOn = { afterPress: () => {}, afterLogin: () => false, afterSending }
  const client = openTestClient({ ...pages, state: emptyState(7), goOn })
  const { task, tab } = await client.reopen(`${pages.base}form`)
  const { page } = tab.view
  if (!(page instanceof ChromiumPage)) throw new Error('Not a real page')
  await expect.poll(() => page.run('document.readyState + location.pathname')).toBe('complete/form')
  const hands = await page.frame.session()
  const guard = SubmissionGuard.of(page)
  await page.run(`document.body.innerHTML = \`<form method="post" action="/sent">${FIELDS}
    <button type="button" ${BUTTON}>确定提交</button></form>\`
    document.querySelector('button').onclick = () => setTimeout(() => { ${way} }, 500); 0`)
  pages.takeRequests()
  const press = async (y = 30) => {
    for (const type of ['mousePressed', 'mouseReleased']) {
      const at = { x: 100, y, button: 'left', clickCount: 1 }
      await hands.send('Input.dispatchMouseEvent', { type, ...at })
    }
  }
  return {
    page,
    task,
    guard,
    client,
    press,
    enter: async () => {
      // Keys go where the user has last been.
      await press(300)
      await page.run(`document.querySelector('button').focus()`)
      const key = { key: 'Enter', code: 'Enter', windowsVirtualKeyCode: 13 }
      await hands.send('Input.dispatchKeyEvent', { type: 'keyDown', text: '\r', ...key })
      await hands.send('Input.dispatchKeyEvent', { type: 'keyUp', ...key })
    },
  }
}

type Form = Awaited<ReturnType<typeof openForm>>

/** When the user presses, and an agent looks. */
const moments: Record<string, (form: Form) => Promise<void>> = {
  'right before an agent looks': async ({ press, guard }) => {
    await press()
    await guard.holdOnce()
  },
  'and an agent has looked before it leaves': async ({ press, guard }) => {
    await press()
    await guard.holdOnce()
    guard.release()
  },
  'while an agent looks': async ({ press, guard }) => {
    await guard.holdOnce()
    await press()
  },
  'with a key while an agent looks': async ({ enter, guard }) => {
    await guard.holdOnce()
    await enter()
  },
  'as soon as a run is over': async ({ press, guard }) => {
    await guard.holdOnce()
    guard.release()
    await press()
  },
}
const cases = Object.keys(moments).flatMap((when) => Object.keys(ways).map((way) => [way, when]))

test.each(cases)('a %s leaves whose user presses %s', async (way, when) => {
  const form = await openForm(ways[way as keyof typeof ways])
  await moments[when]!(form)
  await expect.poll(() => pages.takeRequests(), { timeout: 4000 }).toContain('POST /sent')
  form.client.end()
})

test('what an agent has done since is no press of its user’s, who reads of it', async () => {
  const { press, guard, page, task, client } = await openForm(ways.request)
  await page.run(`document.querySelector('button').textContent = '好了'`)
  await press(300)
  page.debugger.attach()
  const at = { x: 100, y: 30, button: 'left', clickCount: 1 }
  for (const type of ['mousePressed', 'mouseReleased']) {
    await relay(page, 'Input.dispatchMouseEvent', { type, ...at })
  }
  await sleep(1000)
  guard.release()
  await sleep(500)
  expect(pages.takeRequests()).toEqual([])
  expect(task.messages.map(({ text }) => text)).toEqual([keptText])
  client.end()
})

test('an agent looks what has become of an application once a slow site has answered', async () => {
  let answer = () => {}
  const site = createServer((_request, response) => {
    response.setHeader('access-control-allow-origin', '*')
    answer = () => response.end()
  })
  await new Promise<void>((resolve) => void site.listen(0, '127.0.0.1', resolve))
  const { port } = site.address() as AddressInfo
  const looks = vi.fn<() => void>()
  const way = `fetch('http://127.0.0.1:${port}/apply', { method: 'POST', body: '{}' })`
  const { press, client } = await openForm(way, looks)
  await press()
  await sleep(5000)
  expect(looks).not.toHaveBeenCalled()
  answer()
  await expect.poll(() => looks.mock.calls, { timeout: 5000 }).toHaveLength(1)
  client.end()
  site.close()
})
