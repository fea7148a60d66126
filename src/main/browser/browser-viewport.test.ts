import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createMemoryShell } from '@/platform/shell/memory'
import { BrowserViewport, fittingZoom } from './browser-viewport'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test.each([
  ['a wide page', 800, { content: 1200, client: 785, scrollBar: 15 }, 0.653],
  ['a page too wide to read whole', 800, { content: 5000, client: 785, scrollBar: 15 }, 0.25],
  ['two pixels too much', 1000, { content: 1002, client: 1000, scrollBar: 0 }, 1],
  ['three pixels too much', 1000, { content: 1003, client: 1000, scrollBar: 0 }, 0.996],
  ['a narrow page', 1000, { content: 400, client: 1000, scrollBar: 0 }, 1],
])('%s gets its zoom', (_name, width, measured, zoom) => {
  expect(fittingZoom(width, measured)).toBe(zoom)
})

function openPage(content: number) {
  const { page } = createMemoryShell().createView({ partition: 'p' })
  const invalidate = vi.fn<() => void>()
  let measures = 0
  page.answer = (script) => {
    if (!script.includes('scrollWidth')) return undefined
    measures += 1
    return { content, client: 785, scrollBar: 15 }
  }
  const viewport = new BrowserViewport(page, invalidate)
  return { page, viewport, invalidate, measures: () => measures }
}
const at = (width: number) => ({ x: 0, y: 0, width, height: 600 })

test('a burst of events is one fit, and only a new width is another', async () => {
  const { page, viewport, invalidate, measures } = openPage(1200)
  viewport.resize(at(800))
  await page.load('https://a.cn/')
  await vi.runAllTimersAsync()
  expect([page.zoomFactor, measures()]).toEqual([0.653, 1])

  invalidate.mockClear()
  viewport.resize({ ...at(800), height: 300 })
  await vi.runAllTimersAsync()
  expect([invalidate.mock.calls.length, measures()]).toEqual([0, 1])

  viewport.resize(at(1000))
  expect(invalidate).toHaveBeenCalledOnce()
  await viewport.ready()
  expect([page.zoomFactor, measures()]).toEqual([0.82, 2])
})

test('a command waits for the running fit and for the one asked for meanwhile', async () => {
  const { page, viewport, measures } = openPage(1200)
  viewport.resize(at(800))
  await page.load('https://a.cn/')
  const first = viewport.ready()
  viewport.requestFit()
  await Promise.all([first, viewport.ready()])
  expect([page.zoomFactor, measures()]).toEqual([0.653, 2])
})

test('a page that is gone or fails keeps nobody waiting', async () => {
  const { page, viewport } = openPage(1200)
  page.answer = () => {
    throw new Error('The page went elsewhere')
  }
  viewport.resize(at(800))
  await viewport.ready()
  viewport.requestFit()
  page.close()
  await viewport.ready()
  expect(vi.getTimerCount()).toBe(0)
})
