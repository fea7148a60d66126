import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { answered, fakeNetwork, type SentRequest } from '@/web/core/api/fake-network'
import { answerSubmissionConfirmation } from '@/web/features/tasks/task-api'
import { SENDS_NOTHING } from '@/web/model/applications/form-changes'
import { SubmissionConfirmation } from '@/web/model/applications/task'
import SubmissionConfirmationCard from './SubmissionConfirmationCard.vue'

const confirmation = (fields = {}) => ({
  id: 'c2f8a1e0-0000-4000-8000-000000000000',
  summary: '姓名：张三',
  status: 'pending',
  ...fields,
})

const open = (fields = {}, props = {}) =>
  mount(SubmissionConfirmationCard, {
    props: { confirmation: SubmissionConfirmation.parse(confirmation(fields)), ...props },
  })
type Card = ReturnType<typeof open>
const buttons = (card: Card) => card.findAll('button').map((button) => button.text())
async function pressAll(card: Card) {
  for (const button of card.findAll('button')) await button.trigger('click')
  return card.emitted('respond')
}

test('declining a save reaches the server as a refusal', async () => {
  const sent: SentRequest[] = []
  fakeNetwork((request) => {
    sent.push(request)
    const times = { createdAt: '2026-12-31T08:00:00.000Z', updatedAt: '2026-12-31T08:00:00.000Z' }
    return answered({
      ...times,
      id: 'task-1',
      uid: 1,
      status: 'IDLE',
      pendingSubmission: null,
      attention: null,
    })
  })
  const card = open({ operation: 'save' })
  expect(buttons(card)).toEqual(['确认暂存', '暂不保存'])
  await card.findAll('button')[1]!.trigger('click')
  const [approved] = card.emitted<[boolean]>('respond')![0]!
  await answerSubmissionConfirmation('task-1', confirmation().id, approved)
  expect(sent[0]).toMatchObject({ body: { confirmationId: confirmation().id, approved: false } })
})

test('both answers are open only while the request waits', async () => {
  expect(await pressAll(open())).toEqual([[true], [false]])
  expect(await pressAll(open({}, { disabled: true }))).toBeUndefined()
  expect(await pressAll(open({}, { busy: true }))).toBeUndefined()
  const approved = open({ status: 'approved' })
  expect(buttons(approved)).toEqual(['已确认，正在投递', '需要修改'])
  expect(await pressAll(approved)).toBeUndefined()
})

test('says what its button does, also beside the consequences, but for a form that is gone', () => {
  const hint = '后续投递仍需单独确认'
  expect(open({ operation: 'save', consequences: '官网会保留 7 天' }).text()).toContain(hint)
  const lost = { operation: 'save', consequences: `官网页面已经关闭。${SENDS_NOTHING}` }
  expect(open(lost).text()).not.toContain(hint)
})
