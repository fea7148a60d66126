import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createApp, type EffectScope, effectScope, nextTick } from 'vue'
import { createMemoryHistory, createRouter, type Router } from 'vue-router'
import { useUserStore } from '@/web/core/session/user-store'
import { useTasksStore } from '@/web/features/tasks'
import type { ApplicationTaskInput } from '@/web/model/applications/task'
import { applicationTask } from '@/web/model/testing'
import { useDeckFeed } from './use-deck-feed'

const NOW = Date.parse('2026-12-31T08:00:00.000Z')
const SECOND = 1000
const MINUTE = 60 * SECOND
const ago = (ms: number) => new Date(NOW - ms).toISOString()
const id = (digit: number) => `a2f8a1e0-0000-4000-8000-00000000000${digit}`

let router: Router
let scope: EffectScope
beforeEach(async () => {
  vi.useFakeTimers({ now: NOW })
  localStorage.clear()
  sessionStorage.clear()
  setActivePinia(createPinia())
  useUserStore().setToken('mine')
  const component = { template: '<p />' }
  router = createRouter({
    history: createMemoryHistory(),
    routes: [
      { path: '/', name: 'home', component },
      { path: '/apply/:id', name: 'apply-detail', component },
    ],
  })
  await router.push('/')
})
afterEach(() => {
  scope.stop()
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

function feed() {
  scope = effectScope()
  const app = createApp({}).use(router)
  return scope.run(() => app.runWithContext(useDeckFeed))!
}
async function update(fields: Partial<ApplicationTaskInput>) {
  useTasksStore().handleTaskUpdate(applicationTask(fields))
  await nextTick()
}
const todo = (digit: number, more = {}) => ({
  id: id(digit),
  kind: 'action' as const,
  action: '填写信息',
  createdAt: ago(0),
  ...more,
})
const sms = (sentAt: string, digit = 1) =>
  todo(digit, { smsCode: { arm: 'dialog', phone: '138****5678', sentAt, attempt: 1 } })

it.each([
  ['3 s', 3 * SECOND, [0, 1, 1]],
  ['5 min', 5 * MINUTE, [1, 1, 1]],
  ['11 min', 11 * MINUTE, [0, 0, 0]],
])('an SMS sent %s ago comes up ten seconds after it was sent', async (_, age, counts) => {
  const { queue } = feed()
  await update({ status: 'RUNNING' })
  await update({ status: 'IDLE', attention: sms(ago(age)) })
  const after = (ms: number) => {
    vi.advanceTimersByTime(ms)
    return queue.value.length
  }
  expect([after(7 * SECOND - 1), after(1), after(20 * MINUTE)]).toEqual(counts)
})

it('an SMS that is asked for anew before its time leaves the first one alone', async () => {
  const { queue } = feed()
  await update({ status: 'IDLE', attention: sms(ago(0)) })
  vi.advanceTimersByTime(5 * SECOND)
  await update({ status: 'IDLE', attention: sms(ago(-5 * SECOND), 2) })
  vi.advanceTimersByTime(9 * SECOND)
  expect(queue.value).toEqual([])
  vi.advanceTimersByTime(SECOND)
  expect(queue.value).toEqual(['task-1'])
})

it('a stop comes up unless its user is there or only its own page can settle it', async () => {
  vi.stubGlobal('vanduDesktop', { shellVersion: 1 })
  const { queue } = feed()
  await router.push('/apply/here')
  const tasks = [{ id: 'here' }, { id: 'away' }, { id: 'pc', browserProvider: 'desktop' as const }]
  for (const status of ['RUNNING', 'IDLE'] as const) {
    for (const task of tasks) useTasksStore().handleTaskUpdate(applicationTask({ ...task, status }))
    await nextTick()
  }
  expect(queue.value).toEqual(['away'])
})

it('offers a question that waited before once in each tab; a login by hand not at all', async () => {
  await update({ id: 'asks', status: 'IDLE', attention: todo(1) })
  await update({ id: 'login', status: 'IDLE', attention: todo(2, { action: '登录招聘官网' }) })
  expect(feed().queue.value).toEqual(['asks'])
  scope.stop()
  expect(feed().queue.value).toEqual([])
})
