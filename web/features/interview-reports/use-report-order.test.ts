import { mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { answered, fakeNetwork, refused } from '@/web/core/api/fake-network'
import { useUserStore } from '@/web/core/session/user-store'
import { UserInfo } from '@/web/model/accounts/user'
import { toast } from '@/web/ui/toast'
import { pendingOrder } from './pending-order'
import { reportDetail } from './testing'
import { useReportOrder } from './use-report-order'

const order = { company: '青禾科技', position: '前端开发', jd: '' }
let orders: unknown[]
let answerOrder: () => Response

function open() {
  const page = { template: '<i />' }
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [
      { path: '/', component: page },
      { path: '/reports/:reportId', name: 'mianjing-report-detail', component: page },
    ],
  })
  let form!: ReturnType<typeof useReportOrder>
  const setup = () => {
    form = useReportOrder()
    return () => null
  }
  mount({ setup }, { global: { plugins: [router] } })
  return { router, form }
}

beforeEach(() => {
  vi.restoreAllMocks()
  localStorage.clear()
  setActivePinia(createPinia())
  orders = []
  answerOrder = () => answered(reportDetail({ reportId: 'new' }))
  fakeNetwork(({ method, path, body }) => {
    if (path.startsWith('/reports') && method === 'POST') {
      orders.push(body)
      return answerOrder()
    }
    if (path === '/tracking') return answered({ id: '1' })
    return answered({ items: [], total: 0, page: 1, pageSize: 20 })
  })
  useUserStore().setToken('mine')
})

it('makes the order that a guest left, once, for whoever signs in', async () => {
  pendingOrder.write(order, null)
  const success = vi.spyOn(toast, 'success')
  answerOrder = () => refused(400, { message: '稍后再试' })
  const { form } = open()
  useUserStore().userInfo = UserInfo.parse({ uid: 7 })
  await vi.waitFor(() =>
    expect(orders).toEqual([{ companies: ['青禾科技'], positions: ['前端开发'] }]),
  )
  await vi.waitFor(() => expect(form.creating.value).toBe(false))
  expect([form.form, pendingOrder.read(7), success.mock.calls]).toEqual([order, null, []])
})

it('makes a report although its user is still being looked up, and opens it when asked', async () => {
  const { router, form } = open()
  Object.assign(form.form, order)
  await form.submit()
  expect(form.gathering.value).toMatchObject({ reportId: 'new' })
  await form.proceed()
  expect([orders.length, router.currentRoute.value.params['reportId']]).toEqual([1, 'new'])
})
