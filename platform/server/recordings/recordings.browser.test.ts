import { afterEach, expect, it, vi } from 'vitest'
import { startRecruitingSite } from '@/e2e/recruiting-site/site.mjs'
import { evaluate } from '@/platform/chromium/protocol'
import { openCloud, soon } from '@/platform/server/task-agent/testing'
import { openView } from '@/platform/server/task-browsers/test-view'
import { launchInProcess } from '@/src/agent-worker/in-process'
import type { PixelCapture } from '@/web/model/browsers/recording'
import { taskReplayCalls } from '@/web/model/calls/task-review'

const cleanUps: (() => unknown)[] = []
afterEach(async () => {
  for (const cleanUp of cleanUps.splice(0).toReversed()) await cleanUp()
})

/** A task whose agent waits for its user, with a site for both. */
async function taskInBrowser() {
  const site = await startRecruitingSite()
  const cloud = await openCloud({ site, launchAgent: launchInProcess })
  cleanUps.push(() => cloud.end())
  const { server, address, token, tasks } = cloud
  const { id } = await tasks.create({ body: { url: 'https://campus.example/jobs/7' } })
  await cloud.reached(id, { status: 'IDLE' })
  const { front } = await server.browsers.reach(server.store.tasks.find(id)!)
  const replays = server.apiOf(taskReplayCalls, token)
  return { id, site, server, address, token, page: front.page, replays }
}

it('records pages and who acts in them, but no password', { timeout: 120_000 }, async () => {
  const { id, site, server, address, token, page, replays } = await taskInBrowser()
  const { act, seen } = await openView(address, id, { token })
  await vi.waitFor(() => expect(seen.state?.controlled).toBe(true), soon)
  await act({ type: 'navigate', url: `${site.address}/login` })
  const press = { type: 'pointer', gestureId: crypto.randomUUID(), button: 'left', y: 0.9 } as const
  await act({ ...press, phase: 'down', x: 0.9 })
  await act({ ...press, phase: 'up', x: 0.901 })
  for (const [name, text] of Object.entries({ phone: '13900000000', password: 'secret7' })) {
    await evaluate(page, `document.querySelector('[name=${name}]').focus()`)
    await act({ type: 'text', text })
  }

  const read = async () => {
    server.clock.advance(5000)
    const { recording } = await replays.read({ id, query: { includeRecordingEvents: true } })
    return recording?.events ?? []
  }
  const showing = (path: string) =>
    expect.objectContaining({
      type: 4,
      data: expect.objectContaining({ href: site.address + path }),
    })
  await vi.waitFor(async () => {
    const events = await read()
    expect(events).toContainEqual(showing('/login'))
    const marks = events.filter(({ type }) => type === 5)
    expect(marks.map(({ data }) => (data as { payload: object }).payload)).toEqual(
      expect.arrayContaining([
        expect.objectContaining({ actor: 'agent', action: '点击', phase: 'success' }),
        expect.objectContaining({ actor: 'user', action: 'click', phase: 'success' }),
        expect.objectContaining({ actor: 'user', action: 'text', phase: 'start' }),
      ]),
    )
    expect(JSON.stringify(events)).toContain('13900000000')
    expect(JSON.stringify(events)).toContain('*******')
  }, soon)
  expect(JSON.stringify(await read())).not.toContain('secret7')

  const first = await replays.events({ id, query: { cursor: 0 } })
  expect(first).toMatchObject({ cursor: 0, status: 'recording' })
  const next = await replays.events({ id, query: { cursor: first.nextCursor } })
  expect(next.events).toEqual([])

  await evaluate(page, "void window.open('/statement')", { userGesture: true })
  await vi.waitFor(async () => expect(await read()).toContainEqual(showing('/statement')), soon)
})

it('photographs what can be seen of a canvas', { timeout: 120_000 }, async () => {
  const { id, page, replays } = await taskInBrowser()
  const tall = "Object.assign(document.createElement('canvas'), { height: 2000 })"
  await evaluate(page, `document.body.prepend(${tall})`)
  const { pixels } = await vi.waitFor(async () => {
    const { recording } = await replays.read({ id, query: { includeRecordingEvents: true } })
    expect(recording?.pixels).toHaveLength(1)
    return recording!
  }, soon)
  const [{ kind, y, height, viewportHeight, image }] = pixels as [PixelCapture]
  expect(kind).toBe('canvas')
  expect(y + height).toBe(viewportHeight)
  // As every JPEG begins.
  expect(image).toMatch(/^\/9j\//)
})
