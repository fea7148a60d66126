import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { beforeAll, beforeEach, expect, it, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { answered, fakeNetwork, refused, type SentRequest } from '@/web/core/api/fake-network'
import { useUserStore } from '@/web/core/session/user-store'
import { useProfileStore } from '@/web/features/profiles'
import { followCurrentProfile, useTasksStore } from '@/web/features/tasks'
import type { EmailDraft } from '@/web/model/applications/email-application'
import { applicationTask, emailDraftRecord, taskRecord } from '@/web/model/testing'
import { toast } from '@/web/ui/toast'
import TaskListPage from './TaskListPage.vue'

const careers = (name: string) => `https://careers.${name}.example/apply`
const profile = { id: 1, uid: 7, name: '校招', hasData: true, activeResumeId: null }
const warn = vi.spyOn(toast, 'warning')

const soon = (check: () => void) => vi.waitFor(check)

// The page fetches them when they are wanted. On a busy machine that takes longer than a test may.
beforeAll(async () => {
  setActivePinia(createPinia())
  const parts = [import('./ProfileSetupDialog.vue'), import('./close-applications')]
  await Promise.all([...parts, useTasksStore().loadStarter()])
}, 60_000)

let sent: SentRequest[]
let ready: boolean
let drafts: EmailDraft[]

beforeEach(() => {
  localStorage.clear()
  setActivePinia(createPinia())
  useUserStore().setToken('mine')
  useProfileStore().currentProfileId = 1
  followCurrentProfile(() => 1)
  sent = []
  ready = true
  drafts = []
  fakeNetwork((request) => {
    sent.push(request)
    const { path, method } = request
    if (path === '/user/info') return answered({ user: { uid: 7 } })
    if (path === '/profiles')
      return answered([
        { ...profile, hasData: ready },
        { ...profile, id: 2, name: '实习' },
      ])
    if (path === '/apply/tasks/batch') {
      return answered({
        tasks: [taskRecord({ id: 'a', profileId: 1, url: careers('a'), status: 'QUEUED' })],
        rejected: [{ url: careers('b'), reason: '额度不足' }],
        blocked: [{ url: careers('c'), reason: '不支持' }],
      })
    }
    if (path === '/email-applications/close') {
      const { ids } = request.body as { ids: string[] }
      // One has been sent meanwhile.
      const closed = drafts.filter(({ id }) => ids.includes(id)).slice(1)
      return answered(closed.map((draft) => ({ ...draft, status: 'CLOSED' })))
    }
    if (path.startsWith('/email-applications')) return answered(drafts)
    if (JSON.stringify(request.body ?? '').includes(careers('sent'))) {
      return refused(409, { code: 'ALREADY_APPLYING', message: '「青禾」已经投递过' })
    }
    if (method === 'POST') return answered(taskRecord({ id: 'new', profileId: 1 }))
    return answered({ items: [], total: 0, page: 1, pageSize: 500, totalPages: 1 })
  })
})

async function open(path = '/dashboard/apply') {
  const component = { template: '<p />' }
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [
      { path: '/dashboard/apply', name: 'apply', component },
      { path: '/dashboard/apply/:id', name: 'apply-detail', component },
    ],
  })
  await router.push(path)
  const page = mount(TaskListPage, { global: { plugins: [router] }, attachTo: document.body })
  await flushPromises()
  const paste = async (...links: string[]) => {
    await page.get('textarea').setValue(links.join(' '))
    await page.get('form').trigger('submit')
    await soon(() => expect(sent.some(({ method }) => method === 'POST')).toBe(ready))
    await flushPromises()
  }
  return { page, router, paste }
}

/** Dialogs lie beside the page. */
function pressAnywhere(label: string) {
  const buttons = [...document.querySelectorAll('button')]
  buttons.find(({ textContent }) => textContent?.trim() === label)!.click()
}

it('keeps exactly the links that did not start', async () => {
  const { page, paste } = await open()
  await paste(careers('a'), careers('b'), careers('c'))
  await soon(() => expect(warn).toHaveBeenCalled())
  const said = warn.mock.lastCall![0] as () => string
  expect(said()).toBe('已启动 0 个，已排队 1 个，1 个未启动，1 个网站不支持：额度不足')
  useTasksStore().updateTask({ id: 'a', status: 'RUNNING' })
  expect(said()).toContain('已启动 1 个，已排队 0 个')
  await flushPromises()
  expect(page.get('textarea').element.value).toBe(`${careers('b')}\n${careers('c')}`)
})

it('opens the one task that was started', async () => {
  const { page, paste, router } = await open()
  await paste(careers('a'))
  expect(page.get('textarea').element.value).toBe('')
  await soon(() => expect(router.currentRoute.value.params['id']).toBe('new'))
})

it('keeps no link to a job to which its user wants no second application', async () => {
  const { page, paste } = await open()
  await paste(careers('sent'))
  await soon(() => expect(document.body.textContent).toContain('「青禾」已经投递过'))
  pressAnywhere('不投了')
  await soon(() => expect(page.get('textarea').element.value).toBe(''))
})

it('starts nothing for an empty profile before its user has filled it', async () => {
  ready = false
  const { page, paste } = await open()
  await paste(careers('a'))
  await soon(() => expect(document.body.textContent).toContain('立即开始网申'))
  expect(page.get('textarea').element.value).toBe(careers('a'))
})

it('names the profile whose applications the count in the menu means', async () => {
  const { page } = await open()
  await useProfileStore().fetchProfiles()
  const store = useTasksStore()
  for (const [id, status] of [
    ['a', 'IDLE'],
    ['b', 'SUCCEEDED'],
  ] as const) {
    store.handleTaskUpdate(applicationTask({ id, status, profileId: 2 }))
  }
  await flushPromises()
  expect(page.text()).toContain('档案「实习」里有 2 个投递，其中 1 个待你处理')
  store.handleTaskUpdate(applicationTask({ id: 'c', status: 'QUEUED', profileId: 1 }))
  await flushPromises()
  expect(page.text()).toContain('档案「实习」里还有 1 个待你处理')
  expect(page.text()).toContain('第 1 个开始')
})

it('takes a linked task out of the address before it opens it', async () => {
  const { router } = await open('/dashboard/apply?taskId=t1&source=sidebar')
  await soon(() => expect(router.currentRoute.value.path).toBe('/dashboard/apply/t1'))
  router.back()
  await soon(() =>
    expect(router.currentRoute.value.fullPath).toBe('/dashboard/apply?source=sidebar'),
  )
})

it('lists e-mails beside tasks, by the way to apply, and tells which could not be closed', async () => {
  drafts = ['a', 'b'].map((id) => emailDraftRecord({ id, companyName: `公司${id}` }))
  const { page, router } = await open('/dashboard/apply?type=email&source=sidebar')
  expect(router.currentRoute.value.fullPath).toBe('/dashboard/apply?source=sidebar')
  expect(page.text()).toContain('公司a')
  const press = (text: string) =>
    page
      .findAll('button')
      .find((button) => button.text() === text)!
      .trigger('click')
  await press('批量管理')
  await page.get('input[aria-label="全选可关闭的投递"]').setValue(true)
  await press('关闭所选')
  await soon(() => expect(document.body.textContent).toContain('关闭所选的 2 封邮件投递？'))
  pressAnywhere('关闭')
  const description = '邮件可能刚开始写或已经发出，列表已刷新。'
  await soon(() => expect(warn).toHaveBeenCalledWith('已关闭 1 个，1 个没关掉', { description }))
})
