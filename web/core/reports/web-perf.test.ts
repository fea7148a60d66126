import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type WebPerfReport, createWebPerf } from './web-perf'

const sent: WebPerfReport[] = []
const take = (report: WebPerfReport) => void sent.push(report)
let visibility: DocumentVisibilityState = 'visible'

const hide = () => {
  visibility = 'hidden'
  document.dispatchEvent(new Event('visibilitychange'))
}

beforeEach(() => {
  sent.length = 0
  visibility = 'visible'
  vi.useFakeTimers()
  vi.stubGlobal(
    'PerformanceObserver',
    class {
      observe() {}
    },
  )
  vi.spyOn(document, 'visibilityState', 'get').mockImplementation(() => visibility)
})
afterEach(() => vi.useRealTimers())

test('one report: when the page is hidden, and not again after 20 seconds', () => {
  const perf = createWebPerf()
  perf.observeWebPerf(take, () => 'jobs')
  vi.advanceTimersByTime(3000)
  hide()
  vi.advanceTimersByTime(30_000)
  expect(sent).toHaveLength(1)
  expect(sent[0]).toMatchObject({ v: 1, route: 'jobs', early: true })
})

test('sums up 40 calls at most, none of them the telemetry itself', () => {
  const perf = createWebPerf()
  perf.observeWebPerf(take, () => 'jobs')
  perf.recordApiTiming('post', '/tracking', 9999, 200)
  for (let i = 1; i <= 41; i++) perf.recordApiTiming('get', `/jobs/${i}`, i, i === 40 ? 503 : 200)
  vi.advanceTimersByTime(20_000)
  expect(sent[0]?.early).toBeUndefined()
  expect(sent[0]?.api).toMatchObject({ count: 40, p50: 20, p90: 36, max: 40, failed: 1 })
  expect(sent[0]?.api?.slowest.map(({ ms }) => ms)).toEqual([40, 39, 38, 37, 36])
  expect(sent[0]?.api?.slowest[0]).toMatchObject({ path: '/jobs/:id', method: 'GET' })
})

test('times the first answer for the login the page started with', () => {
  const perf = createWebPerf()
  perf.observeWebPerf(take, () => '')
  perf.markAuthStart('first')
  perf.markAuthStart('second')
  const start = performance.now()
  vi.advanceTimersByTime(250)
  perf.recordAuthTiming('second', 'error', start)
  perf.recordAuthTiming('first', 'ok', start)
  perf.recordAuthTiming('first', 'unauthorized', start)
  hide()
  expect(sent[0]?.auth).toMatchObject({ wait: 250, outcome: 'ok' })
})
