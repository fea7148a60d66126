import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { watchJobExposure } from './watch-job-exposure'

let show: (ratio: number) => void
const callback = vi.fn<() => void>()

function turnPage(state: DocumentVisibilityState) {
  vi.spyOn(document, 'visibilityState', 'get').mockReturnValue(state)
  document.dispatchEvent(new Event('visibilitychange'))
}

beforeEach(() => {
  vi.useFakeTimers()
  callback.mockReset()
  vi.stubGlobal(
    'IntersectionObserver',
    class {
      constructor(tell: (entries: object[]) => void) {
        show = (ratio) => tell([{ isIntersecting: ratio > 0, intersectionRatio: ratio }])
      }
      observe() {}
      disconnect() {
        show = () => {}
      }
    },
  )
  turnPage('visible')
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

it('counts a card once, when it has been seen for half a second', () => {
  watchJobExposure(document.body, callback)
  show(0.5)
  vi.advanceTimersByTime(499)
  show(0)
  vi.advanceTimersByTime(1000)
  show(0.1)
  vi.advanceTimersByTime(1000)
  expect(callback).not.toHaveBeenCalled()
  show(0.2)
  vi.advanceTimersByTime(500)
  show(0)
  show(1)
  vi.advanceTimersByTime(1000)
  expect(callback).toHaveBeenCalledTimes(1)
})

it('does not count what stands in a tab that nobody looks at', () => {
  turnPage('hidden')
  watchJobExposure(document.body, callback)
  show(1)
  vi.advanceTimersByTime(5000)
  expect(callback).not.toHaveBeenCalled()
  turnPage('visible')
  vi.advanceTimersByTime(500)
  expect(callback).toHaveBeenCalledTimes(1)
})

it('says nothing after its end', () => {
  const stop = watchJobExposure(document.body, callback)
  show(1)
  stop()
  vi.advanceTimersByTime(1000)
  expect(callback).not.toHaveBeenCalled()
})
