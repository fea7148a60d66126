import { expect, test } from 'vitest'
import type { ApplicationTaskInput } from '@/web/model/applications/task'
import { applicationTask } from '@/web/model/testing'
import { attentionDoneText, attentionKinds, attentionLabel } from './attention-kinds'
import {
  attentionKey,
  humanActionAttention,
  sortAttentionTasks,
  taskAttentionKind,
  taskDeckItemKey,
} from './attention-rules'
import { attention, confirmation } from './testing'

const idleTask = (fields: Partial<ApplicationTaskInput> = {}) =>
  applicationTask({ status: 'IDLE', ...fields })

const sentAt = '2026-12-31T08:00:00.000Z'
const sent = Date.parse(sentAt)
const SECOND = 1000
const MINUTE = 60 * SECOND

const smsTask = (fields = {}, arm = 'dialog') =>
  idleTask({
    attention: attention({ smsCode: { arm, phone: '138****5678', sentAt, attempt: 1 }, ...fields }),
  })
const emailTask = (fields = {}) =>
  idleTask({
    attention: attention({ emailCode: { email: 'zh***@qq.com', sentAt, attempt: 1 }, ...fields }),
  })
const region = { x: 0, y: 0, width: 1, height: 1, viewportWidth: 800, viewportHeight: 600 }
const captchaTodo = attention({
  kind: 'verification',
  visualCaptcha: { arm: 'dialog', type: 'slide', region },
})
const pendingSubmission = { kind: 'manual_submit', instructions: '请点击投递' } as const

const cases = [
  ['a running task', { ...smsTask(), status: 'RUNNING' as const }, MINUTE, null],
  ['an SMS still on its way', smsTask(), 10 * SECOND - 1, 'question'],
  ['an SMS that has arrived', smsTask(), 10 * SECOND, 'sms'],
  ['an expired SMS', smsTask(), 10 * MINUTE, 'question'],
  ['the control group', smsTask({}, 'control'), MINUTE, 'question'],
  ['an e-mail code', emailTask(), 10 * MINUTE - 1, 'email'],
  ['an expired e-mail code', emailTask(), 10 * MINUTE, 'question'],
  ['a captcha', idleTask({ attention: captchaTodo }), 0, 'visual'],
  [
    'a captcha after an approval',
    idleTask({
      attention: captchaTodo,
      submissionConfirmation: confirmation({ status: 'approved' }),
    }),
    0,
    'manual',
  ],
  ['a confirmation', idleTask({ submissionConfirmation: confirmation() }), 0, 'confirm'],
  [
    'a step by hand',
    idleTask({ submissionConfirmation: confirmation(), pendingSubmission }),
    0,
    'manual',
  ],
  [
    'a broken turn',
    idleTask({ attention: attention({ action: '继续未完成的填写' }) }),
    0,
    'interrupted',
  ],
  ['nothing known', idleTask(), 0, 'question'],
] as const
test.each(cases)('%s', (_, task, age, kind) => {
  expect(taskAttentionKind(task, sent + age)).toBe(kind)
})
test('each kind of to-do is found in some task', () => {
  const found = new Set(cases.flatMap(([, , , kind]) => kind ?? []))
  expect([...found].toSorted()).toEqual(Object.keys(attentionKinds).toSorted())
})

test('codes come first, the older one before the newer', () => {
  const newer = { ...smsTask({ createdAt: '2026-12-31T08:02:00.000Z' }), id: 'newer' }
  const older = { ...smsTask({ createdAt: '2026-12-31T08:01:00.000Z' }), id: 'older' }
  const email = { ...emailTask({ createdAt: '2026-12-31T07:00:00.000Z' }), id: 'email' }
  const running = idleTask({ status: 'RUNNING' })
  const order = sortAttentionTasks([email, newer, running, older], sent + MINUTE)
  expect(order.map(({ task }) => task.id)).toEqual(['older', 'newer', 'email'])
})

test('a to-do keeps its key until something else is asked', () => {
  const confirm = idleTask({ submissionConfirmation: confirmation() })
  expect(taskDeckItemKey(confirm, 'confirm')).toBe(`task-1:confirm:${confirmation().id}`)
  expect(taskDeckItemKey(idleTask(), 'question')).toBe('task-1:question:unidentified')
  const approved = confirmation({ status: 'approved' })
  expect(attentionKey(idleTask({ submissionConfirmation: approved }))).toBeNull()
})

test('a site login in the client’s own browser is no take-over', () => {
  const login = { attention: attention({ action: '请登录账号' }) }
  expect(humanActionAttention(idleTask(login))).toBe('login')
  expect(humanActionAttention(idleTask({ ...login, browserProvider: 'desktop' }))).toBeNull()
})

test('the texts name the step and what became of it', () => {
  const save = idleTask({ submissionConfirmation: confirmation({ operation: 'save' }) })
  expect(attentionLabel(save, 'confirm')).toBe('确认暂存')
  expect(attentionLabel(idleTask({ pendingSubmission }), 'manual')).toBe('手动完成投递')
  expect(attentionDoneText('confirm', { approved: false })).toBe('已暂缓，可继续修改申请内容')
  expect(attentionDoneText('confirm', { approved: true })).toBe('已确认，助手正在投递')
})
