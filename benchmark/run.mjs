// `npm run benchmark`: how long résumés take, beside @react-pdf/renderer in the same run.
import { execFileSync } from 'node:child_process'
import { existsSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { chromium } from '@playwright/test'
import { build, preview } from 'vite'
import { requireChromium } from '../tools/environment.mjs'

const here = fileURLToPath(new URL('.', import.meta.url))
if (!existsSync(`${here}node_modules`)) {
  execFileSync('npm', ['install', '--no-audit', '--no-fund'], { cwd: here, stdio: 'inherit' })
}
const configFile = `${here}vite.config.ts`
await build({ configFile, logLevel: 'error' })
const server = await preview({ configFile, preview: { port: 0, host: '127.0.0.1' } })
const { port } = server.httpServer.address()
const browser = await chromium.launch({ executablePath: requireChromium() })

/** How often each kind of render is measured, and how many renders there are each time. */
const rows = {
  cold: { label: 'first render of a new worker', turns: 4, count: 1 },
  warm: { label: 'warm render of the short résumé', turns: 4, count: 10 },
  warmThree: { label: 'warm render of the long one', turns: 4, count: 10 },
  known: { label: 'after typing a known character', turns: 4, count: 10 },
  fresh: { label: 'after typing a new character', turns: 4, count: 4 },
}
const pages = { ours: await open('ours'), peer: await open('peer') }
const table = {}
for (const [row, { label, turns, count }] of Object.entries(rows)) {
  const spent = { ours: [], peer: [] }
  // In turns: whatever else the machine does then slows both.
  for (let turn = 0; turn < turns; turn += 1) {
    for (const name of ['ours', 'peer']) {
      const before = await processorTime()
      const start = performance.now()
      await pages[name].evaluate((steps, [step, times]) => steps[step](times), [row, count])
      const clock = (performance.now() - start) / count
      spent[name].push({ clock, processor: ((await processorTime()) - before) / count })
    }
  }
  const [ours, peer] = [spent.ours, spent.peer].map(median)
  table[label] = {
    'ours, processor': ours.processor,
    'peer, processor': peer.processor,
    'ours : peer': Number((ours.processor / peer.processor).toFixed(2)),
    'ours, clock': ours.clock,
    'peer, clock': peer.clock,
  }
}
const sizes = await Promise.all(Object.values(pages).map((page) => page.evaluate((p) => p.pages)))
await browser.close()
await server.close()
console.log(
  `Milliseconds, beside @react-pdf/renderer. Pages of the two résumés: ${sizes.join('; ')}`,
)
console.table(table)

/** @param {'ours' | 'peer'} which */
async function open(which) {
  const page = await browser.newPage()
  page.on('console', (message) => console.log(which, message.text()))
  await page.goto(`http://127.0.0.1:${port}/`)
  await page.waitForFunction('globalThis.prepare')
  return page.evaluateHandle((name) => globalThis.prepare(name), which)
}

/** Of all processes that show pages; only one works at a time. */
async function processorTime() {
  const session = await browser.newBrowserCDPSession()
  const { processInfo } = await session.send('SystemInfo.getProcessInfo')
  await session.detach()
  const times = processInfo.filter(({ type }) => type === 'renderer').map(({ cpuTime }) => cpuTime)
  return times.reduce((sum, time) => sum + time, 0) * 1000
}

/** @param {{ clock: number, processor: number }[]} spent */
function median(spent) {
  const middle = (key) =>
    Math.round(spent.map((turn) => turn[key]).toSorted((a, b) => a - b)[spent.length >> 1])
  return { clock: middle('clock'), processor: middle('processor') }
}
