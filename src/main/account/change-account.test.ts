import { expect, test, vi } from 'vitest'
import { type DesktopTask, newTask } from '@/src/main/tasks'
import { emptyState } from '@/src/main/tasks/testing'
import { createAccountChange } from './change-account'

test('the server learns at the next login of runs that ended with the client', async () => {
  const state = emptyState(7)
  const [ended] = (['running', 'stopped'] as const).map((status) =>
    newTask(state, { kind: 'application', status }),
  )
  const reportStopped = vi.fn<(task: DesktopTask) => void>()
  const nothing = () => {}
  const changeAccount = createAccountChange({
    state,
    isLeased: () => false,
    stopTask: async () => {},
    reportStopped,
    createTab: async () => {},
    demoUrl: () => '',
    openLogin: nothing,
    shown: { layout: nothing, publish: nothing, clearPreview: nothing },
    track: nothing,
  })
  await changeAccount(state.metadata!)
  expect(reportStopped.mock.calls).toEqual([[ended]])
})
