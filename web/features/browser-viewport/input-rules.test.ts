import { expect, test } from 'vitest'
import type { PageInputAction } from '@/web/model/browsers/page-input'
import {
  classifyInputError,
  keyAction,
  mergeActions,
  mergeKey,
  typedAddress,
  wheelPixels,
} from './input-rules'
import { zoomStep } from './zoom-steps'

test.each([
  ['httpbin.org', 'https://httpbin.org'],
  [' HTTPS://A.example/x ', 'HTTPS://A.example/x'],
  ['http://127.0.0.1:8080', 'http://127.0.0.1:8080'],
  ['localhost:3000', 'https://localhost:3000'],
])('the address %s leads to %s', (typed, address) => {
  expect(typedAddress(typed)).toBe(address)
})

test.each([
  ['a', {}, null],
  ['a', { ctrlKey: true }, 2],
  ['a', { metaKey: true }, 2],
  ['Tab', { shiftKey: true }, 8],
  ['ArrowLeft', { altKey: true, ctrlKey: true, shiftKey: true }, 11],
  ['v', { metaKey: true }, null],
  ['Shift', { shiftKey: true }, null],
  ['Unidentified', {}, null],
])('the key %s with %o goes out with modifiers %s', (key, held, modifiers) => {
  const action = keyAction(new KeyboardEvent('keydown', { key, ...held }))
  expect(action?.type === 'key' ? action.modifiers : null).toBe(modifiers)
})

const wheel = (deltaY: number, x = 0.5): PageInputAction => ({
  type: 'wheel',
  x,
  y: 0.5,
  deltaX: 0,
  deltaY,
})

test('turns of the wheel add up at one point in one direction, as far as one may go', () => {
  expect(mergeActions(wheel(500), wheel(500))).toEqual(wheel(1000))
  expect(mergeActions(wheel(1200), wheel(900))).toBeUndefined()
  expect(mergeKey(wheel(1))).toBe(mergeKey(wheel(7)))
  expect(mergeKey(wheel(1))).not.toBe(mergeKey(wheel(-1)))
  expect(mergeKey(wheel(1))).not.toBe(mergeKey(wheel(1, 0.4)))
})

test('Shift turns the wheel sideways; lines and pages become pixels', () => {
  const surface = { width: 640, height: 400 }
  const turn = (deltaY: number, deltaMode: number, shiftKey = false) =>
    wheelPixels({ deltaX: 0, deltaY, deltaMode, shiftKey }, surface)
  expect(turn(3, 1)).toEqual({ x: 0, y: 48 })
  expect(turn(3, 1, true)).toEqual({ x: 48, y: 0 })
  expect(turn(-1, 2)).toEqual({ x: 0, y: -400 })
})

test('an input for a page that is gone is worth a word only while that page is shown', () => {
  const gone = '页面已变化，请等待新画面后操作'
  const key: PageInputAction = { type: 'text', text: 'a' }
  const hover: PageInputAction = { type: 'move', x: 0, y: 0 }
  expect(classifyInputError(gone, key, 'a', 'a')).toBe('page_changed')
  expect(classifyInputError(gone, key, 'a', 'b')).toBe('ignore')
  expect(classifyInputError(gone, hover, 'a', 'a')).toBe('ignore')
  expect(classifyInputError('不行', hover, 'a', 'b')).toBe('error')
})

test('zooms in steps, also from between them', () => {
  expect([zoomStep(1.3, 1), zoomStep(1.3, -1), zoomStep(2, 1), zoomStep(1, -1)]).toEqual([
    1.5, 1.25, 2, 1,
  ])
})
