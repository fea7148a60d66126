import { afterEach, expect, it } from 'vitest'
import { testServer } from '@/platform/server/test-client'
import { agentCalls } from '@/web/model/calls/agents'
import { profileContentCalls } from '@/web/model/calls/profile-content'

const cleanUps: (() => unknown)[] = []
afterEach(async () => {
  for (const cleanUp of cleanUps.splice(0)) await cleanUp()
})

async function open() {
  const server = testServer()
  await server.listen()
  cleanUps.push(() => server.close())
  const token = await server.signIn()
  const agent = server.apiOf(agentCalls, token)
  const ask = async (name: string, body = {}) => (await agent.callTool({ name, body })) as any
  return { ask, profiles: server.apiOf(profileContentCalls, token) }
}

it('changes single values of a profile as its user says, and whole entries once that is agreed', async () => {
  const { ask, profiles } = await open()
  const { profileId: id, record: before } = await ask('read_profile')
  const edit = (changes: object, confirmed = false, said: string[] = []) =>
    ask('edit_profile', { changes, confirmed, said })
  const changes = {
    'basic_info.email': 'new@example.com',
    'education_background.0.school': '云山大学',
  }
  // Whatever the model says of its user's wishes.
  const { askFirst } = await edit(changes, true)
  expect(askFirst).toMatchObject([
    { detail: expect.stringContaining(`现在：${before.basic_info.email}\n改为：new@example.com`) },
    { question: '要修改档案里的「教育经历 · 学校」吗？' },
  ])
  expect((await profiles.content({ id }))?.basic_info.email).toBe(before.basic_info.email)
  await edit(changes, false, ['邮箱改成 new@example.com，学校是云山大学'])
  const after = await profiles.content({ id })
  expect(after).toMatchObject({ basic_info: { name: before.basic_info.name } })
  expect(after?.basic_info.email).toBe('new@example.com')
  expect(after?.education_background[0]?.school).toBe('云山大学')
  expect(after?.education_background).toHaveLength(before.education_background.length)

  await expect(edit({ 'education_background.0': null })).rejects.toThrow('confirmed=true')
  await expect(edit({ 'basic_info.shoe_size': '42' })).rejects.toThrow(
    '没有「basic_info.shoe_size」',
  )
  const { askFirst: aboutLoss } = await edit({ 'education_background.0': null }, true)
  const [{ label, description }] = aboutLoss[0].options
  await edit({ 'education_background.0': null }, true, [`${label}（${description}）`])
  const { education_background: left } = (await profiles.content({ id }))!
  expect(left).toHaveLength(before.education_background.length - 1)
})

it('follows a job from the hall to a date that clashes with another', async () => {
  const { ask } = await open()
  const { items } = await ask('search_jobs', { query: '前端' })
  const position = await ask('save_job', { jobId: items[0].id })
  expect(position).toMatchObject({ jobId: items[0].id, title: items[0].title })
  const add = (title: string, startAt: string, endAt: string) =>
    ask('create_calendar_event', { positionId: position.id, title, startAt, endAt })
  const first = await add('一面', '2026-12-20T10:00:00+08:00', '2026-12-20T11:00:00+08:00')
  const second = await add('笔试', '2026-12-20T10:30:00+08:00', '2026-12-20T12:00:00+08:00')
  expect(second.conflicts).toMatchObject([{ eventId: first.id, title: '一面' }])
  expect(await add('一面', '2026-12-20T10:00:00+08:00', '2026-12-20T11:00:00+08:00')).toMatchObject(
    { id: first.id, alreadyExists: true },
  )
  await ask('complete_calendar_event', { eventId: first.id })
  const range = { from: '2026-12-20T00:00:00+08:00', to: '2026-12-21T00:00:00+08:00' }
  expect((await ask('list_calendar', range)).items).toMatchObject([
    { title: '笔试', durationMinutes: 90, conflicts: [] },
  ])
})

it('takes a city among the words for the place of the job', async () => {
  const { ask } = await open()
  const { items } = await ask('search_jobs', { query: '上海 前端' })
  expect(items.length).toBeGreaterThan(0)
  for (const { cities } of items) expect(cities).toContain('上海')
})

it('tells a missing record from a missing tool', async () => {
  const { ask } = await open()
  await expect(ask('read_material', { materialId: 999_999 })).rejects.toMatchObject({ status: 422 })
  await expect(ask('google_search', { query: '校招' })).rejects.toMatchObject({ status: 404 })
})
