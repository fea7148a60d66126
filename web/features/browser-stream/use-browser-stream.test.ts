import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope, nextTick, ref } from 'vue'
import { answered, fakeNetwork, type SentRequest } from '@/web/core/api/fake-network'
import { FakeSocket } from '@/web/core/api/fake-socket'
import { browserAsleepText } from '@/web/model/browsers/page-input'
import { useBrowserStream } from './use-browser-stream'

let requests: SentRequest[] = []
let offer: object = { relay: true }
const reports = () =>
  requests.filter(({ path }) => path.endsWith('/report')).map(({ body }) => body)
const last = () => FakeSocket.last()
const wait = (ms: number) => vi.advanceTimersByTimeAsync(ms)
let visibility: DocumentVisibilityState = 'visible'
function show(state: DocumentVisibilityState) {
  visibility = state
  document.dispatchEvent(new Event('visibilitychange'))
}

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('WebSocket', FakeSocket)
  vi.spyOn(document, 'visibilityState', 'get').mockImplementation(() => visibility)
  FakeSocket.all = []
  requests = []
  offer = { relay: true }
  visibility = 'visible'
  fakeNetwork((request) => {
    requests.push(request)
    return answered(offer)
  })
})
const scope = { stop: () => {} }
afterEach(() => {
  scope.stop()
  vi.useRealTimers()
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

async function open() {
  const wakeKey = ref(0)
  const received: unknown[] = []
  const owner = effectScope()
  scope.stop = () => owner.stop()
  const stream = owner.run(() =>
    useBrowserStream({
      mode: 'page',
      endpoint: () => '/api/apply/tasks/a/browser',
      token: () => 'login',
      wakeKey: () => wakeKey.value,
      begin: () => {},
      receive: (data) => received.push(data),
    }),
  )!
  void stream.connect()
  await wait(0)
  return { stream, wakeKey, received }
}

test('waits longer after each failure, tells from the sixth on, and begins anew after a picture', async () => {
  const { stream } = await open()
  expect(last().address).toBe('ws://localhost:3000/api/apply/tasks/a/browser/page?token=login')
  for (const [i, pause] of [1000, 2000, 4000, 8000, 10_000, 10_000].entries()) {
    const before = FakeSocket.all.length
    last().end(1006)
    expect(stream.alert.value).toBe(i < 5 ? '' : '连接暂不可用，仍在重试。也可点击重新连接。')
    await wait(pause - 1)
    expect(FakeSocket.all).toHaveLength(before)
    await wait(1)
    expect(FakeSocket.all).toHaveLength(before + 1)
  }
  expect(last().address).toContain('&auto=1')
  expect(requests.at(-1)?.body).toEqual({ mode: 'page', auto: true })
  stream.arrived()
  expect(stream.health.value).toBe('ready')
  last().end(1006)
  expect(stream.health.value).toBe('disconnected')
  await wait(1000)
  expect(FakeSocket.all).toHaveLength(8)
  expect(reports()).toEqual([])
})

test('the login stays out of the address where the server gives out tickets', async () => {
  offer = { relay: true, ticket: 'once' }
  await open()
  expect(last().address).toMatch(/\?token=once$/)
})

test('a restarted server is asked again after 300 ms, and the user hears nothing of it', async () => {
  const { stream } = await open()
  stream.arrived()
  last().end(1012)
  expect([stream.isRestarting.value, stream.isReconnecting.value]).toEqual([true, false])
  await wait(299)
  expect(FakeSocket.all).toHaveLength(1)
  await wait(1)
  expect(FakeSocket.all).toHaveLength(2)
  await wait(5000)
  expect(stream.isRestarting.value).toBe(false)
})

test('a direct way is used only with wss, given up after 8 s of silence, and told of', async () => {
  offer = { url: 'ws://box.example/page', relay: true }
  const { stream } = await open()
  expect(last().address).toContain('localhost')

  offer = { url: 'wss://box.example/page' }
  void stream.connect()
  await wait(0)
  expect(FakeSocket.all[0]?.closedWith).toEqual([1000, 'reconnect'])
  expect(last().address).toBe('wss://box.example/page')
  await wait(8000)
  expect(reports()).toEqual([
    { mode: 'page', outcome: 'failed', stage: 'silent', code: 1005, ms: 8000, attempt: 0 },
  ])
  await wait(1000)
  last().hear({ t: 'heartbeat' })
  await wait(9000)
  expect(reports().slice(1)).toEqual([{ mode: 'page', outcome: 'connected', ms: 0, attempt: 1 }])
})

test('a sleeping browser stays asleep until the user comes back or goes on', async () => {
  const { stream, wakeKey } = await open()
  const fallAsleep = () => {
    last().hear({ t: 'closed', message: browserAsleepText, final: true })
    last().end(1000)
  }
  fallAsleep()
  expect(stream.health.value).toBe('paused')
  show('hidden')
  await wait(60_000)
  expect(FakeSocket.all).toHaveLength(1)
  show('visible')
  await wait(0)
  expect([FakeSocket.all.length, stream.isWaking.value]).toEqual([2, true])
  expect(last().address).not.toContain('auto')

  fallAsleep()
  wakeKey.value++
  await wait(0)
  expect(FakeSocket.all).toHaveLength(3)
  stream.arrived()
  await nextTick()
  expect(stream.isWaking.value).toBe(false)
  wakeKey.value++
  await wait(0)
  expect(FakeSocket.all).toHaveLength(3)
})

test('only a connection with a heartbeat can lose it, and only while it is watched', async () => {
  const { stream } = await open()
  stream.arrived()
  await wait(60_000)
  expect(FakeSocket.all).toHaveLength(1)
  last().hear({ t: 'heartbeat' })
  show('hidden')
  await wait(60_000)
  expect(FakeSocket.all).toHaveLength(1)
  show('visible')
  await wait(5000)
  expect(FakeSocket.all).toHaveLength(2)
})

test('inputs are answered by number, in any order; a broken line answers none', async () => {
  const { stream, received } = await open()
  const ask = () => stream.ask((seq) => ({ seq }), 8000)
  const [first, second, third, fourth] = [ask(), ask(), ask(), ask()]
  expect(last().sent).toEqual([1, 2, 3, 4].map((seq) => ({ seq })))
  last().hear({ t: 'result', seq: 2, ok: false })
  last().hear({ t: 'result', seq: 1, ok: true, applied: true })
  expect(await first).toEqual({ ok: true, applied: true })
  expect(await second).toEqual({ ok: false, message: '操作未完成' })
  last().hear({ t: 'state' })
  expect(received).toEqual([{ t: 'state' }])
  await wait(8000)
  expect(await third).toEqual({ ok: false, message: '操作超时，请重试。' })
  await fourth
  const fifth = ask()
  last().end(1006)
  expect(await fifth).toBeNull()
  expect(await ask()).toBeNull()
})

test('a view that is gone opens nothing', async () => {
  const { stream } = await open()
  void stream.connect()
  scope.stop()
  await wait(20_000)
  expect(FakeSocket.all).toHaveLength(1)
})

test.each([
  ['a page of a gateway', () => new Response('<html>', { status: 502 }), true],
  ['a refusal', () => Response.json({ success: false, message: '忙' }, { status: 503 }), false],
])('%s is no answer to build on', async (_, answer, isNetwork) => {
  fakeNetwork((request) => {
    requests.push(request)
    return request.path.endsWith('/report') ? answered() : answer()
  })
  await open()
  const failed = { mode: 'page', outcome: 'failed', stage: 'request', ms: 0, attempt: 0 }
  expect(reports()).toEqual(isNetwork ? [failed] : [])
  expect(FakeSocket.all).toHaveLength(0)
})
