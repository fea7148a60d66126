import { expect, it, vi } from 'vitest'
import { AwaitedPress } from './awaited-press'

/** What the documents ask for, and whether an agent goes on once they have come. */
it.each([
  ['登录', '', ['secret', 'secret'], false],
  ['登录', '', ['secret', ''], true],
  // The agent has named it: a wrong password brings the same page, and the first step of a login the next.
  ['登录', '登录', ['secret', 'secret'], false],
  ['下一步', '下一步', ['', 'secret'], true],
])('after a press on %s, with %s left to its user, at %j: %s', (pressed, named, shown, goesOn) => {
  vi.useFakeTimers()
  const awaited = new AwaitedPress()
  const listener = vi.fn<() => void>()
  const [before, after] = shown.map((one) => one === 'secret') as [boolean, boolean]
  awaited.noteDocument(before)
  if (named) awaited.expect(named)
  awaited.whenDone(listener)
  awaited.notePress(pressed)
  awaited.noteDocument(after)
  expect(listener).toHaveBeenCalledTimes(goesOn ? 1 : 0)
  vi.useRealTimers()
})

it('leaves the page to whoever has led on by themselves, as long as they are at it', () => {
  vi.useFakeTimers()
  const awaited = new AwaitedPress()
  const listener = vi.fn<() => void>()
  awaited.whenDone(listener)
  awaited.notePress('下一步')
  awaited.noteDocument(false)
  vi.advanceTimersByTime(2900)
  awaited.noteTouch(true)
  vi.advanceTimersByTime(19_000)
  awaited.noteTouch(false)
  awaited.notePress('保存并继续')
  awaited.noteDocument(false)
  vi.advanceTimersByTime(2900)
  expect(listener).not.toHaveBeenCalled()
  vi.advanceTimersByTime(200)
  expect(listener).toHaveBeenCalledExactlyOnceWith('保存并继续', false)
  vi.useRealTimers()
})
