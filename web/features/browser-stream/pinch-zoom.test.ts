import { expect, test } from 'vitest'
import { attachPinchZoom, isPinchActive } from './pinch-zoom'

test('a pinch zooms from where it began, and has the wheel wait until it ends', () => {
  const element = document.createElement('div')
  let zoom = 1.2
  const stop = attachPinchZoom(
    element,
    () => zoom,
    (next) => (zoom = next),
  )
  const tell = (name: string, scale?: number) =>
    element.dispatchEvent(Object.assign(new Event(name, { cancelable: true }), { scale }))
  tell('gesturechange', 3)
  expect(zoom).toBe(1.2)
  tell('gesturestart')
  tell('gesturechange', 1.5)
  tell('gesturechange', Number.NaN)
  expect([zoom.toFixed(2), isPinchActive()]).toEqual(['1.80', true])
  stop()
  expect(isPinchActive()).toBe(false)
})
