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
