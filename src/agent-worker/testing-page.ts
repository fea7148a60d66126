import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { z } from 'zod'
import { DRAWN_WITHIN, needlessFeatures } from '@/platform/chromium/needless-features'
import { createPageLink } from './page/link'

const Evaluated = z.object({ result: z.object({ value: z.unknown().optional() }) })

async function endpointOf(browser: ChildProcess): Promise<string> {
  return new Promise((resolve, reject) => {
    browser.once('error', reject)
    browser.stderr?.on('data', (data: Buffer) => {
      const [, address] = /listening on (ws:\S+)/.exec(data.toString()) ?? []
      if (address) resolve(address)
    })
  })
}

/** A browser with one page, for tests; it shows whatever it is given. */
export async function openTestPage() {
  const folder = mkdtempSync(join(tmpdir(), 'page-'))
  let shown = ''
  const server = createServer((_request, response) => {
    response.setHeader('content-type', 'text/html; charset=utf-8')
    response.end(shown)
  }).listen(0, '127.0.0.1')
  await once(server, 'listening')
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}/apply`
  const browser = spawn(process.env.CHROMIUM ?? '/usr/bin/chromium', [
    '--headless',
    '--disable-gpu',
    DRAWN_WITHIN,
    `--disable-features=${needlessFeatures(true).join()}`,
    '--no-sandbox',
    '--remote-debugging-port=0',
    `--user-data-dir=${join(folder, 'profile')}`,
    'about:blank',
  ])
  const endpoint = await endpointOf(browser)
  const over = new AbortController()
  const link = createPageLink(async () => endpoint, over.signal)

  /** As the page's own scripts would. */
  async function evaluate(expression: string): Promise<unknown> {
    const params = { expression, returnByValue: true, awaitPromise: true }
    const tab = await link.openTab()
    return (await tab.call(Evaluated, 'Runtime.evaluate', params)).result.value
  }

  async function open(address: string) {
    await (await link.openTab()).call(z.unknown(), 'Page.navigate', { url: address })
    const isThere = `document.readyState === 'complete' && location.href === '${address}'`
    while ((await evaluate(isThere).catch(() => false)) !== true) await sleep(10)
  }

  return {
    url,
    endpoint,
    link,
    evaluate,
    open,
    async show(html: string) {
      shown = `<!doctype html><meta charset="utf-8"><body>${html}`
      await open(url)
    },
    async end() {
      over.abort()
      server.close()
      server.closeAllConnections()
      const ended = once(browser, 'exit')
      browser.kill()
      await ended
      // A browser's last processes still write for a moment; `rmSync` would not look for what is new.
      await rm(folder, { recursive: true, force: true, maxRetries: 20, retryDelay: 100 })
    },
  }
}

export type TestPage = Awaited<ReturnType<typeof openTestPage>>
