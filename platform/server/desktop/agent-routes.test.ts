import { expect, it } from 'vitest'
import { testServer } from '@/platform/server/test-client'

it('changes of a profile by an agent leave the rest of it as it was', async () => {
  const { call, signIn } = testServer()
  const token = await signIn()
  const [{ id }] = (await call('GET', '/profiles', undefined, token)).result
  const before = (await call('GET', `/profiles/${id}/structured`, undefined, token)).result
  const path = `/desktop-agent/profiles/${id}/patch`
  const patch = { basic_info: { wechat: 'lin' }, honors: [] }
  const { profile } = (await call('POST', path, { patch }, token)).result
  expect(profile).toEqual({
    ...before,
    basic_info: { ...before.basic_info, wechat: 'lin' },
    honors: [],
  })
  expect((await call('POST', path, { patch: { honors: 1 } }, token)).status).toBe(422)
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
  expect((await call('POST', '/desktop-agent/memories/read', read, token)).result).toMatchObject({
    markdown: '输入后选择',
    window: { startLine: 2, endLine: 2, isPartial: true },
  })
})
