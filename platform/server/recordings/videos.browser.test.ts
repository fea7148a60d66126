import { afterEach, expect, it, vi } from 'vitest'
import { findChromium } from '@/platform/chromium/run-chromium'
import { testServer } from '@/platform/server/test-client'
import { taskCalls } from '@/web/model/calls/tasks'
import { planFilm } from './film-plan'

const cleanUps: (() => unknown)[] = []
afterEach(async () => {
  for (const cleanUp of cleanUps.splice(0).toReversed()) await cleanUp()
})

it('takes pictures where something changes, and cuts long waits short', () => {
  const event = (timestamp: number, type = 3) => ({ type, timestamp })
  const events = [event(1000, 4), event(1010), event(1450), event(2000, 5), event(61_000)]
  expect(planFilm(events, []).map(({ at, lasts }) => [at, lasts])).toEqual([
    [200, 0.4],
    [600, 1.5],
    [60_200, 1.5],
  ])
  const busy = Array.from({ length: 1000 }, (_, index) => event(index * 200))
  expect(planFilm(busy, [], 100).length).toBeLessThanOrEqual(100)
})

const page = (text: string) => ({
  type: 0,
  id: 1,
  childNodes: [
    {
      type: 2,
      id: 2,
      tagName: 'html',
      attributes: {},
      childNodes: [
        {
          type: 2,
          id: 3,
          tagName: 'body',
          attributes: {},
          childNodes: [{ type: 3, id: 4, textContent: text }],
        },
      ],
    },
  ],
})
const recorded = [
  { type: 4, timestamp: 1000, data: { href: 'https://a.example/', width: 1280, height: 800 } },
  {
    type: 2,
    timestamp: 1001,
    data: { node: page('申请表'), initialOffset: { left: 0, top: 0 } },
  },
  {
    type: 3,
    timestamp: 3000,
    data: { source: 0, adds: [], removes: [], attributes: [], texts: [{ id: 4, value: '完成' }] },
  },
]

it('films a recording', { timeout: 60_000 }, async () => {
  const server = testServer({ chromium: findChromium(process.env.CHROMIUM) })
  cleanUps.push(() => server.close())
  const tasks = server.apiOf(taskCalls, await server.signIn())
  const { id } = await tasks.create({ body: { url: 'https://a.example/jobs/7' } })
  expect(server.videos.order(id)).toMatchObject({ status: 'failed', error: '还没有可用的录像' })

  server.recordings.add(id, recorded)
  const ordered = server.videos.order(id)
  expect(ordered).toMatchObject({ status: 'queued', chunks: 1, error: null })
  expect(server.videos.order(id).id).toBe(ordered.id)
  await vi.waitFor(
    () => expect(server.videos.find(id, ordered.id)).toMatchObject({ status: 'completed' }),
    { timeout: 30_000, interval: 100 },
  )
  const video = server.videos.read(id, ordered.id)!
  // Every WebM file begins so.
  expect([...video.subarray(0, 4)]).toEqual([0x1a, 0x45, 0xdf, 0xa3])
  expect(server.videos.read('another', ordered.id)).toBeUndefined()
})
