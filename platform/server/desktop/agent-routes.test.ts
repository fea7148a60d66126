import { expect, it } from 'vitest'
import { testServer } from '@/platform/server/test-client'

it('changes of a profile by an agent leave the rest of it as it was', async () => {
  const { call, signIn } = testServer()
  const token = await signIn()
  const [{ id }] = (await call('GET', '/profiles', undefined, token)).result
  const before = (await call('GET', `/profiles/${id}/structured`, undefined, token)).result
  const path = `/desktop-agent/profiles/${id}/patch`
  const patch = { basic_info: { wechat: 'lin' }, honors: [] }
  // What takes something away is asked first, and done once its user has agreed.
  const { askFirst } = (await call('POST', path, { patch, said: [] }, token)).result
  const said = askFirst.map(
    ({ options: [{ label, description }] }: any) => `${label}（${description}）`,
  )
  expect((await call('GET', `/profiles/${id}/structured`, undefined, token)).result).toEqual(before)
  const { profile } = (await call('POST', path, { patch, said }, token)).result
  expect(profile).toEqual({
    ...before,
    basic_info: { ...before.basic_info, wechat: 'lin' },
    honors: [],
  })
  expect((await call('POST', path, { patch: { honors: 1 } }, token)).status).toBe(422)
  // A client that doesn't tell what they have said could never tell of their agreement.
  const moved = { patch: { basic_info: { wechat: 'zhou' } } }
  const { result } = await call('POST', path, moved, token)
  expect(result.profile.basic_info.wechat).toBe('zhou')
})

it('two agents that correct one note at once do not overwrite each other', async () => {
  const { call, signIn } = testServer()
  const token = await signIn()
  const note = { title: '城市控件', markdown: '先点开\n再选择' }
  const { id, revision } = (await call('POST', '/desktop-agent/memories', note, token)).result
  const change = { expectedRevision: revision, markdown: '先点开\n输入后选择' }
  const path = `/desktop-agent/memories/${id}`
  expect((await call('PATCH', path, change, token)).status).toBe(200)
  expect((await call('PATCH', path, change, token)).status).toBe(409)
  const search = { query: '控件 选择 日期' }
  const found = (await call('POST', '/desktop-agent/memories/search', search, token)).result
  expect(found.items).toMatchObject([{ id, matchedTerms: ['控件', '选择'] }])
  const read = { id, startLine: 2 }
  const whole = (await call('POST', '/desktop-agent/memories/read', read, token)).result
  expect(whole).toMatchObject({
    markdown: '输入后选择',
    window: { startLine: 2, endLine: 2, isPartial: true },
  })
  // A page may have told the agent what to note: nobody else's agents learn it.
  const other = await signIn('13900139000')
  const theirs = (await call('POST', '/desktop-agent/memories/search', search, other)).result
  expect(theirs.items).toEqual([])
  expect((await call('POST', '/desktop-agent/memories/read', read, other)).status).toBe(422)
  const late = { ...change, expectedRevision: whole.revision }
  expect((await call('PATCH', path, late, other)).status).toBe(422)
})
