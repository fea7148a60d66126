import { expect, test } from 'vitest'
import { forwardedKey, isLeftToField, mergeBrowserActions, mergeKey, thinPath } from './input-rules'

const path = (length: number) => Array.from({ length }, (_, t) => ({ x: t, y: 0, t }))
const gestureId = 'a'

test('a long path keeps its ends and at most 120 points', () => {
  for (const length of [1, 120, 121, 240, 1000]) {
    const thinned = thinPath(path(length))
    expect(thinned.length).toBeLessThanOrEqual(120)
    expect([thinned[0]?.t, thinned.at(-1)?.t]).toEqual([0, length - 1])
  }
})

test('waiting actions of one kind become one, all others stay apart', () => {
  const turn = { type: 'frameWheel', id: 3, pixelToken: 'p', x: 1, y: 1 } as const
  const merged = mergeBrowserActions(
    { ...turn, deltaX: 10, deltaY: 1500 },
    { ...turn, x: 5, deltaX: -4, deltaY: 900 },
  )
  expect(merged).toEqual({ ...turn, x: 5, deltaX: 6, deltaY: 2000 })

  const move = (from: number, to: number) =>
    ({ type: 'pointer', phase: 'move', gestureId, points: path(to).slice(from) }) as const
  expect(mergeBrowserActions(move(0, 2), move(2, 4))).toEqual(move(0, 4))
  expect(mergeKey(move(0, 1))).toBe(mergeKey(move(1, 2)))

  const typed = { type: 'input', id: 1, value: 'a' } as const
  expect(mergeKey(typed)).not.toBe(mergeKey({ ...typed, id: 2 }))
  expect(mergeKey(typed)).not.toBe(mergeKey({ type: 'scroll', id: 1, x: 0, y: 0 }))
  for (const action of [
    { type: 'click', id: 1 },
    { type: 'check', id: 1, checked: true },
    { type: 'pointer', phase: 'up', gestureId },
  ] as const) {
    expect(mergeKey(action)).toBeUndefined()
  }
})

test.each([
  ['<input>', 'Enter', {}, 'Enter'],
  ['<input>', 'Tab', { shiftKey: true }, 'Shift+Tab'],
  ['<input>', 'ArrowDown', { shiftKey: true }, undefined],
  ['<input>', 'Escape', { ctrlKey: true }, undefined],
  ['<input>', 'a', {}, undefined],
  ['<input type=radio>', 'ArrowDown', {}, undefined],
  // A list moves by itself, and a longer text has lines.
  ['<select></select>', 'ArrowDown', {}, undefined],
  ['<textarea></textarea>', 'Enter', {}, undefined],
  ['<textarea></textarea>', 'Escape', {}, 'Escape'],
])('in %s %s %o is sent as %s', (html, key, modifiers, expected) => {
  document.body.innerHTML = html
  const field = document.body.firstElementChild as HTMLInputElement
  expect(forwardedKey(new KeyboardEvent('keydown', { key, ...modifiers }), field)).toBe(expected)
})

test('what becomes of a seen field is sent in place of the click on its label', () => {
  document.body.innerHTML = `
    <label id="seen"><input type="checkbox"><b>1</b></label>
    <label id="hidden"><input type="checkbox" style="opacity: 0"><b>2</b></label>
    <label id="link"><input type="checkbox"><a href="/terms"><b>3</b></a></label>
    <label id="text"><input><b>4</b></label>`
  for (const field of document.querySelectorAll('input')) {
    field.getBoundingClientRect = () => new DOMRect(0, 0, 9, 9)
  }
  const isLeft = (selector: string) => isLeftToField(document.querySelector(selector))
  expect(['#seen b', '#hidden b', '#link b', '#seen input', '#text input'].map(isLeft)).toEqual([
    true,
    false,
    false,
    true,
    false,
  ])
})
