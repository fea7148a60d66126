import { expect, it } from 'vitest'
import type { GuardedPage } from '@/platform/agent-pages'
import type { Attendant, PageRequest } from '@/platform/chromium/page-access'
import { testServer } from '@/platform/server/test-client'
import { createAgentCommands } from './agent-commands'

/** A page that says this as it is left, once something in it has been pressed. */
function pageWithLastWord(lastWord: PageRequest) {
  let attendant: Attendant | undefined
  const page = {
    destroyed: false,
    debugger: { on: () => () => {} },
    attend(given: Attendant) {
      attendant = given
      return { holdRequests: async () => {}, tell: () => {}, ask: async () => [] }
    },
  } as unknown as GuardedPage
  const click = async () => {
    attendant?.onTold('pressed ')
    await attendant?.onRequest(lastWord)
    attendant?.onTold('new page')
  }
  return { page, click }
}

it('never presses again where nobody can tell what a page has sent as it was left', async () => {
  const server = testServer()
  const [task] = server.store.tasks.all()
  const { page, click } = pageWithLastWord({
    url: 'https://jobs.example/x',
    method: 'POST',
    headers: '',
    body: 'eJyrVkrOT0lVslIyVNJRSs7PLShKLS4GAC3yBYc=',
    isDocument: false,
    isForm: false,
    isAside: true,
  })
  const parts = {
    ...server,
    pages: {
      browserOf: () => ({ front: { nextDocument: async () => true } }),
      front: () => page,
      click,
    },
    album: { changesSinceShown: () => [] },
  }
  const commands = createAgentCommands(
    parts as unknown as Parameters<typeof createAgentCommands>[0],
  )
  const input = { text: '', isUsers: true, approved: 'card', newFiles: [] }
  const turn = { taskId: task!.id, epoch: '', token: '', input, waitsForLogin: false }
  const submit = () => commands.carryOut(turn, { action: 'cloud', step: 'submit', x: 1, y: 1 })
  expect(await submit()).toEqual({ sent: 'unclear' })
  await expect(submit()).rejects.toThrow('结果不明，不能再次提交')
}, 20_000)
