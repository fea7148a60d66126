import { afterEach, expect, it, vi } from 'vitest'
import { startRecruitingSite } from '@/e2e/recruiting-site/site.mjs'
import { findChromium } from '@/platform/chromium/run-chromium'
import { testServer } from '@/platform/server/test-client'
import { taskBrowserCalls } from '@/web/model/calls/task-browsers'
import { taskCalls } from '@/web/model/calls/tasks'
import { pageChangedText } from '@/web/model/page-input'
import { openView } from './test-view'

const MINUTE = 60_000
const cleanUps: (() => unknown)[] = []
afterEach(async () => {
  for (const cleanUp of cleanUps.splice(0).toReversed()) await cleanUp()
})

/** A cloud task on the sample recruiting site that waits for its user to log in there. */
async function waitingTask(chromium = findChromium(process.env.CHROMIUM)) {
  const site = await startRecruitingSite()
  const server = testServer({ chromium, recruitingSite: site.address })
  cleanUps.push(
    () => site.stop(),
    () => server.close(),
  )
  const address = await server.listen()
  const token = await server.signIn()
  const tasks = server.apiOf(taskCalls, token)
  const { id } = await tasks.create({ body: { url: 'https://campus.example/jobs/7' } })
  server.clock.advance(MINUTE)
  const browsers = server.apiOf(taskBrowserCalls, token)
  return { site, server, address, token, tasks, browsers, id }
}

const soon = { timeout: 15_000 }

it('shows the page, and takes input while the user may act', { timeout: 60_000 }, async () => {
  const { address, token, tasks, browsers, id } = await waitingTask()
  expect(await browsers.offerStream({ id, body: { mode: 'page' } })).toEqual({ relay: true })
  const view = await openView(address, id, { token })
  const { seen, act } = view
  await vi.waitFor(() => expect(seen.frame?.pageToken).toBe(seen.state?.pageToken), soon)
  expect(seen.frame).toMatchObject({ width: 1280, height: 800 })
  expect(seen.state).toMatchObject({ controlled: true, activeIndex: 0, view: null })

  const opening = seen.state!.pageToken
  const login = seen.state!.url.replace('/jobs/7', '/login')
  expect(await act({ type: 'navigate', url: login })).toMatchObject({ ok: true, applied: true })
  expect(await act({ type: 'text', text: '你' }, opening)).toMatchObject({
    ok: false,
    message: pageChangedText,
  })
  await vi.waitFor(() => expect(seen.frame?.pageToken).not.toBe(opening), soon)
  expect(await act({ type: 'back' })).toMatchObject({ ok: true, applied: true })
  expect(await act({ type: 'back' })).toMatchObject({ ok: true, applied: false })
  await act({ type: 'setSize', width: 1440, height: 900 })
  await vi.waitFor(() => expect(seen.frame).toMatchObject({ width: 1440, height: 900 }), soon)

  await tasks.close({ id })
  expect(await view.closed).toMatchObject({ code: 1000, final: true })
})
