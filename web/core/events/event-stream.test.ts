import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createEventStream } from './event-stream'
import { openLine } from './line'

class FakeSource extends EventTarget {
  static readonly OPEN = 1
  static readonly CLOSED = 2
  readyState = 0
  constructor(readonly address: string) {
    super()
  }
  close() {
    this.readyState = FakeSource.CLOSED
  }
  open() {
    this.readyState = FakeSource.OPEN
    this.dispatchEvent(new Event('open'))
  }
  refuse() {
    this.close()
    this.dispatchEvent(new Event('error'))
  }
  say(data: unknown) {
    const text = typeof data === 'string' ? data : JSON.stringify(data)
    this.dispatchEvent(new MessageEvent('message', { data: text }))
  }
}

let sources: FakeSource[]
let stream: ReturnType<typeof createEventStream>
const newest = () => sources.at(-1)!
const update = (channel: string) => ({ channel, event: 'REVIEW_UPDATE', payload: { taskId: 1 } })

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('EventSource', FakeSource)
  localStorage.setItem('token', 'a b')
  sources = []
  stream = createEventStream((token, events) =>
    openLine(token, events, (address) => {
      sources.push(new FakeSource(address))
      return newest() as unknown as EventSource
    }),
  )
})
afterEach(() => {
  stream.dispose()
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

it('hands a message to everyone who asked for it, whatever one of them does', () => {
  vi.spyOn(console, 'error').mockReturnValue()
  const heard: string[] = []
  const note = (name: string) => () => void heard.push(name)
  stream.subscribe('apply:12', 'REVIEW_UPDATE', () => {
    throw new Error('broken listener')
  })
  stream.subscribe('apply:12', 'REVIEW_UPDATE', note('event'))
  stream.subscribe('apply:12', 'task.update', note('other event'))
  stream.subscribeChannel('apply:12', note('channel'))
  stream.subscribeWildcard('apply:*', 'REVIEW_UPDATE', note('wildcard'))
  stream.subscribeWildcard('apply*', 'REVIEW_UPDATE', note('no colon'))
  stream.subscribeWildcard('app:*', 'REVIEW_UPDATE', note('other prefix'))
  const leave = stream.subscribeChannel('apply:12', note('left'))
  leave()
  leave()
  stream.on('message', (value) => void heard.push(String(value)))

  expect(sources.map(({ address }) => address)).toEqual(['/api/sse?token=a+b'])
  newest().open()
  newest().say(update('apply:12'))
  newest().say('ping')
  expect(heard).toEqual(['event', 'channel', 'wildcard', 'ping'])
  expect(stream.lastEventAt('apply:12')).toBe(Date.now())

  newest().say({ channel: 'apply:12', event: 'task.update' })
  expect(heard.slice(4)).toEqual(['other event', 'channel'])
})

it('comes back with growing pauses and keeps its subscriptions', async () => {
  const listener = vi.fn<() => void>()
  stream.subscribe('notice', 'REVIEW_UPDATE', listener)
  const first = stream.connect()
  newest().refuse()
  await expect(first).rejects.toThrow('实时连接已关闭')

  for (const pause of [1_000, 2_000, 4_000]) {
    const before = sources.length
    vi.advanceTimersByTime(pause - 1)
    expect(sources).toHaveLength(before)
    vi.advanceTimersByTime(1)
    expect(sources).toHaveLength(before + 1)
    newest().refuse()
  }
  vi.advanceTimersByTime(8_000)
  newest().open()
  expect(stream.isConnected()).toBe(true)
  newest().say(update('notice'))
  expect(listener).toHaveBeenCalledTimes(1)

  // A success starts the pauses anew.
  newest().refuse()
  vi.advanceTimersByTime(1_000)
  expect(sources).toHaveLength(6)
})

it('moves to a new login, and stays closed once signed out', async () => {
  const listener = vi.fn<() => void>()
  stream.subscribe('notice', 'REVIEW_UPDATE', listener)
  const [old] = sources as [FakeSource]
  old.open()
  old.say(update('notice'))

  localStorage.setItem('token', 'new')
  stream.followLogin()
  expect(old.readyState).toBe(FakeSource.CLOSED)
  expect(newest().address).toBe('/api/sse?token=new')
  expect(stream.lastEventAt('notice')).toBe(0)
  old.say(update('notice'))
  newest().open()
  newest().say(update('notice'))
  expect(listener).toHaveBeenCalledTimes(2)

  localStorage.removeItem('token')
  stream.followLogin()
  await expect(stream.connect()).rejects.toThrow()
  vi.advanceTimersByTime(60_000)
  expect(sources).toHaveLength(2)
  expect(newest().readyState).toBe(FakeSource.CLOSED)
})
