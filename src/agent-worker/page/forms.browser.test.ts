import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { startPracticeSite } from '@/e2e/practice-forms/site.mjs'
import { plain, tasks } from '@/e2e/practice-forms/tasks.mjs'
import { ChromiumShell } from '@/platform/shell/chromium/shell'
import { createFormPages } from '@/src/agent-worker/form-pages'
import { openTestClient } from '@/src/main/agent-browser/testing-client'
import { openRealPages } from '@/src/main/browser/testing-pages'
import { emptyState } from '@/src/main/tasks/testing'
import type { DebuggingEndpoint } from '@/web/model/agents/agent-commands'
import { describeForm } from '@/web/model/applications/filled-form'
import { openTestHands } from './testing-hands'

// Mostly they wait for the page, so several are filled in side by side.
vi.setConfig({ testTimeout: 180_000, hookTimeout: 60_000, maxConcurrency: 3 })

/** The others are made of component libraries, or slow: `npm run practise` takes them all. */
const names = process.env.PRACTISE ? Object.keys(tasks) : plain
const folder = mkdtempSync(join(tmpdir(), 'files-'))
const files = ['简历.pdf', '成绩单.pdf', '照片.png'].map((name, at) => ({
  id: String(at + 1),
  name,
  localPath: join(folder, name),
}))
let site: Awaited<ReturnType<typeof startPracticeSite>>
const opened: Awaited<ReturnType<typeof openGuardedPage>>[] = []
const idle: typeof opened = []

/** One page, which the agent reaches as it does in the client: under its guard. */
async function openGuardedPage() {
  const pages = await openRealPages(ChromiumShell)
  const state = emptyState(7)
  const client = openTestClient({ ...pages, state })
  const { task, ask } = client.run('application', pages.base)
  const findEndpoint = async () => ((await ask('cdp_connect')) as DebuggingEndpoint).endpoint
  await findEndpoint()
  const { page } = state.tabs.get(task.activeTabId!)!.view
  return {
    findEndpoint,
    open: (address: string) => page.load(address),
    /** As the page's own scripts would. */
    evaluate: (expression: string) => page.run(expression),
    async end() {
      client.end()
      await pages.end()
    },
  }
}

beforeAll(async () => {
  for (const { localPath } of files) writeFileSync(localPath, 'file')
  site = await startPracticeSite()
})
afterAll(async () => {
  site.stop()
  await Promise.all(opened.map((browser) => browser.end()))
  rmSync(folder, { recursive: true })
})

async function takeBrowser() {
  const known = idle.pop()
  if (known) return known
  const browser = await openGuardedPage()
  opened.push(browser)
  return browser
}

test.concurrent.each(names)('every control of the form %s', async (name) => {
  const browser = await takeBrowser()
  const form = createFormPages()(
    name,
    files.map((file) => file.name),
  )
  const note = async () => void form.note(await page.peek(), page.seen, filled)
  const { findEndpoint } = browser
  const { page, filled, take, end } = openTestHands({ findEndpoint, files, beforeClick: note })
  await browser.open(`${site.address}/${name}`)

  const { refuses = [], offers = [], fill, sends, card } = tasks[name]!
  for (const [caption, value, told = ''] of refuses) {
    const [failed] = await take([[caption, value]])
    expect(failed).toMatchObject({ isError: true, text: expect.stringContaining(told) })
  }
  for (const [caption, options] of offers) {
    const [told] = await take([[caption, '?']])
    expect(told!.text).toContain(`「${caption}」：完成，可选：${options}\n`)
  }

  const started = performance.now()
  const turns = await take(fill)
  expect(turns.filter(({ isError }) => isError)).toEqual([])
  const seconds = (performance.now() - started) / 1000
  if (process.env.PRACTISE)
    console.log(`${name}: ${fill.length} in ${turns.length} turns, ${seconds.toFixed(1)} s`)
  const sent = await browser.evaluate('JSON.stringify(window.answers())')
  expect(JSON.parse(String(sent))).toMatchObject(sends)
  await note()
  const told = describeForm(form.pages())
    .split('\n')
    .filter((line) => line.includes('：') && !line.endsWith('没有附件'))
  expect(told).toEqual(card ?? told)
  expect(await browser.evaluate('window.wasSent ?? window.wasRefused')).toBeUndefined()
  await vi.waitFor(() => expect(site.kept[name]).toEqual(JSON.parse(String(sent))))
  end()
  idle.push(browser)
})
