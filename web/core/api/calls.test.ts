import { expect, it, vi } from 'vitest'
import { z } from 'zod'
import type { CallTable } from '@/web/model/calls/call'
import { DateTime, QueryPositiveInt } from '@/web/model/field-types'
import { apiOf } from './calls'
import { answered } from './fake-network'

const reportApi = apiOf({
  list: {
    method: 'GET',
    path: '/reports',
    query: z.object({ page: QueryPositiveInt.default(1), tags: z.array(z.string()).optional() }),
    result: z.array(z.object({ at: DateTime })),
  },
  rename: { method: 'PUT', path: '/reports/:id/name', body: z.object({ name: z.string() }) },
  upload: {
    method: 'POST',
    path: '/reports/file',
    form: z.object({ file: z.file(), page: QueryPositiveInt }),
  },
  create: { method: 'POST', path: '/reports', once: true, body: z.object({ name: z.string() }) },
  remove: { method: 'DELETE', path: '/reports/:id' },
  download: { method: 'GET', path: '/reports/:id/file', bytes: true },
} satisfies CallTable)

const network = vi.spyOn(globalThis, 'fetch')
const sent = () => network.mock.calls.at(-1)?.[0] as Request

it('writes a call as its table says and answers the checked result', async () => {
  network.mockResolvedValueOnce(answered([{ at: '2026-11-12T09:00:00+08:00' }]))
  const [report] = await reportApi.list({ query: { tags: ['a', 'b'] } })
  expect(report?.at).toEqual(new Date('2026-11-12T01:00:00Z'))
  expect(new URL(sent().url).search).toBe('?tags=a&tags=b')

  network.mockResolvedValueOnce(answered('nobody reads this'))
  expect(await reportApi.rename({ id: '../7', body: { name: '秋招' } })).toBeUndefined()
  expect(new URL(sent().url).pathname).toBe('/api/reports/..%2F7/name')
  expect(await sent().json()).toEqual({ name: '秋招' })
})

it('sends files as a form and answers bytes as they are', async () => {
  network.mockResolvedValueOnce(answered())
  await reportApi.upload({ form: { file: new File(['%PDF'], 'cv.pdf'), page: 2 } })
  const form = await sent().formData()
  expect(form.get('file')).toMatchObject({ name: 'cv.pdf', size: 4 })
  expect(form.get('page')).toBe('2')

  network.mockResolvedValueOnce(
    new Response('%PDF', { headers: { 'Content-Type': 'application/pdf' } }),
  )
  expect(await (await reportApi.download({ id: 7 })).text()).toBe('%PDF')
})

it('names again what was asked without an answer, and nothing else', async () => {
  const keys: (string | null)[] = []
  async function create(name: string, answer: Promise<Response>) {
    network.mockReturnValueOnce(answer)
    await reportApi.create({ body: { name } }).catch(() => {})
    keys.push(sent().headers.get('Idempotency-Key'))
  }
  const lost = () => Promise.reject(new TypeError('lost'))
  const done = () => Promise.resolve(answered())
  await create('秋招', lost())
  await create('秋招', lost())
  await create('实习', done())
  await create('秋招', done())
  await create('秋招', lost())
  network.mockResolvedValueOnce(answered())
  await reportApi.remove({ id: 7 })
  await create('秋招', done())
  const [first, again, other, third, next, afresh] = keys
  expect([again, third]).toEqual([first, first])
  expect(new Set([first, other, next, afresh]).size).toBe(4)
})

it('names it again after a reload, for some minutes and the same login', async () => {
  vi.useFakeTimers()
  async function askAnew(answer: Promise<Response>) {
    vi.resetModules()
    const page = await import('./calls')
    network.mockReturnValueOnce(answer)
    const table = { add: { method: 'POST', path: '/notes', once: true } } satisfies CallTable
    await page
      .apiOf(table)
      .add()
      .catch(() => {})
    return sent().headers.get('Idempotency-Key')
  }
  const never = () => new Promise<Response>(() => {})
  const lost = () => Promise.reject(new TypeError('lost'))
  void askAnew(never())
  await vi.waitFor(() => expect(sent().url).toContain('/notes'))
  const first = sent().headers.get('Idempotency-Key')
  expect(await askAnew(lost())).toBe(first)
  localStorage.setItem('token', 'of another account')
  const others = await askAnew(lost())
  expect(others).not.toBe(first)
  vi.advanceTimersByTime(10 * 60_000)
  expect(await askAnew(lost())).not.toBe(others)
  localStorage.clear()
  vi.useRealTimers()
})
