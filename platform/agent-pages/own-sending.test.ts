import { expect, it, vi } from 'vitest'
import type { PageRequest } from '@/platform/chromium/page-access'
import { OwnSending } from './own-sending'

const asked = (method: string, path: string): PageRequest => ({
  method,
  url: `https://jobs.example${path}`,
  headers: '',
  body: '{}',
  isDocument: false,
  isForm: false,
  isAside: false,
})

it('takes no draft that a page keeps by itself for the application', async () => {
  vi.useFakeTimers()
  const sending = new OwnSending(async () => false)
  const looks = vi.fn<() => void>()
  sending.whenDone(looks)
  sending.noteKept(asked('PUT', '/applications/7'))
  sending.notePress(true)
  sending.noteRequest(asked('PUT', '/applications/7'))
  await vi.advanceTimersByTimeAsync(9000)
  expect(looks).not.toHaveBeenCalled()
  sending.noteRequest(asked('POST', '/applications/7'))
  await vi.advanceTimersByTimeAsync(9000)
  expect(looks).toHaveBeenCalledOnce()
  vi.useRealTimers()
})

it('leaves the page to its user while they answer what it has asked before it takes an application', async () => {
  vi.useFakeTimers()
  const sending = new OwnSending(async () => false)
  const looks = vi.fn<() => void>()
  sending.whenDone(looks)
  sending.notePress(true)
  sending.noteRequest(asked('POST', '/check'))
  await vi.advanceTimersByTimeAsync(2900)
  sending.noteTyping()
  await vi.advanceTimersByTimeAsync(9000)
  sending.notePress(true)
  sending.noteRequest(asked('POST', '/applications'))
  await vi.advanceTimersByTimeAsync(2900)
  expect(looks).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(9000)
  expect(looks).toHaveBeenCalledOnce()
  vi.useRealTimers()
})

it('waits with its user for as long as the page asks whether it is to send', async () => {
  vi.useFakeTimers()
  let isAsking = true
  const sending = new OwnSending(async () => isAsking)
  const looks = vi.fn<() => void>()
  sending.whenDone(looks)
  sending.notePress(true)
  sending.noteRequest(asked('POST', '/jiaoyan'))
  await vi.advanceTimersByTimeAsync(60_000)
  expect(looks).not.toHaveBeenCalled()
  isAsking = false
  await vi.advanceTimersByTimeAsync(3000)
  expect(looks).toHaveBeenCalledOnce()
  vi.useRealTimers()
})

it('tells once of what a page sends again and again, and later of what an agent was too early for', async () => {
  vi.useFakeTimers()
  const sending = new OwnSending(async () => false)
  const looks = vi.fn<() => void>(() => {
    // While an agent looks, nobody listens.
    sending.noteRequest(asked('POST', '/beat'))
    setTimeout(() => sending.whenDone(looks), 1000)
  })
  sending.whenDone(looks)
  sending.notePress(true)
  sending.noteRequest(asked('POST', '/jiaoyan'))
  await vi.advanceTimersByTimeAsync(9000)
  expect(looks).toHaveBeenCalledTimes(2)
  sending.noteRequest(asked('POST', '/beat'))
  await vi.advanceTimersByTimeAsync(9000)
  expect(looks).toHaveBeenCalledTimes(2)
  vi.useRealTimers()
})

it.each([
  ['after 15 s', 15_000, [[20_000, 1, false]]],
  // By then an agent has looked in vain, and does so again.
  [
    'after 90 s',
    90_000,
    [
      [70_000, 1, true],
      [95_000, 2, false],
    ],
  ],
  ['never', Infinity, [[200_000, 1, true]]],
] as const)('waits for a site that answers %s, as long as one may take', async (_, at, looks) => {
  vi.useFakeTimers()
  const sending = new OwnSending(async () => false)
  const seen: [number, boolean][] = []
  const look = () => {
    seen.push([performance.now(), sending.takeUnclear()])
    sending.whenDone(look)
  }
  sending.whenDone(look)
  sending.notePress(true)
  const whenAnswered = (listener: (isAnswer: boolean) => void) => {
    if (at < Infinity) setTimeout(() => listener(true), at)
  }
  sending.noteRequest({ ...asked('POST', '/applications'), whenAnswered })
  let now = 0
  for (const [until, count, isUnclear] of looks) {
    await vi.advanceTimersByTimeAsync(until - now)
    now = until
    expect([seen.length, seen.at(-1)?.[1]]).toEqual([count, isUnclear])
  }
  vi.useRealTimers()
})

it('asks nobody for another press while the page may still send what the first was for', async () => {
  vi.useFakeTimers()
  let hasRefused = false
  const sending = new OwnSending(
    async () => false,
    async () => hasRefused,
  )
  const looks = vi.fn<() => void>()
  sending.whenDone(looks)
  const after = async (ms: number) => {
    await vi.advanceTimersByTimeAsync(ms)
    return sending.isDue
  }
  sending.notePress(true)
  expect([await after(0), await after(15_000), await after(6000)]).toEqual([true, true, false])
  sending.notePress(true)
  hasRefused = true
  expect(await after(1500)).toBe(false)
  expect(looks).not.toHaveBeenCalled()

  hasRefused = false
  sending.notePress(true)
  await after(7000)
  // What is sent beside the page's work may be the application, too, by what it takes along.
  const beacon = { ...asked('POST', '/zp/3'), isAside: true, body: 'name=林一舟&school=江州大学' }
  sending.noteRequest({ ...beacon, body: encodeURI(beacon.body) }, ['林一舟', '江州大学'])
  expect([await after(2000), await after(2000)]).toEqual([true, false])
  expect(looks).toHaveBeenCalledOnce()
  vi.useRealTimers()
})
