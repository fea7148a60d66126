import { expect, test } from 'vitest'
import { z } from 'zod'
import { answerCalls, answerOver, callsThrough, requestOver } from './calls'
import type { CallMap, MessageLine } from './calls'

const sums = {
  add: { input: z.object({ a: z.number(), b: z.number() }), output: z.number() },
  hang: { input: z.void(), output: z.void() },
} satisfies CallMap

function lines() {
  const { port1, port2 } = new MessageChannel()
  const closers: (() => void)[] = []
  const end = (port: typeof port1): MessageLine => ({
    post: (message) => port.postMessage(message),
    onMessage: (listener) => port.addEventListener('message', (event) => listener(event.data)),
    onClose: (listener) => closers.push(listener),
  })
  port1.start()
  port2.start()
  const close = () => {
    port1.close()
    for (const listener of closers) listener()
  }
  return { asking: end(port1), answering: end(port2), close }
}

function connected() {
  const { asking, answering, close } = lines()
  const answers = answerCalls(sums, {
    add: ({ a, b }) => {
      if (b === 0) throw new Error('加数不能为零')
      return a + b
    },
    hang: () => new Promise<void>(() => {}),
  })
  answerOver(answering, answers)
  return { calls: callsThrough(sums, requestOver(asking)), close }
}

test('answers come back to their own calls, errors with their text', async () => {
  const { calls, close } = connected()
  expect(await Promise.all([calls.add({ a: 1, b: 2 }), calls.add({ a: 5, b: 5 })])).toEqual([3, 10])
  await expect(calls.add({ a: 1, b: 0 })).rejects.toThrow('加数不能为零')
  await expect(calls.add({ a: 'x' as never, b: 1 })).rejects.toThrow()
  close()
})

test('a closed line fails the calls that wait and those that follow', async () => {
  const { calls, close } = connected()
  const waiting = calls.hang()
  close()
  await expect(waiting).rejects.toThrow('连接已断开')
  await expect(calls.add({ a: 1, b: 2 })).rejects.toThrow('连接已断开')
})
