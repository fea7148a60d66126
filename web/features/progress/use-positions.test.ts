import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { answered, fakeNetwork, refused, type SentRequest } from '@/web/core/api/fake-network'
import { useUserStore } from '@/web/core/session/user-store'
import { positionEvent, savedPosition } from '@/web/features/positions/testing'
import { toast } from '@/web/ui/toast'
import { usePositions } from './use-positions'

const sent: { request: SentRequest; answer: (response: Response) => void }[] = []
async function answer(method: string, path: string, response: Response): Promise<unknown> {
  const find = () =>
    sent.findIndex(({ request }) => request.method === method && request.path === path)
  await vi.waitFor(() => expect(find()).toBeGreaterThanOrEqual(0))
  const [found] = sent.splice(find(), 1)
  found!.answer(response)
  await new Promise((done) => setTimeout(done))
  return found!.request.body
}

const a = savedPosition({ id: 1, status: 'INTERVIEWING', subStatus: 'SECOND_INTERVIEW' })
const b = savedPosition({ id: 2 })
const open = () => effectScope().run(usePositions)!
type Known = ReturnType<typeof open>

async function answerLoad(positions = [a, b], events = [positionEvent({ positionId: 2 })]) {
  await answer('GET', '/positions', answered(positions))
  await answer('GET', '/positions/events', answered(events))
}
async function openLoaded(): Promise<Known> {
  const known = open()
  const loading = known.load()
  await answerLoad()
  await loading
  return known
}

beforeEach(() => {
  sent.length = 0
  setActivePinia(createPinia())
  useUserStore().setToken('mine')
  fakeNetwork((request) => new Promise((resolve) => sent.push({ request, answer: resolve })))
})

it('keeps what was moved and removed while an older list was on its way', async () => {
  const known = await openLoaded()
  const late = known.load()
  const moving = known.move(a, 'SECOND_REJECTED')
  const closed = { ...a, status: 'CLOSED', subStatus: 'SECOND_REJECTED', closedReason: 'INTERVIEW' }
  const body = await answer('PATCH', '/positions/1/status', answered(closed))
  expect(body).toEqual({ status: 'CLOSED', subStatus: 'SECOND_REJECTED' })
  await moving
  const removing = known.remove(b)
  await answer('DELETE', '/positions/2', answered())
  expect(await removing).toBe(true)
  await answerLoad()
  await late
  expect(known.positions.value).toMatchObject([{ id: 1, subStatus: 'SECOND_REJECTED' }])
  expect(known.events.value).toEqual([])
})

it('keeps the old state when a move is refused, and says so', async () => {
  const showError = vi.spyOn(toast, 'error')
  const known = await openLoaded()
  const moving = known.move(a, 'OFFER')
  expect(known.busy.has(1)).toBe(true)
  await known.move(a, 'SIGNED')
  await answer('PATCH', '/positions/1/status', refused(400, { code: 400, message: '不行' }))
  await moving
  expect(showError.mock.calls.map(([text]) => text)).toEqual(['状态更新失败，原状态已保留，请重试'])
  expect(known.positions.value[0]).toMatchObject({ subStatus: 'SECOND_INTERVIEW' })
  expect([known.busy.size, sent.length]).toEqual([0, 0])
})

it('keeps the last data when a load fails, and brings a known position to the front', async () => {
  const known = await openLoaded()
  const loading = known.load()
  await answer('GET', '/positions', refused(400))
  await loading
  expect(known.loadError.value).toBe('暂时无法加载求职进度，请重试。')
  expect(known.positions.value).toHaveLength(2)
  const showSuccess = vi.spyOn(toast, 'success')
  known.takePosition(b, true)
  expect(known.positions.value.map(({ id }) => id)).toEqual([2, 1])
  expect(showSuccess).toHaveBeenLastCalledWith('这个岗位已经在进度里了')
})
