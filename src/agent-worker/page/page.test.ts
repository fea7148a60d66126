import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { expect, test } from 'vitest'
import { openTestPage } from '@/src/agent-worker/testing-page'
import { openTestHands } from './testing-hands'

const DRAW = `document.querySelector('main').innerHTML = '<label>姓名<input /></label>'`

test('a form is seen that a late script draws under the links of its page', async () => {
  const site = createServer((request, response) => {
    const isScript = request.url === '/form.js'
    response.setHeader('content-type', isScript ? 'text/javascript' : 'text/html; charset=utf-8')
    const page = `<a href="/">首页</a><main></main><script type="module" src="/form.js"></script>`
    if (isScript) setTimeout(() => response.end(DRAW), 1500)
    else response.end(request.url === '/form' ? page : '<a href="/form">申请</a>')
  }).listen(0, '127.0.0.1')
  await once(site, 'listening')
  const browser = await openTestPage()
  const hands = openTestHands({ findEndpoint: async () => browser.endpoint })
  try {
    await browser.open(`http://127.0.0.1:${(site.address() as AddressInfo).port}/`)
    await hands.take([['申请', '']])
    expect(await hands.page.observe()).toContain('textbox "姓名"')
  } finally {
    hands.end()
    await browser.end()
    site.close()
  }
}, 60_000)
