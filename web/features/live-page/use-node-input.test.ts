import { flushPromises } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope, ref } from 'vue'
import type { BrowserStream } from '@/web/features/browser-stream'
import type { DomStreamRequest } from '@/web/model/browsers/dom-stream'
import { useNodeInput } from './use-node-input'

let scope = effectScope()
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  scope = effectScope()
})
afterEach(() => {
  scope.stop()
  vi.useRealTimers()
})

function open() {
  let number = 0
  const alert = ref('')
  const sent: DomStreamRequest[] = []
  const answers: ((outcome: object | null) => void)[] = []
  const stream = {
    alert,
    nextNumber: () => (number += 1),
    whileConnected: () => () => true,
    send: (request: DomStreamRequest) => sent.push(request),
    ask(write: (seq: number) => object) {
      sent.push(write(0) as DomStreamRequest)
      return new Promise((resolve) => answers.push(resolve))
    },
  } as unknown as BrowserStream
  const input = scope.run(() =>
    useNodeInput({
      stream,
      pageToken: () => 'p1',
      isInteractive: () => true,
      interacted: () => {},
      failed: () => {},
    }),
  )!
  return {
    input,
    alert,
    sent,
    answer: async (outcome: object = { ok: true }) => {
      answers.shift()?.(outcome)
      await flushPromises()
    },
  }
}

test('a burst of scrolling leaves once, and before what is clicked then', async () => {
  const { input, sent, answer } = open()
  input.scroll({ type: 'scroll', id: 1, x: 0, y: 10 })
  input.scroll({ type: 'scroll', id: 1, x: 0, y: 90 })
  input.sendBrowserAction({ type: 'click', id: 5 })
  await flushPromises()
  await answer()
  await answer()
  vi.advanceTimersByTime(100)
  await flushPromises()
  expect(sent.map(({ action }) => action)).toEqual([
    { type: 'scroll', id: 1, x: 0, y: 90 },
    { type: 'click', id: 5 },
  ])
})

test('typing on its way becomes one, and what the page tells of an older state is out of date', async () => {
  const { input, sent, answer } = open()
  for (const value of ['a', 'ab', 'abc']) input.sendBrowserAction({ type: 'input', id: 7, value })
  await flushPromises()
  const { clientId, seq } = sent[0]!
  expect(input.isOutdated('value', 7, clientId, seq)).toBe(true)
  expect(input.isOutdated('value', 8, clientId, seq)).toBe(false)
  expect(input.isOutdated('value', 7, 'somebody else', seq)).toBe(false)
  expect(input.isNewest(clientId, seq)).toBe(false)
  await answer()
  expect(sent.map(({ action }) => 'value' in action && action.value)).toEqual(['a', 'abc'])
  expect(input.isNewest(clientId, sent[1]!.seq)).toBe(true)
  expect(input.isOutdated('value', 7, clientId, sent[1]!.seq)).toBe(false)
})

test('a failure is told until something that came later works', async () => {
  const { input, alert, answer } = open()
  input.sendBrowserAction({ type: 'click', id: 1 })
  await flushPromises()
  input.tell('此控件请切换网页或桌面模式操作。')
  await answer()
  expect(alert.value).not.toBe('')
  input.sendBrowserAction({ type: 'click', id: 1 })
  await flushPromises()
  await answer()
  expect(alert.value).toBe('')
  for (let id = 1; id < 60; id++) input.sendBrowserAction({ type: 'click', id })
  expect(alert.value).toBe('操作过于密集，请稍候重试。')
})

test('what still waits as the view is left goes its way', async () => {
  const { input, sent } = open()
  for (const value of ['3', '35', '3585']) input.sendBrowserAction({ type: 'input', id: 7, value })
  await flushPromises()
  expect(sent).toHaveLength(1)
  input.sendWaiting()
  expect(sent.map(({ action }) => 'value' in action && action.value)).toEqual(['3', '3585'])
})
