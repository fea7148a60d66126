import { afterEach, expect, test, vi } from 'vitest'
import type { TaskBrowser } from './browser'
import { Screencast } from './screencast'

afterEach(() => vi.useRealTimers())

test('a page that comes to rest while its pictures are on their way is shown as it ends', async () => {
  vi.useFakeTimers()
  const sent: string[] = []
  let show: (picture: object) => void = () => {}
  const line = {
    id: 's',
    targetId: 'a',
    tell: (method: string) => sent.push(method),
    send: async (method: string) => sent.push(method),
    on: (_: string, heard: typeof show) => (show = heard),
  }
  const browser = {
    watch: () => () => {},
    front: { id: 'a' },
    tabs: [{ id: 'a', paintedToken: 't' }],
    size: { width: 1280, height: 800 },
    chromium: { attach: async () => line },
  } as unknown as TaskBrowser
  const screencast = new Screencast(browser, () => {})
  const starts = () => sent.filter((method) => method === 'Page.startScreencast').length
  const draw = () => show({ data: '', metadata: {}, sessionId: 1 })

  screencast.show(1280)
  await vi.advanceTimersByTimeAsync(0)
  draw()
  screencast.acknowledge()
  await vi.advanceTimersByTimeAsync(1000)
  expect(starts()).toBe(1)
  draw()
  draw()
  screencast.acknowledge()
  await vi.advanceTimersByTimeAsync(1000)
  expect(starts()).toBe(2)
})
