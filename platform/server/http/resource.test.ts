import { Hono } from 'hono'
import { expect, it } from 'vitest'
import { z } from 'zod'
import { testServer } from '@/platform/server/test-client'
import type { CallTable } from '@/web/model/calls/call'
import { Refusal, refusalResponse } from './envelope'
import { addResources, resource, type Resource } from './resource'

const calls = {
  one: { method: 'GET', path: '/things/:id', result: z.string() },
  newest: { method: 'GET', path: '/things/newest', open: true, result: z.number().nullable() },
  add: { method: 'POST', path: '/things', body: z.object({ title: z.string() }) },
} satisfies CallTable

function serve(...resources: Resource[]) {
  const server = testServer()
  const api = new Hono()
  api.onError((error) => refusalResponse(error instanceof Refusal ? error : new Refusal(500, '')))
  addResources(api, server, resources)
  const headers = { Authorization: `Bearer ${server.accounts.signIn(60001)}` }
  return { ...server, api, headers }
}

const things = resource(calls, ({ store }) => ({
  one: ({ id }) => id,
  newest: ({ uid }) => uid,
  add({ uid, body }) {
    store.positions.put({ uid, ...body, companyName: '', subStatus: 'SAVED' })
    if (body.title === '') throw new Refusal(422, '请填写名称')
  },
}))

it('asks for a login unless the call is open, and tells words from ids', async () => {
  const { api, headers } = serve(things)
  expect((await api.request('/things/newest')).status).toBe(200)
  expect((await api.request('/things/7')).status).toBe(401)
  const result = async (path: string) =>
    ((await (await api.request(path, { headers })).json()) as { result: unknown }).result
  expect(await result('/things/newest')).toBe(60001)
  expect(await result('/things/a%2Fb')).toBe('a/b')
})

it('takes back what a refused call has changed', async () => {
  const { api, headers, store } = serve(things)
  const before = store.positions.all().length
  const add = (title: string) =>
    api.request('/things', { method: 'POST', headers, body: JSON.stringify({ title }) })
  expect((await add('')).status).toBe(422)
  expect(store.positions.all()).toHaveLength(before)
  expect((await add('新的')).status).toBe(200)
  expect(store.positions.all()).toHaveLength(before + 1)
})

it('keeps nothing for an account that was deleted while its request was on the way', async () => {
  const { api, headers, store } = serve(things)
  const before = store.positions.all().filter(({ uid }) => uid !== 60001)
  const body = new ReadableStream(
    {
      pull(stream) {
        store.forget(60001)
        stream.enqueue(new TextEncoder().encode('{"title":"迟到的"}'))
        stream.close()
      },
    },
    { highWaterMark: 0 },
  )
  const init = { method: 'POST', headers, body, duplex: 'half' }
  expect((await api.request('/things', init)).status).toBe(401)
  expect(store.positions.all()).toEqual(before)
})

it('finds out two calls of one address', () => {
  expect(() => serve(things, things)).toThrow('Two calls')
})
