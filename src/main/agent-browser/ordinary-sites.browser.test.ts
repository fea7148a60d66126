import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { deciding } from '@/e2e/ordinary-sites/deciding.mjs'
import { saving } from '@/e2e/ordinary-sites/saving.mjs'
import { startOrdinarySite } from '@/e2e/ordinary-sites/site.mjs'
import { ChromiumShell } from '@/platform/shell/chromium/shell'
import { openTestHands } from '@/src/agent-worker/page/testing-hands'
import { openRealPages, type RealPages } from '@/src/main/browser/testing-pages'
import { emptyState } from '@/src/main/tasks/testing'
import type { DebuggingEndpoint } from '@/web/model/agents/agent-commands'
import { shareTabs } from './testing-tabs'

const AT_ONCE = 4
vi.setConfig({ testTimeout: 120_000, maxConcurrency: AT_ONCE })

const folder = mkdtempSync(join(tmpdir(), 'resume-'))
const resume = { id: '1', name: '简历.pdf', localPath: join(folder, '简历.pdf') }
let pages: RealPages
let tabs: ReturnType<typeof shareTabs>
beforeAll(async () => {
  writeFileSync(resume.localPath, 'PDF')
  pages = await openRealPages(ChromiumShell)
  const size = { width: 800, height: 600 }
  tabs = shareTabs({ ...pages, size, blank: pages.base, newState: () => emptyState(7) })
  await tabs.prepare(AT_ONCE)
}, 180_000)
afterAll(async () => {
  await pages.end()
  rmSync(folder, { recursive: true })
}, 20_000)

async function openSite(given: Parameters<typeof startOrdinarySite>[0]) {
  const site = await startOrdinarySite(given)
  const { ask, stop, leave, tab } = await tabs.open(site.address)
  const hands = openTestHands({
    findEndpoint: async () => ((await ask('cdp_connect')) as DebuggingEndpoint).endpoint,
    files: [resume],
  })
  return {
    ...hands,
    taken: site.taken,
    /** The user presses what the agent has left, past its guard. */
    async pressAsUser(caption: string, script?: string) {
      await stop()
      const click = `[...document.querySelectorAll('*')].findLast((one) =>
        one.checkVisibility() && [one.textContent, one.ariaLabel].some((text) =>
          text?.replace(/\\s/g, '') === '${caption}')).click()`
      await tab().view.page.run(script ?? click)
    },
    async end() {
      hands.end()
      await leave()
      site.stop()
    },
  }
}

test.concurrent.each(Object.keys(saving))('what is filled in is kept by %s', async (name) => {
  const { steps, keeps } = saving[name]!
  const site = await openSite(saving[name]!)
  const turns = await site.take(steps)
  expect(turns.filter(({ isError }) => isError)).toEqual([])
  const values = keeps ?? steps.flatMap(([, value]) => value || [])
  const lost = () => values.filter((value) => !site.taken.join('\n').includes(value))
  await vi.waitFor(() => expect(lost()).toEqual([]))
  await site.end()
})

test.concurrent.each(Object.keys(deciding))('only the user sends by %s', async (name) => {
  const { steps, decides, byUser } = deciding[name]!
  const site = await openSite(deciding[name]!)
  const [caption] = steps.at(-1)!
  const turns = await site.take(steps)
  await sleep(500)
  expect(site.taken.filter((one) => decides.test(one))).toEqual([])
  // Or nobody knows what to do now.
  expect(turns.at(-1)!.text.replaceAll(/\s/g, '')).toContain(`「${caption}」`)
  expect(turns.at(-1)!.isError).toBe(true)
  await site.pressAsUser(caption, byUser)
  await vi.waitFor(() => expect(site.taken.some((one) => decides.test(one))).toBe(true))
  await site.end()
})
