// `npm run benchmark`: how long résumés take, beside @react-pdf/renderer in the same run.
import { execFileSync } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'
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

const results = {}
for (const name of ['ours', 'peer']) {
  const page = await browser.newPage()
  page.on('console', (message) => console.log(name, message.text()))
  await page.goto(`http://127.0.0.1:${port}/`)
  await page.waitForFunction('globalThis.benchmark')
  const run = await page.evaluateHandle((which) => globalThis.benchmark(which), name)
  const { pages, morePages, ...times } = await run.jsonValue()
  const before = await memory()
  await run.evaluate((renderer) => renderer.rendersMore(200))
  results[name] = { ...times, pages: `${pages} and ${morePages}`, before, after: await memory() }
  await page.close()
}
await browser.close()
await server.close()

const rows = {
  pages: 'pages of the two résumés',
  cold: 'first render of a new worker, ms',
  warm: 'warm render of the short one, ms',
  warmThree: 'warm render of the long one, ms',
  known: 'after typing a known character, ms',
  fresh: 'after typing a new character, ms',
  before: 'memory of the page and its worker, MB',
  after: 'the same after 200 more renders, MB',
}
console.table(
  Object.fromEntries(
    Object.entries(rows).map(([key, label]) => [
      label,
      {
        ours: shown(results.ours[key]),
        '@react-pdf/renderer': shown(results.peer[key]),
      },
    ]),
  ),
)

/** @param {number | string} value */
function shown(value) {
  return typeof value === 'number' ? Math.round(value) : value
}

/** The largest process that shows pages: the one under test. */
async function memory() {
  const session = await browser.newBrowserCDPSession()
  const { processInfo } = await session.send('SystemInfo.getProcessInfo')
  await session.detach()
  const sizes = processInfo
    .filter(({ type }) => type === 'renderer')
    .map(({ id }) => /VmRSS:\s*(\d+)/.exec(readFileSync(`/proc/${id}/status`, 'utf8'))?.[1])
  return Math.max(...sizes.map(Number)) / 1024
}
