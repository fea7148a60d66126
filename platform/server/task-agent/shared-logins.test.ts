import { expect, it } from 'vitest'
import { testServer } from '@/platform/server/test-client'
import { createSharedLogins } from './shared-logins'

const MINUTE = 60_000

function begin() {
  const { store, clock, tasks, browsers } = testServer()
  const logins = createSharedLogins({
    store,
    clock,
    browsers: { ...browsers, keepLogin: async () => true },
  })
  const url = 'https://one.example/jobs/1'
  const first = tasks.update(tasks.add({ uid: 7, url }), { status: 'RUNNING' })
  logins.begin(first)
  const asksForLogin = {
    id: crypto.randomUUID(),
    kind: 'action',
    action: '登录招聘网站',
    createdAt: new Date(clock.now()).toISOString(),
  } as const
  return {
    logins,
    clock,
    first,
    change: (changes: Parameters<typeof tasks.update>[1]) => tasks.update(first, changes),
    asksForLogin,
    add: () => tasks.add({ uid: 7, url }),
    hasToWait: (at: string) => logins.hasToWait({ ...first, id: '', url: at }),
  }
}
type Begun = ReturnType<typeof begin>

it.each<[string, (begun: Begun) => unknown]>([
  ['it sees a form', ({ logins, first }) => logins.pass(first)],
  ['its user has logged in', ({ logins, first }) => logins.open(first)],
  ['it rests', ({ change }) => change({ status: 'IDLE' })],
  ['it is closed', ({ change }) => change({ status: 'CLOSED' })],
  ['it takes a minute', ({ clock }) => clock.advance(MINUTE)],
  [
    'nobody logs in for three minutes',
    ({ change, clock, asksForLogin }) => {
      change({ status: 'IDLE', attention: asksForLogin })
      clock.advance(3 * MINUTE)
    },
  ],
])('has others at its site wait for the first application until %s', async (_, end) => {
  const begun = begin()
  expect(begun.hasToWait('https://two.example/')).toBe(false)
  expect(begun.hasToWait('https://one.example/jobs/2')).toBe(true)
  await end(begun)
  expect(begun.hasToWait('https://one.example/jobs/2')).toBe(false)
})

it('opens a site to who waits for a login there, and leaves alone whose form wants a code of its own', async () => {
  const { logins, change, first, asksForLogin, add } = begin()
  const other = add()
  const helped = async () => (await logins.open(other)).map(({ id }) => id)
  change({ status: 'IDLE', attention: asksForLogin })
  expect(await helped()).toEqual([first.id])

  logins.begin(first)
  logins.pass(first)
  expect(await helped()).toEqual([])
})
