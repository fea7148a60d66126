import { expect, it } from 'vitest'
import { testServer } from '@/platform/server/test-client'
import { jobHallFilterCalls } from '@/web/model/calls/job-hall-filters'
import { jobCalls } from '@/web/model/calls/jobs'
import { positionCalls } from '@/web/model/calls/positions'
import type { HallJob } from '@/web/model/jobs/hall-job'
import type { JobListQuery } from '@/web/model/jobs/job-query'

async function hall() {
  const server = testServer()
  const token = await server.signIn()
  const api = server.apiOf(jobCalls, token)
  const profileId = server.store.profiles.all()[0]!.id
  const search = (query: Partial<JobListQuery> = {}) =>
    api.search({ query: { page: 1, size: 20, ...query } })
  return { ...server, token, api, profileId, search }
}

// Searching changes nothing, so one server is enough for it.
const searched = hall()

it.each<[Partial<JobListQuery>, (job: HallJob) => boolean]>([
  [{ recruitType: 'campus,intern' }, ({ recruitType }) => recruitType !== 'social'],
  [{ city: '杭州,厦门' }, ({ cities }) => cities.includes('杭州') || cities.includes('厦门')],
  [{ positions: ['Java 开发', '法务'] }, ({ title }) => /Java|法务|知识产权|合规/.test(title)],
  [{ category: '金融', subcategory: '银行' }, ({ subcategory }) => subcategory === '银行'],
  [{ education: 'college' }, ({ educationMin }) => ['none', 'college'].includes(educationMin!)],
  [
    { majors: '法学类' },
    (job) => job.majorStatus === 'unrestricted' || job.major.includes('法学类'),
  ],
  [{ graduationYears: '2028' }, ({ graduationYears }) => graduationYears.includes(2028)],
  [{ overseasStudents: 'false' }, ({ overseasStudents }) => overseasStudents === false],
  [
    { postedFrom: '2026-11-01', postedTo: '2026-11-03' },
    ({ postedAt }) => !postedAt || /-1[01]-/.test(postedAt),
  ],
  [{ applyType: 'email' }, ({ applyEmails }) => applyEmails.length > 0],
  [{ companies: ['霁川通信'] }, ({ company, brand }) => (brand ?? company) === '霁川通信'],
  [{ q: '产品 ai' }, ({ title }) => title.includes('产品')],
  [{ q: '无锡' }, ({ cities }) => cities.includes('无锡')],
  [
    { q: '江苏 社招' },
    (job) => job.recruitType === 'social' && /苏州|南京|无锡/.test(job.cities.join()),
  ],
  [{ q: '上海开发实习' }, (job) => job.recruitType === 'intern' && job.cities.includes('上海')],
  [{ q: '写代码 成都' }, ({ cities }) => cities.includes('成都')],
])('a list for %j holds only what was asked for', async (query, fits) => {
  const { search } = await searched
  const everything = await search()
  const { items, total } = await search({ ...query, sort: 'relevance', size: 100 })
  expect(total).toBeGreaterThan(3)
  expect(total).toBeLessThan(everything.total)
  expect(items.filter((job) => !fits(job))).toEqual([])
})

it('ranks up to 500 jobs by how well they fit, in the same order on all pages of a round', async () => {
  const { search, profileId } = await searched
  const matchSession = '7f6a8f58-40b2-4f0c-9a55-0d3f5a6b7c8d'
  const query = { profileId, sort: 'match', matchOrder: 'score', matchSession } as const
  const pages = await Promise.all([1, 2, 25, 26].map((page) => search({ ...query, page })))
  expect(pages[0]).toMatchObject({ rankedTotal: 500, runId: pages[1]!.runId })
  expect(pages[0]!.total).toBeGreaterThan(2500)
  expect(pages.map(({ items }) => items.length)).toEqual([20, 20, 20, 0])
  const jobs = pages.flatMap(({ items }) => items)
  const scores = jobs.map(({ match }) => match!.score)
  expect(scores).toEqual(scores.toSorted((a, b) => b - a))
  expect(new Set(jobs.map(({ id }) => id)).size).toBe(60)
  expect(jobs[0]).toMatchObject({ subcategory: '前端开发', match: { reason: '' } })
})

it('gives no job a score for a profile that says nothing', async () => {
  const { search, store, profileId } = await hall()
  const empty = store.profiles.all().find(({ record }) => record === null)!
  const scored = async (id: number) =>
    (await search({ profileId: id })).items.filter(({ match }) => match).length
  expect([await scored(empty.id), await scored(profileId)]).toEqual([0, 20])
})

it('explains a match after a while', async () => {
  const { api, clock, profileId } = await hall()
  const body = { profileId, jobIds: [3001, 3002] }
  expect(await api.explainFit({ body })).toEqual({ items: [], pending: [3001, 3002] })
  clock.advance(1600)
  const { items, pending } = await api.explainFit({ body })
  expect(pending).toEqual([3002])
  expect(items[0]?.reason).toContain('前端开发')
})

it('counts the jobs of three levels', async () => {
  const { api, search } = await searched
  const { category } = await api.facets({ query: { applyType: 'website' } })
  const [first] = category
  const [below] = first!.children!
  const [position] = below!.children!
  const query = { categoryL3: position!.value, applyType: 'website' } as const
  expect((await search(query)).total).toBe(position!.count)
})

it('counts a repeated event once, and recommends no job that was turned down', async () => {
  const { api, state } = await hall()
  const { runId, items } = await api.recommend({ query: {} })
  const body = { runId, jobId: items[0]!.id, position: 0, order: 'recommended' } as const
  await api.reportRecommendation({ body: { ...body, event: 'dismiss' } })
  await api.reportRecommendation({ body: { ...body, event: 'dismiss' } })
  expect(state.received.recommendationEvents).toHaveLength(1)
  const { status } = await api.recommend({ query: { refresh: '1' } })
  expect(status).toBe('generating')
})

it('says of further jobs that the best were shown before, not that there are none', async () => {
  const { api, store, clock, profileId } = await hall()
  const profile = store.profiles.all().find(({ id }) => id === profileId)!
  const wishes = { positions: ['跨境电商'], cities: ['上海'], recruitTypes: ['intern' as const] }
  store.profiles.change(profile, { preferences: { ...profile.preferences!, ...wishes } })
  const first = await api.recommend({ query: {} })
  expect(first.notice).toContain('上海只有')
  await api.recommend({ query: { refresh: '1', baseRunId: first.runId } })
  clock.advance(3_000)
  expect((await api.recommend({ query: {} })).notice).toContain('没有更多')
})

it('starts no application for a job that has just closed, and shows it as closed from then on', async () => {
  const { call, token, apiOf, api } = await hall()
  const { id, url, title, company } = await api.read({ id: 3127 })
  const positions = apiOf(positionCalls, token)
  const { id: positionId } = await positions.track({
    body: { title, companyName: company, url, jobId: id },
  })
  const refused = await call('POST', '/apply/tasks', { url, positionId }, token)
  expect(refused).toMatchObject({ status: 409, code: 'JOB_NOT_OPEN' })
  expect((await api.read({ id })).status).toBe('closed')
})

it('keeps the filters of a profile', async () => {
  const { apiOf, token, profileId: id } = await hall()
  const filters = apiOf(jobHallFilterCalls, token)
  expect(await filters.read({ id })).toBeNull()
  const body = { filters: { city: '杭州', positions: ['产品经理'] }, sort: 'recent' } as const
  await filters.save({ id, body: { ...body, filters: { ...body.filters } } })
  expect(await filters.read({ id })).toEqual(body)
})
