import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { type EffectScope, effectScope, nextTick } from 'vue'
import { answered, fakeNetwork } from '@/web/core/api/fake-network'
import { useUserStore } from '@/web/core/session/user-store'
import { useProfileStore } from '@/web/features/profiles'
import { createHallState } from './hall-state'
import { hallJob } from './testing'
import { useJobList } from './use-job-list'

interface Listed {
  ids?: number[]
  total?: number
  rankedTotal?: number
  runId?: string | undefined
}

const asked: URLSearchParams[] = []
let answerList: (query: URLSearchParams) => Listed | Response
let scope: EffectScope

async function open(query = {}) {
  const state = createHallState(query, new Date(2026, 11, 31))
  const list = scope.run(() => useJobList(state))!
  state.isReady.value = true
  return { state, list }
}
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms)

beforeEach(() => {
  vi.useFakeTimers()
  setActivePinia(createPinia())
  useUserStore().setToken('mine')
  useProfileStore().currentProfileId = 7
  scope = effectScope()
  asked.length = 0
  answerList = (query) => {
    const first = (Number(query.get('page')) - 1) * 20 + 1
    return { ids: Array.from({ length: 20 }, (_, n) => first + n) }
  }
  fakeNetwork(({ path }) => {
    const { pathname, searchParams } = new URL(path, 'http://x')
    if (!pathname.endsWith('/jobs')) return answered({ items: [], pending: [] })
    asked.push(searchParams)
    const reply = answerList(searchParams)
    if (reply instanceof Response) return reply
    const { ids = [], ...more } = reply
    const items = ids.map((id) => hallJob({ id }))
    return answered({ items, total: 3000, runId: 'run', ...more })
  })
})
afterEach(() => {
  scope.stop()
  vi.useRealTimers()
})

it('asks the server in its own words', async () => {
  const query = {
    type: 'social,campus,social,x',
    graduationYears: '2026,1999,2101,2100',
    apply: 'qr',
    source: 'foo',
    company: ['甲', '乙'],
    positions: '前端,后端',
  }
  const { list } = await open(query)
  await list.load()
  const { matchSession, ...sent } = Object.fromEntries(asked[0]!)
  expect(sent).toEqual({
    page: '1',
    size: '20',
    profileId: '7',
    sort: 'match',
    matchOrder: 'score',
    profile: 'off',
    recruitType: 'social,campus',
    graduationYears: '2026,2100',
    postedFrom: '2026-09-02',
    applyType: 'website,email',
    companies: '乙',
    positions: '后端',
  })
  expect(asked[0]!.getAll('companies')).toEqual(['甲', '乙'])
  expect(asked[0]!.getAll('positions')).toEqual(['前端', '后端'])
  expect(matchSession).toMatch(/^[\da-f-]{36}$/)
})

it('makes one request of a burst of changes, and none of a change taken back', async () => {
  const { state, list } = await open()
  await list.load()
  state.filters.city = '北京'
  await pass(100)
  state.filters.recruitType = 'campus'
  await pass(179)
  expect(asked).toHaveLength(1)
  await pass(1)
  expect(asked).toHaveLength(2)

  Object.assign(state.filters, { city: '', recruitType: '' })
  await pass(200)
  expect(asked).toHaveLength(2)
  expect(state.jobs.value).toHaveLength(20)
  expect(state.isLoading.value).toBe(false)

  list.startRound()
  await pass(200)
  expect(asked).toHaveLength(3)
  expect(asked[2]!.get('matchSession')).not.toBe(asked[0]!.get('matchSession'))
})

it('ends where the ranking ends', async () => {
  const usual = answerList
  answerList = (query) => ({ ...(usual(query) as Listed), rankedTotal: 500 })
  const { state, list } = await open()
  await list.load()
  for (let page = 2; page <= 30; page++) await list.load({ appending: true })
  expect(asked).toHaveLength(25)
  expect(state.jobs.value).toHaveLength(500)
  expect(state.attributions.value.get(500)?.position).toBe(499)
})

it('ends when a further page brings nothing new', async () => {
  const { state, list } = await open()
  await list.load()
  answerList = () => ({ ids: [1, 2] })
  await list.load({ appending: true })
  expect(state.hasMore.value).toBe(false)
  expect(state.jobs.value).toHaveLength(20)
})

it('takes a signed-in list without a run for a failure, and asks again', async () => {
  const { state, list } = await open()
  answerList = () => ({ ids: [1], runId: undefined })
  await list.load()
  expect(state.listError.value).toBe('岗位库暂时不可用，请稍后再试')
  await list.load()
  expect(asked).toHaveLength(2)
})

it('keeps the jobs when a further page fails', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const { state, list } = await open()
  await list.load()
  answerList = () => Response.json({ code: 0, success: false, message: '' })
  await list.load({ appending: true })
  expect(state.moreError.value).toBe('加载更多岗位失败')
  expect(state.jobs.value).toHaveLength(20)
})

it('drops a list that comes after a change of the profile', async () => {
  const { state, list } = await open()
  const loading = list.load()
  useProfileStore().currentProfileId = 8
  await loading
  await nextTick()
  expect(state.jobs.value).toEqual([])
})

it('asks for guests without a profile, newest first', async () => {
  useUserStore().clearSession()
  const { state, list } = await open({ q: '前端' })
  answerList = () => ({ ids: [1], runId: undefined })
  await list.load()
  expect(Object.fromEntries(asked[0]!)).toMatchObject({ sort: 'relevance', q: '前端' })
  expect(asked[0]!.has('profileId')).toBe(false)
  expect(state.attributions.value.size).toBe(0)
  state.filters.q = ''
  await pass(200)
  expect(asked[1]!.get('sort')).toBe('recent')
})
