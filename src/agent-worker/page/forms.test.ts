import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { startPracticeSite } from '@/e2e/practice-forms/site.mjs'
import { plain, tasks } from '@/e2e/practice-forms/tasks.mjs'
import { ChromiumShell } from '@/platform/shell/chromium/shell'
import { openTestClient } from '@/src/main/agent-browser/testing-client'
import { openRealPages } from '@/src/main/browser/testing-pages'
import { emptyState } from '@/src/main/tasks/testing'
import type { DebuggingEndpoint } from '@/web/model/agent-commands'
import { createPageLink } from './link'
import { openPage } from './tools'
import type { PageNode } from './view'

vi.setConfig({ testTimeout: 180_000, hookTimeout: 60_000 })

/** The others are made of component libraries, or slow: `npm run practise` takes them all. */
const names = process.env.PRACTISE ? Object.keys(tasks) : plain
const folder = mkdtempSync(join(tmpdir(), 'files-'))
const files = ['简历.pdf', '成绩单.pdf', '照片.png'].map((name, at) => ({
  id: String(at + 1),
  name,
  localPath: join(folder, name),
}))
const over = new AbortController()
let site: Awaited<ReturnType<typeof startPracticeSite>>
let browser: Awaited<ReturnType<typeof openGuardedPage>>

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
    link: createPageLink(findEndpoint, over.signal),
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
  ;[site, browser] = await Promise.all([startPracticeSite(), openGuardedPage()])
})
afterAll(async () => {
  over.abort()
  site.stop()
  await browser.end()
  rmSync(folder, { recursive: true })
})

/** As a model reads them: by the words beside a control, and its place among its namesakes. */
function findNode(nodes: PageNode[], caption: string, place: number) {
  const named = nodes.filter(
    ({ ref, name }) => ref && name.replaceAll(/[*\s]/g, '').startsWith(caption),
  )
  return named[place]?.ref
}

test.each(names)('every control of the form %s', async (name) => {
  const parts = {
    ask: async () => ({}),
    signal: over.signal,
    run: { attachments: files },
  } as unknown as Parameters<typeof openPage>[0]
  const { page, tools } = openPage(parts, browser.link, { isGranted: () => true })
  await browser.open(`${site.address}/${name}`)

  const { refuses = [], fill, sends } = tasks[name]!
  for (const [caption, value] of refuses) {
    const ref = findNode((await page.look()).nodes, caption, 0)
    const { isError, text } = await tools.act!.run(
      { actions: [{ type: 'fill', ref, value }] },
      'call',
    )
    expect(isError ? '' : text).toBe('')
  }

  const rest = [...fill]
  const started = performance.now()
  let turns = 0
  while (rest.length > 0) {
    const { nodes } = await page.look()
    const actions = []
    while (rest[0]) {
      const [caption, value, place = 0] = rest[0]
      const ref = findNode(nodes, caption, place)
      if (!ref) break
      rest.shift()
      if (value.startsWith('file:')) actions.push({ type: 'upload', ref, files: [value.slice(5)] })
      else actions.push(value ? { type: 'fill', ref, value } : { type: 'click', ref })
      // What a click brings has to be seen first.
      if (!value) break
    }
    if (actions.length === 0) throw new Error(`「${rest[0]?.[0]}」 is not to be seen`)
    const { text, isError } = await tools.act!.run({ actions }, 'call')
    if (isError) throw new Error(text)
    turns += 1
  }
  const seconds = (performance.now() - started) / 1000
  if (process.env.PRACTISE)
    console.log(`${name}: ${fill.length} in ${turns} turns, ${seconds.toFixed(1)} s`)
  const sent = await browser.evaluate('JSON.stringify(window.answers())')
  expect(JSON.parse(String(sent))).toMatchObject(sends)
  expect(await browser.evaluate('window.wasSent ?? window.wasRefused')).toBeUndefined()
  await vi.waitFor(() => expect(site.kept[name]).toEqual(JSON.parse(String(sent))))
})
