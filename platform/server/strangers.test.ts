import { expect, it } from 'vitest'
import { keptKinds } from './kept-kinds'
import { resources } from './resources'
import { testServer } from './test-client'

const SAMPLE_UID = 60001

it('leaves another account’s records alone, whichever call is given their ids', async () => {
  const server = testServer()
  const { call, store, signIn } = server
  const stranger = await signIn('13712345678')
  const kinds = Object.keys(keptKinds) as (keyof typeof keptKinds)[]
  const records = () => kinds.map((kind) => store[kind].of(SAMPLE_UID))
  const before = records()
  // One of each kind; calls that need a body are tried beside their resources.
  const ids = before.flatMap(([record]) => (record ? [String(record.id)] : []))
  const calls = resources
    .flatMap((resource) => resource(server))
    .map((route) => route.call)
    .filter(({ path, open, body, form }) => path.includes('/:') && !open && !body && !form)
  const answers = calls.flatMap(({ method, path }) =>
    ids.map(async (id) => {
      const address = path.replaceAll(/:\w+/g, encodeURIComponent(id))
      const { status } = await call(method, address, undefined, stranger)
      return [method, address, status >= 400 && status < 500]
    }),
  )
  expect((await Promise.all(answers)).filter(([, , isRefused]) => !isRefused)).toEqual([])
  expect(records()).toEqual(before)
})
