import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createExperimentRuntime } from './experiment-runtime'

const rollout = (change: object = {}) => ({
  mode: 'adopt',
  treatmentPercent: 10,
  controlArm: 'a',
  treatmentArm: 'b',
  updatedAt: null,
  ...change,
})
let answer: () => Promise<Response>
const load = vi.fn<typeof fetch>(() => answer())

beforeEach(() => {
  vi.useFakeTimers()
  localStorage.clear()
  load.mockClear()
  vi.stubGlobal('fetch', load)
  answer = async () => Response.json({ result: { experiments: { x: rollout() } } })
})
afterEach(() => vi.useRealTimers())

const variant = (runtime: ReturnType<typeof createExperimentRuntime>) =>
  runtime.experimentVariantFor('x', 'device', 'a', 'b', () => 'a')

test('callers share one load, and the word holds for 15 seconds and over a reload', async () => {
  const runtime = createExperimentRuntime()
  expect(variant(runtime)).toEqual({ variant: 'a', trackExposure: true, entry: null })
  await Promise.all([runtime.loadExperimentRuntime(), runtime.waitForExperimentRuntime()])
  await runtime.loadExperimentRuntime()
  expect(load).toHaveBeenCalledOnce()
  expect(variant(runtime)).toMatchObject({ variant: 'b', trackExposure: false })
  vi.advanceTimersByTime(15_000)
  await runtime.loadExperimentRuntime()
  expect(load).toHaveBeenCalledTimes(2)
  expect(variant(createExperimentRuntime()).variant).toBe('b')
})

test('nobody waits longer than asked', async () => {
  answer = () => new Promise(() => {})
  const runtime = createExperimentRuntime()
  expect(await runtime.waitForExperimentRuntime(0)).toEqual({})
  expect(load).toHaveBeenCalledOnce()
  const waiting = runtime.waitForExperimentRuntime()
  await vi.advanceTimersByTimeAsync(250)
  expect(await waiting).toEqual({})
})

test.each([
  ['an error status', async () => new Response('', { status: 503 })],
  [
    'an invalid share',
    async () => Response.json({ experiments: { x: rollout({ treatmentPercent: 101 }) } }),
  ],
  ['a dead line', () => Promise.reject(new TypeError('Failed to fetch'))],
])('%s changes nothing', async (_what, reply) => {
  const runtime = createExperimentRuntime()
  await runtime.loadExperimentRuntime()
  answer = reply
  expect(await runtime.loadExperimentRuntime(true)).toHaveProperty('x')
})
