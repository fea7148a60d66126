import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type SendPing, startActivityHeartbeat } from './activity-heartbeat'

const send = vi.fn<SendPing>()
let visibility: DocumentVisibilityState
let stop: () => void

function touch(isTrusted = true) {
  const event = new Event('pointerdown')
  Object.defineProperty(event, 'isTrusted', { value: isTrusted })
  document.dispatchEvent(event)
}
function show(state: DocumentVisibilityState) {
  visibility = state
  document.dispatchEvent(new Event('visibilitychange'))
}

beforeEach(() => {
  vi.useFakeTimers()
  visibility = 'visible'
  vi.spyOn(document, 'visibilityState', 'get').mockImplementation(() => visibility)
  send.mockReset().mockRejectedValue(new Error('down'))
  stop = startActivityHeartbeat(document, send)
})
afterEach(() => {
  stop()
  vi.useRealTimers()
})

test('the first touch is told at once, the others twice a minute at most', async () => {
  touch()
  for (let i = 0; i < 29; i++) {
    await vi.advanceTimersByTimeAsync(1000)
    touch()
  }
  expect(send).toHaveBeenCalledOnce()
  await vi.advanceTimersByTimeAsync(1000)
  expect(send).toHaveBeenCalledTimes(2)
  await vi.advanceTimersByTimeAsync(600_000)
  expect(send).toHaveBeenCalledTimes(3)
})

test('neither a hidden page nor a script counts as somebody', async () => {
  touch(false)
  show('hidden')
  touch()
  await vi.advanceTimersByTimeAsync(600_000)
  show('visible')
  expect(send).not.toHaveBeenCalled()
  touch()
  expect(send).toHaveBeenCalledOnce()
})

test('stopping aborts the ping under way', () => {
  touch()
  const signal = send.mock.calls[0]![1]
  stop()
  touch()
  expect(signal.aborted).toBe(true)
  expect(send).toHaveBeenCalledOnce()
})
