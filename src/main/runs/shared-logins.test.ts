import { expect, test } from 'vitest'
import { type DesktopTask, newTask } from '@/src/main/tasks'
import { emptyState } from '@/src/main/tasks/testing'
import { TaskControls } from './leases'
import { shareLogins } from './shared-logins'

const login = { id: '1', kind: 'action', action: '登录招聘网站', createdAt: '' } as const

test.each<[string, Partial<DesktopTask>, boolean]>([
  ['a site has let its user in', { status: 'needs_user', todo: null }, true],
  ['the login is still to be made', { status: 'needs_user' }, false],
  ['the agent was stopped', { status: 'stopped', todo: null }, false],
])('once %s, those that wait there go on', async (_, outcome, isHelp) => {
  const state = emptyState(7)
  const leases = new TaskControls()
  const reopened: unknown[] = []
  const goOn = { afterLogin: (taskId: string) => reopened.push(taskId) > 0 }
  const reopenPage = async (task: DesktopTask) => reopened.push(task)
  shareLogins({ state, leases, goOn, reopenPage })
  const add = (url: string) =>
    Object.assign(newTask(state, { kind: 'application', url }), { todo: login })
  const [first, same] = ['https://a.example/1', 'https://a.example/2', 'https://b.example/'].map(
    add,
  )
  const work = () => {
    leases.acquire(first!.id)
    leases.stop(first!.id)
  }
  work()
  Object.assign(first!, outcome)
  work()
  await new Promise(setImmediate)
  expect(reopened).toEqual(isHelp ? [same, same!.id] : [])
})
