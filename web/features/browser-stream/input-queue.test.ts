import { expect, test } from 'vitest'
import { createBrowserInputQueue } from './input-queue'

const turn = () => new Promise((resolve) => setTimeout(resolve))

/** A queue of numbers whose inputs stay on their way until `finish`. */
function open(concurrency: number) {
  const sent: number[] = []
  const ends: (() => void)[] = []
  const queue = createBrowserInputQueue<number>(
    (value) => {
      sent.push(value)
      return new Promise<void>((resolve) => ends.push(resolve))
    },
    (last, next) => (last + next > 2000 ? undefined : last + next),
    concurrency,
  )
  const finish = async () => {
    ends.shift()?.()
    await turn()
  }
  return { queue, sent, finish }
}

test('only what waits takes in the next of its kind, within bounds', async () => {
  const { queue, sent, finish } = open(2)
  for (const delta of [1, 2, 1200, 900, 500]) queue.enqueue(delta, 'wheel')
  queue.enqueue(7, 'other')
  expect(sent).toEqual([])
  await turn()
  expect(sent).toEqual([1, 2])
  await finish()
  await finish()
  await finish()
  expect(sent).toEqual([1, 2, 1200, 1400, 7])
})

test('a full queue refuses a press, yet takes its release; a failed input holds nothing up', async () => {
  const { queue, sent, finish } = open(1)
  for (let i = 0; i < 41; i++) expect(queue.enqueue(i)).toBe(true)
  expect(queue.enqueue(98)).toBe(false)
  expect(queue.enqueue(99, undefined, true)).toBe(true)
  expect(queue.size()).toBe(42)
  while (queue.size()) await finish()
  expect(sent.slice(-2)).toEqual([40, 99])

  const answers: string[] = []
  const failing = createBrowserInputQueue((text: string) => {
    answers.push(text)
    throw new Error(text)
  })
  failing.enqueue('a')
  failing.enqueue('b')
  await turn()
  expect(answers).toEqual(['a', 'b'])
})
