import { expect, test } from 'vitest'
import { type DesktopTask, newTask } from '@/src/main/tasks'
import { emptyState } from '@/src/main/tasks/testing'
import { createGoOn } from './go-on'

const card = { id: '1', summary: '', status: 'pending' } as const

test.each<[boolean, Partial<DesktopTask>]>([
  [true, { status: 'idle' }],
  [true, { status: 'needs_user' }],
  [false, { status: 'needs_user', submissionConfirmation: card }],
  [false, { status: 'stopped' }],
  [false, { status: 'running', epoch: 'e' }],
])('an agent goes on after its user’s press: %s, where the task is %o', (goesOn, fields) => {
  const state = emptyState(7)
  const task = newTask(state, { kind: 'application' })
  Object.assign(task, fields)
  createGoOn({ state, drainQueue: () => {} })(task.id, '下一步')
  expect(task.pending.map(({ text }) => text)).toEqual(
    goesOn ? ['我已点击网页上的「下一步」，请接着填写。'] : [],
  )
})
