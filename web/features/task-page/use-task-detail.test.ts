import { mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { defineComponent, h, ref } from 'vue'
import { answered, fakeNetwork, refused, type SentRequest } from '@/web/core/api/fake-network'
import { useUserStore } from '@/web/core/session/user-store'
import { useTasksStore } from '@/web/features/tasks'
import type { TaskMessageInput } from '@/web/model/applications/task-message'
import { taskRecord } from '@/web/model/testing'
import { useTaskDetail } from './use-task-detail'

const upload = vi.hoisted(() => vi.fn<() => Promise<object>>())
vi.mock('@/web/core/upload-material', () => ({ uploadMaterial: upload }))

/** A stream that is open and has nothing to tell. */
class QuietStream extends EventTarget {
  static readonly OPEN = 1
  readonly readyState = 1
  close(): void {}
}
vi.stubGlobal('EventSource', QuietStream)

const AT = '2026-12-31T08:00:00.000Z'
const said = (taskId: string, id: string, text: string, more = {}): TaskMessageInput => ({
  id,
  taskId,
  turn: 1,
  seq: 1,
  role: 'assistant',
  type: 'text',
  content: { type: 'text', text, ...more },
  createdAt: AT,
})

/** What the server does with the calls that a case is about; the rest is an idle task. */
type Server = (request: SentRequest) => Response | Promise<Response> | undefined
let server: Server

beforeEach(() => {
  setActivePinia(createPinia())
  useUserStore().setToken('mine')
  server = () => undefined
  fakeNetwork((request) => {
    const [, , , id = '', call] = request.path.split('/')
    const usual =
      call === 'messages' ? [said(id, `${id}-1`, `来自${id}`)] : taskRecord({ id, status: 'IDLE' })
    return server(request) ?? answered(usual)
  })
})

function open(first = 'a') {
  const taskId = ref(first)
  let detail!: ReturnType<typeof useTaskDetail>
  const page = mount(
    defineComponent(() => {
      detail = useTaskDetail(() => taskId.value)
      return () => h('div')
    }),
  )
  const texts = () =>
    detail.messages.value.map(({ content }) => (content.type === 'text' ? content.text : ''))
  return { taskId, detail, page, texts }
}

test("a late answer never shows one task's words under another", async () => {
  let answerLate: (response: Response) => void = () => {}
  server = ({ path }) =>
    path === '/apply/tasks/a/messages'
      ? new Promise((resolve) => (answerLate = resolve))
      : undefined
  const { taskId, texts, detail, page } = open()
  taskId.value = 'b'
  await vi.waitFor(() => expect(texts()).toEqual(['来自b']))
  answerLate(answered([said('a', 'a-1', '来自a')]))
  await new Promise((done) => setTimeout(done))
  expect(texts()).toEqual(['来自b'])
  expect(detail.loading.value).toBe(false)
  page.unmount()
  expect(useTasksStore().activeTaskId).toBeNull()
})

test.each([
  [502, 'unconfirmed'],
  [409, 'failed'],
])('a message that meets a %i stays in the field, and is %s above', async (status, delivery) => {
  server = ({ method }) => (method === 'POST' ? refused(status) : undefined)
  const { detail } = open()
  await vi.waitFor(() => expect(detail.canSend.value).toBe(true))
  detail.draft.value = '手机号改一下'
  await detail.submitDraft()
  expect(detail.draft.value).toBe('手机号改一下')
  const guess = detail.messages.value.at(-1)!
  expect(guess.content).toMatchObject({ delivery })

  // It has, after all.
  const content = { type: 'text' as const, text: '手机号改一下', delivery: 'queued' as const }
  useTasksStore().handleTaskMessage({ ...guess, seq: 0, content })
  expect(detail.messages.value.find(({ id }) => id === guess.id)?.content).toEqual(content)
})

test('a file is uploaded once, however often its message is sent', async () => {
  let isDown = true
  upload.mockResolvedValue({ id: 5 })
  server = ({ method }) => (method === 'POST' && isDown ? refused(502) : undefined)
  const { detail } = open()
  await vi.waitFor(() => expect(detail.canSend.value).toBe(true))
  detail.addAttachments([new File(['x'], 'a.pdf'), new File([], '空.pdf')])
  await detail.submitDraft()
  isDown = false
  await detail.submitDraft()
  expect(upload).toHaveBeenCalledTimes(1)
  expect(detail.attachments.value).toEqual([])
})
