import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { attentionResumeText } from '@/web/model/applications/attention'
import type { ApplicationTaskInput } from '@/web/model/applications/task'
import { classifyWaitingKind } from '@/web/model/applications/waiting-hint'
import { applicationTask } from '@/web/model/testing'
import BrowserPanel from './BrowserPanel.vue'

vi.mock('@/web/features/browser-views', () => ({
  BrowserViewer: { name: 'BrowserViewer', props: ['wakeKey'], render: () => null },
}))

const todo = (action: string, id = crypto.randomUUID()) => ({
  id,
  kind: 'action' as const,
  action,
  createdAt: '2026-12-31T08:00:00.000Z',
})

function open(fields: Partial<ApplicationTaskInput>, isAlone = false) {
  const propsOf = (more: Partial<ApplicationTaskInput>, sending = false) => {
    const task = applicationTask({ status: 'IDLE', ...fields, ...more })
    return {
      task,
      isAiProcessing: task.status === 'RUNNING',
      allowVncInteraction: task.status === 'IDLE',
      waitingKind: classifyWaitingKind(task),
      stopping: false,
      sending,
      isSmall: isAlone,
    }
  }
  const panel = mount(BrowserPanel, { props: propsOf({}) })
  return {
    panel,
    viewer: panel.getComponent({ name: 'BrowserViewer' }),
    action: () => panel.get('.ui-button:not([data-variant=link])'),
    change: (more: Partial<ApplicationTaskInput>, sending?: boolean) =>
      panel.setProps(propsOf(more, sending)),
  }
}

test('a login comes before its button; the button hands back', async () => {
  const { panel, viewer, action } = open({ attention: todo('登录招聘官网') })
  expect(action().attributes('data-variant')).toBe('secondary')
  viewer.vm.$emit('interaction')
  await panel.vm.$nextTick()
  expect(action().attributes('data-variant')).toBe('primary')
  await action().trigger('click')
  expect(panel.emitted('quick-reply')).toEqual([['已完成，请检查当前页面后继续。']])
})

test('a question is answered in the conversation, an interruption at once', async () => {
  const question = { attention: todo('选择最早到岗时间') }
  const sent = { sentAt: '2026-12-31T08:00:00.000Z', attempt: 1 }
  const code = { ...todo('填写邮箱验证码'), emailCode: { ...sent, email: 'l***@mail.example' } }
  for (const attention of [question.attention, code]) {
    expect(open({ attention }).panel.find('h2').exists()).toBe(false)
  }
  const { panel, action, change } = open(question, true)
  await action().trigger('click')
  expect([panel.emitted('focus-composer'), panel.emitted('quick-reply')]).toEqual([[[]], undefined])
  await change({ attention: todo(attentionResumeText) })
  expect(action().attributes('data-variant')).toBe('primary')
})

test('a closed card comes back with the next to-do, and never while the agent works', async () => {
  const { panel, change } = open({ attention: todo('登录招聘官网') })
  const hasCard = () => panel.find('h2').exists()
  await panel.get('[aria-label="关闭提示"]').trigger('click')
  expect(hasCard()).toBe(false)
  await change({ attention: todo('完成滑块验证') })
  expect(hasCard()).toBe(true)
  await change({ status: 'RUNNING' })
  expect(hasCard()).toBe(false)
})

test('the browser is woken by a message and when the agent goes on', async () => {
  const { viewer, change } = open({})
  const keys: unknown[] = []
  for (const [status, sending] of [
    ['IDLE', true],
    ['RUNNING', true],
    ['RUNNING', false],
    ['IDLE', false],
  ] as const) {
    await change({ status }, sending)
    keys.push(viewer.props('wakeKey'))
  }
  expect(keys).toEqual([1, 2, 2, 2])
})
