import { expect, test, vi } from 'vitest'
import { type DesktopTask, newTask } from '@/src/main/tasks'
import { emptyState } from '@/src/main/tasks/testing'
import { createAccountChange } from './change-account'

test('the server learns at the next login of runs that ended with the client or the login', async () => {
  const state = emptyState(7)
  const [ended, , working] = (['running', 'stopped', 'idle'] as const).map((status) =>
    newTask(state, { kind: 'application', status }),
  )
  const reportStopped = vi.fn<(task: DesktopTask) => void>()
  const nothing = () => {}
  const changeAccount = createAccountChange({
    state,
    isLeased: (id) => id === working?.id,
    stopTask: async () => {},
    reportStopped,
    createTab: async () => {},
    demoUrl: () => '',
    forgetEarlierLogins: async () => {},
    openLogin: nothing,
    shown: { layout: nothing, publish: nothing, clearPreview: nothing, returnDetached: nothing },
    track: nothing,
  })
  const account = state.metadata!
  await changeAccount({ ...account, account: null })
  expect(reportStopped).not.toHaveBeenCalled()
  await changeAccount(account)
  expect(reportStopped.mock.calls).toEqual([[ended], [working]])
})
