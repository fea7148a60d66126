import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { ApiError } from '@/web/core/api/api-error'
import type { RecommendationEvent } from '@/web/model/jobs/recommendation'
import {
  createRecommendationEventQueue,
  type Identity,
  type RecommendationQueueParts,
} from './recommendation-queue'

const seen = (jobId: number): RecommendationEvent => ({
  runId: 'run',
  jobId,
  position: 0,
  order: 'recommended',
  event: 'impression',
})
const rejected = (status: number) => new ApiError('不行', { kind: 'http', status })

let user: Identity | null
let isOnline: boolean
const send = vi.fn<RecommendationQueueParts['send']>()
const onDrop = vi.fn<RecommendationQueueParts['onDrop']>()
const open = () =>
  createRecommendationEventQueue({ identity: () => user, canSend: () => isOnline, send, onDrop })

beforeEach(() => {
  vi.useFakeTimers()
  user = { uid: 7, token: 'mine' }
  isOnline = true
  send.mockReset().mockResolvedValue()
  onDrop.mockReset()
})
afterEach(() => vi.useRealTimers())

it('sends an event once within five minutes, then again', async () => {
  const queue = open()
  queue.enqueue(seen(1))
  queue.enqueue(seen(1))
  await vi.advanceTimersByTimeAsync(299_000)
  queue.enqueue(seen(1))
  expect(send).toHaveBeenCalledTimes(1)
  await vi.advanceTimersByTimeAsync(1_000)
  queue.enqueue(seen(1))
  expect(send).toHaveBeenCalledTimes(2)
})

it('tries six times with growing pauses, then gives up', async () => {
  send.mockRejectedValue(rejected(503))
  const queue = open()
  queue.enqueue(seen(1))
  const counts: number[] = []
  for (const pause of [500, 1500, 4000, 10_000, 30_000]) {
    await vi.advanceTimersByTimeAsync(pause - 1)
    counts.push(send.mock.calls.length)
    await vi.advanceTimersByTimeAsync(1)
  }
  expect(counts).toEqual([1, 2, 3, 4, 5])
  expect(onDrop.mock.calls).toEqual([[seen(1), 'attempts_exhausted', 6]])
  expect(queue.pendingCount()).toBe(0)
})

it.each([
  [400, 'dropped'],
  [401, 'dropped'],
  [408, 'kept'],
  [429, 'kept'],
])('after status %i the event is %s', async (status, outcome) => {
  send.mockRejectedValueOnce(rejected(status))
  const queue = open()
  queue.enqueue(seen(1))
  await vi.advanceTimersByTimeAsync(0)
  expect(queue.pendingCount()).toBe(outcome === 'kept' ? 1 : 0)
  expect(onDrop).toHaveBeenCalledTimes(outcome === 'kept' ? 0 : 1)
})

it('keeps what happens offline for five minutes, and sends it four at a time', async () => {
  isOnline = false
  const queue = open()
  for (let id = 1; id <= 6; id++) queue.enqueue(seen(id))
  await vi.advanceTimersByTimeAsync(200_000)
  expect(send).not.toHaveBeenCalled()

  isOnline = true
  let confirm = () => {}
  send.mockImplementation(() => new Promise((done) => (confirm = done)))
  queue.flush({ force: true })
  expect(send).toHaveBeenCalledTimes(4)
  confirm()
  await vi.advanceTimersByTimeAsync(0)
  expect(send).toHaveBeenCalledTimes(5)

  await vi.advanceTimersByTimeAsync(100_000)
  expect(queue.pendingCount()).toBe(0)
  expect(onDrop.mock.calls.map(([, reason]) => reason)).toEqual(Array(5).fill('expired'))
})

it('does not wait out a pause when it is told to send', async () => {
  send.mockRejectedValueOnce(rejected(503))
  const queue = open()
  queue.enqueue(seen(1))
  await vi.advanceTimersByTimeAsync(100)
  queue.flush()
  expect(send).toHaveBeenCalledTimes(1)
  queue.flush({ force: true })
  expect(send).toHaveBeenCalledTimes(2)
})

it('never reports under another login', async () => {
  let confirm = () => {}
  send.mockImplementationOnce(() => new Promise((done) => (confirm = done)))
  const queue = open()
  queue.enqueue(seen(1))
  user = { uid: 8, token: 'other' }
  queue.enqueue(seen(1))
  expect(onDrop.mock.calls).toEqual([[seen(1), 'identity_changed', 1]])
  expect(send.mock.calls.map(([, { uid }]) => uid)).toEqual([7, 8])
  confirm()
  await vi.advanceTimersByTimeAsync(0)

  user = null
  queue.enqueue(seen(2))
  expect(onDrop).toHaveBeenLastCalledWith(seen(2), 'identity_changed', 0)
})

it('drops the oldest of more than 500', () => {
  isOnline = false
  const queue = open()
  for (let id = 1; id <= 501; id++) queue.enqueue(seen(id))
  expect(queue.pendingCount()).toBe(500)
  expect(onDrop.mock.calls).toEqual([[seen(1), 'queue_full', 0]])
})
