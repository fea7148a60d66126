import { expect, it } from 'vitest'
import { testServer } from '@/platform/server/test-client'
import { positionDraftFromJob } from '@/web/model/applications/position'
import { jobCalls } from '@/web/model/calls/jobs'
import { positionTimelineCalls } from '@/web/model/calls/position-timeline'
import { positionCalls, positionEventCalls } from '@/web/model/calls/positions'
import { preparationCalls } from '@/web/model/calls/preparations'

const job = { title: '前端开发', companyName: '青禾科技', jobId: 7 }
const interview = {
  kind: 'INTERVIEW' as const,
  title: '一面',
  startsAt: new Date('2026-12-01T10:00:00Z'),
  durationMinutes: 45,
  location: null,
  meetingUrl: null,
  note: null,
}

async function open(phone?: string) {
  const server = testServer()
  const token = await server.signIn(phone)
  return {
    server,
    positions: server.apiOf(positionCalls, token),
    events: server.apiOf(positionEventCalls, token),
    timeline: server.apiOf(positionTimelineCalls, token),
    preparations: server.apiOf(preparationCalls, token),
  }
}

it('moves a position over the board and takes its dates along when it goes', async () => {
  const { server, positions, events, timeline } = await open()
  const before = [await events.list(), (await timeline.list()).total]
  const { id = 0 } = await positions.track({ body: job })
  expect((await positions.track({ body: job })).id).toBe(id)
  const body = { status: 'CLOSED', subStatus: 'SECOND_REJECTED' } as const
  expect(await positions.move({ id, body })).toMatchObject({ closedReason: 'INTERVIEW' })
  expect(await positions.move({ id, body: { status: 'CLOSED' } })).toMatchObject({
    closedReason: 'OTHER',
    title: '前端开发',
  })
  const mixed = { status: 'APPLIED', subStatus: 'SECOND_INTERVIEW' } as const
  await expect(positions.move({ id, body: mixed })).rejects.toMatchObject({ status: 400 })
  const { id: eventId } = await events.add({ id, body: interview })
  const done = await events.complete({ id, eventId, body: { completed: true } })
  expect(done.completedAt).toEqual(new Date(server.clock.now()))
  await positions.remove({ id })
  expect([await events.list(), (await timeline.list()).total]).toEqual(before)
})

it('writes down by itself what happens, page by page and newest first', async () => {
  const { server, positions, events, timeline, preparations } = await open('13712345678')
  const { id = 0 } = await positions.track({ body: job })
  const { id: eventId } = await events.add({ id, body: interview })
  const { preparation } = await preparations.read({ id, eventId })
  await preparations.save({ id, eventId, body: { expectedVersion: 0, preparation } })
  await positions.move({ id, body: { status: 'INTERVIEWING', subStatus: 'FIRST_INTERVIEW' } })
  server.clock.advance(60_000)
  const note = { title: '约了二面', occurredAt: new Date(server.clock.now()) }
  for (let n = 0; n < 61; n++) await timeline.addNote({ id, body: note })
  const first = await timeline.list()
  expect([first.items.length, first.total]).toEqual([30, 65])
  const last = await timeline.list({ query: { page: 3, pageSize: 30 } })
  expect(last.items.map(({ kind }) => kind)).toEqual([
    'NOTE',
    'STATUS',
    'PREPARATION',
    'EVENT',
    'CREATED',
  ])
  expect((await timeline.list({ query: { status: 'OFFER' } })).total).toBe(0)
  expect((await timeline.list({ query: { query: '准备包' } })).total).toBe(1)
  const future = { ...note, occurredAt: new Date(server.clock.now() + 1) }
  await expect(timeline.addNote({ id, body: future })).rejects.toMatchObject({ status: 400 })
})

it('counts notes and plans as news of a position, and finds its history by its city', async () => {
  const { server, positions, events, timeline } = await open('13712345678')
  const { id = 0 } = await positions.track({ body: { ...job, city: '杭州' } })
  const news = [
    () => timeline.addNote({ id, body: { title: 'HR 来过电话' } }),
    () => events.add({ id, body: interview }),
  ]
  for (const tell of news) {
    server.clock.advance(60_000)
    await tell()
    const [position] = await positions.list()
    expect(position?.updatedAt).toEqual(new Date(server.clock.now()))
  }
  expect((await timeline.list({ query: { query: '杭州' } })).total).toBe(3)
})

it('takes the deadline of a job from the job hall, also for one that was typed in before', async () => {
  const { server, positions } = await open('13712345678')
  const { items } = await server.apiOf(jobCalls).searchAsGuest({ query: { size: 100 } })
  const dated = items.filter(({ deadline }) => deadline?.deadline)
  const [first, second] = dated.map((one) => positionDraftFromJob(one, 'job_hall'))
  const [day, otherDay] = dated.map(
    ({ deadline }) => new Date(`${deadline!.deadline}T23:59:00+08:00`),
  )
  expect(await positions.track({ body: first! })).toMatchObject({ deadlineAt: day })
  const { jobId: _, ...typed } = second!
  expect(await positions.track({ body: typed })).toMatchObject({ deadlineAt: null })
  expect(await positions.track({ body: second! })).toMatchObject({ deadlineAt: otherDay })
})

it('refuses to save a preparation over a newer one', async () => {
  const { positions, events, preparations } = await open()
  const { id = 0 } = await positions.track({ body: job })
  const { id: eventId } = await events.add({ id, body: interview })
  const { preparation } = await preparations.read({ id, eventId })
  const save = (expectedVersion: number, companyNotes: string) => {
    const body = { expectedVersion, preparation: { ...preparation, companyNotes } }
    return preparations.save({ id, eventId, body })
  }
  expect(await save(0, '主营云服务')).toMatchObject({ version: 1 })
  await expect(save(0, '另一个窗口')).rejects.toMatchObject({ status: 409 })
  const stored = await preparations.read({ id, eventId })
  expect(stored.preparation.companyNotes).toBe('主营云服务')
})

it('keeps another account’s position out of reach', async () => {
  const { server, positions: mine } = await open()
  const token = await server.signIn('13900139000')
  const others = server.apiOf(positionCalls, token)
  const { id = 0 } = await mine.track({ body: job })
  await expect(others.edit({ id, body: { note: '' } })).rejects.toMatchObject({ status: 404 })
  await expect(others.remove({ id })).rejects.toMatchObject({ status: 404 })
  const timeline = server.apiOf(positionTimelineCalls, token)
  await expect(timeline.addNote({ id, body: { title: '一' } })).rejects.toMatchObject({
    status: 404,
  })
})

it('knows a job again by its address and names, whichever way it comes in', async () => {
  const { positions } = await open('13712345678')
  const url = 'https://campus.qinghe.example/jobs/7'
  const typed = { title: '前端开发', companyName: '青禾科技' }
  const { id } = await positions.track({ body: typed })
  const fromHall = await positions.track({ body: { ...typed, url, jobId: 7, city: '杭州' } })
  expect(fromHall).toMatchObject({ id, url, city: '杭州', source: 'manual' })
  const others = [
    { ...typed, url: 'https://campus.qinghe.example/jobs/8', jobId: 8 },
    { ...typed, url, title: '测试开发' },
  ]
  for (const body of others) expect((await positions.track({ body })).id).not.toBe(id)
  expect(await positions.list()).toHaveLength(3)
})
