import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { createLeading } from '@/platform/agent-pages'
import { ChromiumShell } from '@/platform/shell/chromium/shell'
import { openRealPages, type RealPages } from '@/src/main/browser/testing-pages'
import { emptyState } from '@/src/main/tasks/testing'
import { openTestClient } from './testing-client'

const patient = { timeout: 10_000 }
const asked: string[] = []
const site = createServer(({ url = '', headers }, answer) => {
  const { port } = site.address() as AddressInfo
  if (url.startsWith('/service')) asked.push(url)
  if (url === '/sent-on') {
    answer.writeHead(302, { location: `http://127.0.0.1:${port}/service` }).end()
    return
  }
  answer.setHeader('content-type', 'text/html')
  answer.end(`<title>${headers.host}</title><a href="http://127.0.0.1:${port}/service">说明</a>`)
})

let pages: RealPages
beforeAll(async () => {
  await new Promise<void>((resolve) => void site.listen(0, resolve))
  pages = await openRealPages(ChromiumShell)
}, 60_000)
afterAll(async () => {
  site.close()
  await pages.end()
}, 20_000)

/** All sites of a test are on this computer: the one that is called `localhost` counts as elsewhere. */
const isOwn = async (url: string) => url.startsWith('http://127.0.0.1')

function openAt(host: string) {
  const { port } = site.address() as AddressInfo
  const mayLead = createLeading({ servers: [], sites: [], isOwn })
  const client = openTestClient({ ...pages, state: emptyState(7), mayLead })
  const service = `http://127.0.0.1:${port}/service`
  return { client, service, address: `http://${host}:${port}/` }
}

const ways: [string, (service: string) => string][] = [
  ['link', () => `document.querySelector('a').click()`],
  ['redirect', () => `location.href = '/sent-on'`],
  ['frame', (service) => `document.body.innerHTML = '<iframe src="${service}"></iframe>'`],
  ['window', (service) => `open('${service}')`],
  ['empty window', (service) => `w = open(''); setTimeout(() => (w.location = '${service}'))`],
]

test.each(ways)(
  'only a page of this computer opens its other services by a %s',
  async (_, script) => {
    for (const [host, times] of [
      ['localhost', 0],
      ['127.0.0.1', 1],
    ] as const) {
      const { client, service, address } = openAt(host)
      const { task, tab } = await client.reopen(address)
      const { page } = tab.view
      await expect.poll(() => page.title, patient).not.toBe('')
      asked.length = 0
      // A script of the client's is a press to the host, and with a gesture to the page.
      await page.run('0')
      const press = { expression: `${script(service)}; 0`, userGesture: true }
      if (!page.debugger.attached) page.debugger.attach('1.3')
      await page.debugger.send('Runtime.evaluate', press)
      const isTold = () => JSON.stringify(task.messages).includes('已拦下')
      await expect
        .poll(() => [asked.length > 0, isTold()], patient)
        .toEqual([times > 0, times === 0])
      client.end()
    }
  },
  40_000,
)

test('an agent opens them only where its user has named them, or a page of this computer', async () => {
  const { client, service, address } = openAt('localhost')
  const { task, ask } = client.run('application', address)
  await ask('observe')
  const open = () => ask('tabs', { operation: 'new', url: service })
  await expect(open()).rejects.toThrow('没有打开')
  task.messages = [{ id: '1', role: 'user', text: `看看 ${service}`, time: '' }]
  await open()
  client.end()
})
