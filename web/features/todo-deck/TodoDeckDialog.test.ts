import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { nextTick } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { answered, fakeNetwork, type SentRequest } from '@/web/core/api/fake-network'
import { useUserStore } from '@/web/core/session/user-store'
import { useEmailTodosStore } from '@/web/features/email-applications'
import { useTasksStore } from '@/web/features/tasks'
import type { ApplicationTaskInput } from '@/web/model/applications/task'
import { applicationTask, emailDraftRecord, taskRecord } from '@/web/model/testing'
import { toast } from '@/web/ui/toast'
import TodoDeckDialog from './TodoDeckDialog.vue'

vi.mock('@/web/core/upload-material', () => ({ uploadMaterial: async () => ({ id: 7 }) }))

const success = vi.spyOn(toast, 'success')
const minutesAgo = (count: number) => new Date(Date.now() - count * 60_000).toISOString()
const id = (digit: number) => `a2f8a1e0-0000-4000-8000-00000000000${digit}`

const sent: { request: SentRequest; answer: (response: Response) => void }[] = []
const posted = (end: string) => sent.find(({ request }) => request.path.endsWith(end))
async function answer(end: string, response: Response) {
  await vi.waitFor(() => expect(posted(end)).toBeDefined())
  sent.splice(sent.indexOf(posted(end)!), 1)[0]!.answer(response)
  await flushPromises()
}

let close = () => {}
beforeEach(() => {
  localStorage.clear()
  setActivePinia(createPinia())
  useUserStore().setToken('mine')
  success.mockClear()
  sent.length = 0
  fakeNetwork((request) =>
    request.path === '/tracking'
      ? answered({ id: 1 })
      : new Promise((resolve) => sent.push({ request, answer: resolve })),
  )
})
afterEach(() => close())

type Attention = ApplicationTaskInput['attention']

/** Waits since `digit` minutes: the higher, the earlier in the list. */
const waitingTask = (name: string, digit: number, attention: object): ApplicationTaskInput =>
  taskRecord({
    id: name,
    company: name,
    status: 'IDLE',
    attention: { id: id(digit), createdAt: minutesAgo(digit), ...attention } as Attention,
  })
const smsTask = (name: string, digit: number) => {
  const smsCode = { arm: 'dialog', phone: '138****5678', sentAt: minutesAgo(digit), attempt: 1 }
  return waitingTask(name, digit, { kind: 'action', action: '填写短信验证码', smsCode })
}
const wholePage = { x: 0, y: 0, width: 1, height: 1, viewportWidth: 1280, viewportHeight: 800 }
const captchaTask = (name: string, digit: number) => {
  const visualCaptcha = { arm: 'dialog', type: 'slide', region: wholePage }
  return waitingTask(name, digit, { kind: 'verification', action: '完成滑块验证', visualCaptcha })
}
const confirmation = { id: id(9), operation: 'save', summary: '姓名', status: 'pending' } as const

const open = (...tasks: ApplicationTaskInput[]) => openAt('/', ...tasks)
async function openAt(path: string, ...tasks: ApplicationTaskInput[]) {
  const component = { template: '<p />' }
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [
      { path: '/', name: 'home', component },
      { path: '/progress', component },
      { path: '/apply-job/1', name: 'apply-job', component },
      { path: '/apply/:id', name: 'apply-detail', component },
    ],
  })
  await router.push(path)
  const store = useTasksStore()
  tasks.toReversed().forEach((task) => store.handleTaskUpdate(applicationTask(task)))
  store.hasLoaded = true
  const deck = mount(TodoDeckDialog, {
    props: {
      queue: tasks.map((task) => task.id),
      'onUpdate:queue': (queue: string[]) => deck.setProps({ queue }),
    },
    global: { plugins: [router] },
    attachTo: document.body,
  })
  close = () => deck.unmount()
  await flushPromises()
  const offer = async (...queue: string[]) => {
    await deck.setProps({ queue })
    await flushPromises()
  }
  return { router, store, offer }
}

const dialog = () => document.querySelector<HTMLElement>('[role=dialog]')
const listed = () =>
  [...document.querySelectorAll('[aria-label=待办列表] li')].map((row) => row.textContent[0])
const shown = () => dialog()?.querySelector('h3 + p')?.textContent?.[0]
async function press(name: string) {
  // Vue takes no press in the very millisecond in which the button has come.
  await new Promise((resolve) => setTimeout(resolve, 2))
  const buttons = [...document.querySelectorAll('button')]
  buttons.find(({ textContent }) => textContent?.trim().startsWith(name))!.click()
  await flushPromises()
}
async function enterCode(code: string) {
  const field = dialog()!.querySelector('input')!
  field.value = code
  field.dispatchEvent(new Event('input'))
  await nextTick()
  dialog()!
    .querySelector('form')!
    .dispatchEvent(new Event('submit', { cancelable: true }))
  await flushPromises()
}
const running = (name: string) => answered(taskRecord({ id: name, status: 'RUNNING' }))

it('puts off what the user does not want now, and keeps still while a code is on its way', async () => {
  await open(smsTask('A', 5), smsTask('B', 4), smsTask('C', 3))
  expect(listed()).toEqual(['A', 'B', 'C'])
  await press('下一条')
  expect([shown(), ...listed()]).toEqual(['B', 'B', 'C', 'A'])

  await enterCode('12 34 56')
  await press('A')
  await press('下一条')
  document.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))
  await flushPromises()
  expect([shown(), ...listed()]).toEqual(['B', 'B', 'C', 'A'])
  expect(posted('sms-code')?.request.body).toEqual({ attentionId: id(4), code: '123456' })
})

it('sends the file that an agent asks for, from where it is asked for', async () => {
  const attention = {
    id: id(1),
    kind: 'action',
    action: '上传证件照',
    createdAt: minutesAgo(1),
  } as const
  await open(taskRecord({ id: 'A', company: 'A', status: 'IDLE', attention }))
  const field = document.querySelector<HTMLInputElement>('input[type=file]')!
  Object.defineProperty(field, 'files', { value: [new File(['photo'], '证件照.jpg')] })
  field.dispatchEvent(new Event('change'))
  await vi.waitFor(() => expect(posted('/message')).toBeDefined())
  expect(posted('/message')!.request.body).toMatchObject({ message: '', attachmentIds: [7] })
  await answer('/message', running('A'))
  expect(dialog()).toBeNull()
})

it('offers nothing for a code that has yet to reach its user', async () => {
  await open(smsTask('A', 5), smsTask('B', 0), smsTask('C', 3))
  expect(listed()).toEqual(['A', 'C'])
})

it('goes on to what has come up meanwhile, not to what was put off', async () => {
  const { store, offer } = await open(smsTask('A', 5), smsTask('B', 4), smsTask('C', 3))
  for (const name of ['B', 'C', 'A']) {
    await press('下一条')
    expect(shown()).toBe(name)
  }
  store.handleTaskUpdate(applicationTask(smsTask('D', 6)))
  await offer('A', 'B', 'C', 'D')
  await press('下一条')
  expect(shown()).toBe('D')
})

it('closes with a word after the only to-do, and tells the end of several', async () => {
  await open(smsTask('A', 5))
  await enterCode('123456')
  await answer('sms-code', running('A'))
  expect(dialog()).toBeNull()
  expect(success).toHaveBeenCalledWith('验证码已提交，助手正在登录', expect.anything())
  close()

  await open(smsTask('B', 5), smsTask('C', 4))
  for (const name of ['B', 'C']) {
    // One after the other, as the deck offers them.
    /* oxlint-disable no-await-in-loop */
    await vi.waitFor(() => expect(shown()).toBe(name))
    await enterCode('123456')
    await answer('sms-code', running(name))
    /* oxlint-enable no-await-in-loop */
  }
  await vi.waitFor(() => expect(dialog()?.textContent).toContain('都处理好了'))
})

it('ticks nothing off that has to be done again', async () => {
  const { store, offer } = await open(smsTask('A', 5), smsTask('B', 4))
  await enterCode('123456')
  await answer('sms-code', running('A'))
  const ticked = () => dialog()?.querySelector('[aria-label=已处理]')
  expect(ticked()?.textContent).toContain('A')
  store.handleTaskUpdate(applicationTask(smsTask('A', 3)))
  await offer('A', 'B')
  expect(ticked()).toBeNull()
})

it('comes back with the rest once the user has left the page of one', async () => {
  const { router } = await open(smsTask('A', 5), smsTask('B', 4))
  await press('去网页里自己输')
  expect(router.currentRoute.value.fullPath).toBe('/apply/A?source=human_action_dialog')
  expect(dialog()).toBeNull()
  await router.push('/progress')
  await flushPromises()
  expect(shown()).toBe('B')
})

it('shows who comes in by the page of one application only what that one needs', async () => {
  const { router } = await openAt('/apply/B', smsTask('A', 5), captchaTask('B', 4))
  expect(shown()).toBe('B')
  expect(dialog()?.textContent).not.toContain('下一条')
  await router.push('/progress')
  await flushPromises()
  await press('下一条')
  expect(shown()).toBe('A')
})

it('leaves who goes to one application alone with it, until they move on', async () => {
  const { router } = await open(smsTask('A', 5), smsTask('B', 4))
  await router.push('/apply/A')
  await flushPromises()
  expect(dialog()).toBeNull()
  await router.push('/progress')
  await flushPromises()
  expect(listed()).toEqual(['A', 'B'])
})

it('takes nobody from the page of an application to e-mails', async () => {
  const { router, offer } = await open()
  await router.push('/apply/A')
  useEmailTodosStore().syncProfile(1, [emailDraftRecord()])
  useTasksStore().handleTaskUpdate(applicationTask(captchaTask('A', 5)))
  await offer('A')
  expect(shown()).toBe('A')
  useTasksStore().handleTaskUpdate(applicationTask({ id: 'A', status: 'RUNNING' }))
  await flushPromises()
  expect(dialog()).toBeNull()
})

it('keeps off a page on which its user is confirming something else', async () => {
  const { router } = await openAt('/apply-job/1', smsTask('A', 5))
  expect(dialog()).toBeNull()
  await router.push('/progress')
  await vi.waitFor(() => expect(shown()).toBe('A'))
  close()

  const fields = { id: 'A', status: 'IDLE', submissionConfirmation: confirmation } as const
  await openAt('/apply/A', smsTask('B', 4), taskRecord(fields))
  expect(dialog()).toBeNull()
  close()

  const { offer } = await open(smsTask('A', 5))
  await press('去网页里自己输')
  useTasksStore().handleTaskUpdate(applicationTask(smsTask('B', 4)))
  await offer('B')
  expect(dialog()).toBeNull()
})

it("brings up over an application's page what that one needs, and nothing for others", async () => {
  const { store, offer } = await openAt('/apply/A', taskRecord({ id: 'A', status: 'RUNNING' }))
  store.handleTaskUpdate(applicationTask(smsTask('B', 5)))
  await offer('B')
  expect(dialog()).toBeNull()
  store.handleTaskUpdate(applicationTask(smsTask('A', 4)))
  await offer('B', 'A')
  // Its conversation takes the code.
  expect(dialog()).toBeNull()
  store.handleTaskUpdate(applicationTask(captchaTask('A', 3)))
  await offer('B', 'A')
  await vi.waitFor(() => expect(shown()).toBe('A'), { timeout: 3_000 })
  expect(dialog()?.textContent).not.toContain('下一条')
})

it('takes in the e-mails that are written meanwhile', async () => {
  await open(smsTask('A', 5), smsTask('B', 4))
  for (const count of [1, 2]) {
    const written = ['一', '二'].slice(0, count).map((name) => emailDraftRecord({ id: name }))
    useEmailTodosStore().syncProfile(1, written)
    // The second one is written while the first one is listed.
    // oxlint-disable-next-line no-await-in-loop
    await flushPromises()
  }
  expect(listed()).toHaveLength(4)
})

it("offers a task's second question, which has no key of its own either", async () => {
  const asking = { id: 'A', company: 'A', status: 'IDLE' } as const
  const { store, offer } = await open(taskRecord(asking))
  const questions = [{ id: 'city', question: '想去哪个城市？', options: [{ label: '北京' }] }]
  const content = { type: 'tool_call', name: 'ask_user_question', callId: 'one' }
  const message = { id: 'm', taskId: 'A', turn: 1, seq: 1, role: 'assistant', type: 'tool_call' }
  const asked = { ...message, createdAt: minutesAgo(1) }
  await answer(
    'messages',
    answered([{ ...asked, content: { ...content, arguments: { questions } } }]),
  )
  await press('北京')
  await press('提交')
  await answer('user-question', answered({ accepted: true, continued: true }))
  expect(dialog()).toBeNull()

  store.handleTaskUpdate(applicationTask({ ...asking, status: 'RUNNING' }))
  await offer()
  store.handleTaskUpdate(applicationTask(asking))
  await offer('A')
  expect(shown()).toBe('A')
})

it('keeps its size and its card when something more urgent joins', async () => {
  const { store, offer } = await open(smsTask('A', 4))
  const size = dialog()!.getAttribute('style')
  store.handleTaskUpdate(applicationTask(smsTask('B', 5)))
  await offer('A', 'B')
  expect(shown()).toBe('A')
  expect(dialog()!.getAttribute('style')).toBe(size)
  await press('下一条')
  expect(listed()).toEqual(['B', 'A'])
})

it('lets no press that was meant for one to-do meet the next one', async () => {
  const { store } = await open(smsTask('A', 5), smsTask('B', 4))
  store.handleTaskUpdate(applicationTask(taskRecord({ id: 'A', status: 'RUNNING' })))
  await flushPromises()
  expect(dialog()?.textContent).toContain('这一项不用再处理了')
  expect(dialog()?.querySelector('form')).toBeNull()
  await press('看下一条')
  expect(shown()).toBe('B')
})

it('does not close under the hands of who is seeing to things in it', async () => {
  const { store } = await open(smsTask('A', 5), smsTask('B', 4))
  await enterCode('123456')
  await answer('sms-code', running('A'))
  await vi.waitFor(() => expect(shown()).toBe('B'))
  store.handleTaskUpdate(applicationTask(taskRecord({ id: 'B', status: 'RUNNING' })))
  await flushPromises()
  expect(dialog()?.textContent).toContain('这一项不用再处理了')
  await vi.waitFor(() => expect(dialog()?.textContent).toContain('都处理好了'))
})

it('offers all that waits, and goes when what brought it up has settled itself', async () => {
  const { store, offer } = await open(smsTask('A', 5), smsTask('B', 4))
  await offer()
  expect(dialog()).toBeNull()
  await offer('B')
  expect(listed()).toEqual(['B', 'A'])
  store.handleTaskUpdate(applicationTask({ ...smsTask('B', 4), status: 'RUNNING' }))
  await flushPromises()
  expect(dialog()).toBeNull()
})

it('leads to the page of a task whose step was declined', async () => {
  const fields = { id: 'A', company: 'A', status: 'IDLE', submissionConfirmation: confirmation }
  const { router } = await open(taskRecord(fields as Partial<ApplicationTaskInput>))
  await press('暂不保存')
  expect(posted('submission-confirmation')?.request.body).toMatchObject({ approved: false })
  await answer('submission-confirmation', answered(taskRecord({ id: 'A', status: 'IDLE' })))
  expect(router.currentRoute.value.params['id']).toBe('A')
  expect(success).toHaveBeenCalledWith('已暂停提交，可在当前申请中说明需要修改的内容')
})

it('keeps to itself an application that is sent once more, for its site has got nothing', async () => {
  const card = { ...confirmation, operation: 'received' as const }
  const fields = { id: 'A', company: 'A', status: 'IDLE' as const, submissionConfirmation: card }
  const { router } = await open(taskRecord(fields))
  await press('没有收到')
  await answer('submission-confirmation', running('A'))
  expect(router.currentRoute.value.path).toBe('/')
  expect(success.mock.calls).toMatchObject([['助手会重新填写并投递', {}]])
})

it('never undoes a newer update by an older reply', async () => {
  const { store } = await open(smsTask('A', 5))
  await enterCode('123456')
  const later = { updatedAt: minutesAgo(-1) }
  store.handleTaskUpdate(applicationTask({ ...smsTask('A', 2), ...later }))
  await answer('sms-code', running('A'))
  expect(store.tasks[0]?.status).toBe('IDLE')
  // The same task has come to its next stop meanwhile.
  expect(shown()).toBe('A')
})
