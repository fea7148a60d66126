import { mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { answered, fakeNetwork } from '@/web/core/api/fake-network'
import { applicationTask } from '@/web/model/testing'
import TaskChat from './TaskChat.vue'
import TaskChatHeader from './TaskChatHeader.vue'

const ask = vi.hoisted(() => vi.fn<() => Promise<boolean>>())
vi.mock('@/web/core/dialogs/open-confirm-dialog', () => ({ openDestructiveConfirmDialog: ask }))

const task = (id: string) => applicationTask({ id })

test('a late yes never closes the task that has come up since', async () => {
  setActivePinia(createPinia())
  fakeNetwork(() => answered({ checkFirst: false }))
  let answer: (yes: boolean) => void = () => {}
  ask.mockImplementation(() => new Promise((resolve) => (answer = resolve)))
  const calm = { loading: false, sending: false, stopping: false, closing: false }
  const chat = mount(TaskChat, {
    shallow: true,
    props: {
      ...calm,
      task: task('a'),
      backLabel: '任务列表',
      draft: '',
      messages: [],
      streaming: null,
      attachments: [],
      confirming: false,
      answeringQuestionId: null,
      waitingKind: null,
      readonlyReason: null,
    },
  })
  const pressClose = async () => {
    ask.mockClear()
    chat.getComponent(TaskChatHeader).vm.$emit('close')
    await vi.waitFor(() => expect(ask).toHaveBeenCalled())
  }
  await pressClose()
  await chat.setProps({ task: task('b') })
  answer(true)
  await new Promise((done) => setTimeout(done))
  expect(chat.emitted('close')).toBeUndefined()

  await pressClose()
  answer(true)
  await vi.waitFor(() => expect(chat.emitted('close')).toHaveLength(1))
  // The parts that the page brings later are still on their way.
  await vi.dynamicImportSettled()
})
