import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { type EffectScope, effectScope, nextTick, shallowRef } from 'vue'
import type { LocationQueryRaw } from 'vue-router'
import { answered, fakeNetwork } from '@/web/core/api/fake-network'
import type { HallAddress } from './hall-address'
import { createHallState } from './hall-state'
import { hallJob } from './testing'
import type { JobList } from './use-job-list'
import { useJobSelection } from './use-job-selection'

const jobs = (...ids: number[]) => ids.map((id) => hallJob({ id }))
const report = vi.fn<JobList['report']>()
let scope: EffectScope

function open(query: Record<string, string> = {}, isSplit = true) {
  const state = createHallState(query)
  state.isSplit.value = isSplit
  const address = {
    query: query as LocationQueryRaw,
    seen: shallowRef({ query }),
    isCurrent: () => true,
    async changeQuery(change: (query: LocationQueryRaw) => LocationQueryRaw) {
      address.query = change(address.query)
    },
  }
  const selection = scope.run(() =>
    useJobSelection(state, { report } as never, address as unknown as HallAddress),
  )!
  const list = async (...ids: number[]) => {
    state.jobs.value = jobs(...ids)
    await nextTick()
    await nextTick()
  }
  return { state, selection, address, list }
}
const shownId = ({ state }: ReturnType<typeof open>) => state.selected.value?.id

beforeEach(() => {
  setActivePinia(createPinia())
  scope = effectScope()
  fakeNetwork(({ path }) => {
    if (!path.startsWith('/job-hall')) return answered({ id: 1 })
    const id = Number(path.split('/').pop())
    return answered({
      ...hallJob({ id }),
      rawFields: {},
      description: '',
      emailSubjectRule: null,
      applyNote: null,
    })
  })
})
afterEach(() => scope.stop())

it('shows the first job of a list, or the chosen one as long as it is listed', async () => {
  const hall = open()
  await hall.list(1, 2, 3)
  expect(shownId(hall)).toBe(1)
  hall.selection.open(hall.state.jobs.value[1]!)
  expect(report).toHaveBeenLastCalledWith(expect.objectContaining({ id: 2 }), 'open')
  await hall.list(3, 2)
  expect(shownId(hall)).toBe(2)
  expect(hall.address.query).toEqual({ viewJob: '2' })
  await hall.list(3, 4)
  expect(shownId(hall)).toBe(3)
  hall.state.listError.value = '岗位库暂时不可用'
  await nextTick()
  expect(shownId(hall)).toBeUndefined()
})

it('opens the job of a link, listed or not, and stays with it while the list grows', async () => {
  const hall = open({ viewJob: '9' })
  await hall.list(1, 2)
  expect(hall.address.query).toEqual({ viewJob: '9' })
  await hall.selection.openPending()
  expect(shownId(hall)).toBe(9)
  hall.state.jobs.value = [...hall.state.jobs.value, ...jobs(3)]
  await nextTick()
  expect(shownId(hall)).toBe(9)
  await hall.list(5)
  expect(shownId(hall)).toBe(5)
})

it('without room beside the list a link holds a job only while its sheet is open', async () => {
  const hall = open({}, false)
  await hall.list(1, 2)
  expect(hall.address.query['viewJob']).toBeUndefined()
  hall.selection.open(hall.state.jobs.value[1]!)
  await nextTick()
  expect(hall.state.isSheetOpen.value).toBe(true)
  expect(hall.address.query['viewJob']).toBe('2')
  hall.address.seen.value = { query: { viewJob: '2' } }
  await nextTick()
  // The browser's way back
  hall.address.seen.value = { query: {} }
  await nextTick()
  expect(hall.state.isSheetOpen.value).toBe(false)
  expect(hall.address.query['viewJob']).toBeUndefined()
})

it.each(['0', '-3', 'x', '1e3'])('asks for no job "%s"', async (viewJob) => {
  const hall = open({ viewJob })
  await hall.list(1)
  await hall.selection.openPending()
  expect(shownId(hall)).toBe(1)
})
