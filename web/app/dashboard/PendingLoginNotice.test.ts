import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { expect, it } from 'vitest'
import { h, nextTick, ref } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { answered, fakeNetwork } from '@/web/core/api/fake-network'
import { useUserStore } from '@/web/core/session/user-store'
import { useTasksStore } from '@/web/features/tasks'
import type { ApplicationTaskInput, TaskStatus } from '@/web/model/applications/task'
import { applicationTask } from '@/web/model/testing'
import { offerNoticePlace, providePageFrame } from '@/web/ui/page/page-frame'
import PendingLoginNotice from './PendingLoginNotice.vue'

const login = {
  id: crypto.randomUUID(),
  kind: 'action',
  action: '登录招聘网站',
  createdAt: '2027-01-01T08:00:00.000Z',
} as const

it('comes to an application while its agent works, and stays when there is something to press', async () => {
  setActivePinia(createPinia())
  useUserStore().setToken('mine')
  fakeNetwork(() => answered({ id: 1 }))
  const component = { template: '<p />' }
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [{ path: '/apply/:id', name: 'apply-detail', component }],
  })
  await router.push('/apply/a')
  const store = useTasksStore()
  const put = async (
    id: string,
    status: TaskStatus,
    attention: ApplicationTaskInput['attention'] = null,
  ) => {
    const task = applicationTask({ id, status, attention })
    store.handleTaskUpdate(task)
    if (id === 'a') store.setActiveTask(id, task)
    await nextTick()
  }
  await put('a', 'IDLE', login)
  const unseen = ref(false)
  const place = ref<HTMLElement | null>(null)
  const page = { setup: () => (offerNoticePlace(() => place.value), () => null) }
  const setup = () => {
    providePageFrame()
    return () => [h(PendingLoginNotice, { unseen: unseen.value }), h(page)]
  }
  const notice = mount({ setup }, { global: { plugins: [router] } })
  const isShown = () => notice.find('[role=status]').exists()
  // Of what it waits for itself its page tells.
  await put('a', 'RUNNING')
  await put('a', 'IDLE')
  expect(isShown()).toBe(false)
  await put('b', 'IDLE')
  expect(isShown()).toBe(false)
  await put('a', 'RUNNING')
  expect(notice.text()).toContain('1 个会话需要你处理')
  await put('a', 'IDLE')
  expect(notice.text()).toContain('2 个会话需要你处理')
  // Its page then says itself who is next.
  await put('a', 'SUCCEEDED')
  expect(isShown()).toBe(false)
  await put('a', 'RUNNING')
  await router.push('/apply/b')
  expect(isShown()).toBe(false)
  // News pushes down no site that its user may be at work in.
  unseen.value = true
  await nextTick()
  expect(isShown()).toBe(false)
  place.value = document.createElement('div')
  await flushPromises()
  expect(place.value.textContent).toContain('个会话需要你处理')
  store.handleTaskUpdate(applicationTask({ id: 'b', status: 'IDLE', browserProvider: 'desktop' }))
  await nextTick()
  expect(place.value.textContent).toBe('')
  notice.unmount()
})
