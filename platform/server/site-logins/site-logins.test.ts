import { expect, it, vi } from 'vitest'
import type { Session } from '@/platform/chromium/protocol'
import type { TaskBrowser } from '@/platform/server/task-browsers/browser'
import { createBrowserMemory } from '@/platform/server/task-browsers/browser-memory'
import { type BrowserOwner, taskOwners } from '@/platform/server/task-browsers/browser-owners'
import { testServer } from '@/platform/server/test-client'
import { userCalls } from '@/web/model/calls/accounts'
import { siteLoginCalls } from '@/web/model/calls/site-logins'

const origin = 'https://campus.example'
const cookie = {
  name: 'session',
  value: 'opens-it',
  domain: 'campus.example',
  path: '/',
  expires: -1,
  httpOnly: true,
  secure: true,
  sameSite: 'Lax' as const,
}

it('keeps a login for its account alone, sealed, and takes only what knows the last one', async () => {
  const server = testServer()
  const token = await server.signIn()
  const own = server.apiOf(siteLoginCalls, token)
  const snapshot = { cookies: [cookie], localStorage: { id: 'who-it-is' } }
  const save = (revision: number) =>
    own.save({ body: { origin, revision, consent: true, snapshot } })
  expect(await own.status({ body: { origin } })).toEqual({
    revision: 0,
    cookieCount: 0,
    storageCount: 0,
  })
  expect(await save(0)).toEqual({ revision: 1 })
  await expect(save(0)).rejects.toMatchObject({ status: 409 })
  expect(await save(1)).toEqual({ revision: 2 })
  const read = { body: { origin, revision: 2, consent: true } } as const
  expect(await own.read(read)).toEqual({ snapshot })
  expect(JSON.stringify(server.store.siteLogins.all())).not.toMatch(/opens-it|who-it-is/)

  const others = server.apiOf(siteLoginCalls, await server.signIn('13900139000'))
  expect(await others.status({ body: { origin } })).toMatchObject({ revision: 0 })
  await expect(others.read(read)).rejects.toMatchObject({ status: 409 })
  const plain = { origin: 'http://campus.example' }
  await expect(own.status({ body: plain })).rejects.toMatchObject({ status: 422 })
})

it('a browser begins with the account’s logins, and its user’s own becomes one unless they object', async () => {
  const { store, signIn, apiOf, tasks } = testServer()
  const token = await signIn()
  const api = apiOf(siteLoginCalls, token)
  const { uid } = store.tasks.all()[0]!
  const owner = (id: string) => ({ id, uid }) as BrowserOwner
  const { keepsLogins } = taskOwners({ store, tasks }, undefined)
  const memory = createBrowserMemory({ store }, { find: owner, keepsLogins })

  function openBrowser(value: string) {
    const watchers: Parameters<TaskBrowser['watch']>[0][] = []
    const kept = { origin, local: {}, session: {} }
    const page = { send: async () => ({ result: { value: kept } }) } as unknown as Session
    const remember = vi.fn<TaskBrowser['remember']>(async () => {})
    const cookies = async () => [
      { ...cookie, value },
      { ...cookie, domain: '.example' },
    ]
    const watch = (watcher: (typeof watchers)[0]) => void watchers.push(watcher)
    const browser = { front: { page }, cookies, remember, watch } as unknown as TaskBrowser
    const act = (actor: 'user' | 'agent') =>
      watchers.forEach(({ onAct }) => onAct?.({ id: '1', actor, action: 'text', phase: 'start' }))
    return { browser, remember, act }
  }

  const first = openBrowser('by-user')
  await memory.hand(owner('first'), first.browser)
  expect(first.remember).not.toHaveBeenCalled()
  first.act('agent')
  await memory.save(owner('first'), first.browser)
  expect(await api.status({ body: { origin } })).toMatchObject({ revision: 0 })
  first.act('user')
  await memory.save(owner('first'), first.browser)
  await memory.save(owner('first'), first.browser)
  expect(await api.status({ body: { origin } })).toMatchObject({ revision: 1, cookieCount: 1 })

  const second = openBrowser('older')
  await memory.hand(owner('second'), second.browser)
  expect(second.remember.mock.lastCall?.[0]).toEqual([{ ...cookie, value: 'by-user' }])
  const newer = { cookies: [{ ...cookie, value: 'newer' }], localStorage: {} }
  await api.save({ body: { origin, revision: 1, consent: true, snapshot: newer } })
  second.act('user')
  await memory.save(owner('second'), second.browser)
  const { snapshot } = await api.read({ body: { origin, revision: 2, consent: true } })
  expect(snapshot).toEqual(newer)

  await apiOf(userCalls, token).saveSettings({ body: { keepSiteLogins: false } })
  const third = openBrowser('for-this-task-only')
  await memory.hand(owner('third'), third.browser)
  expect(third.remember.mock.lastCall?.[0]).toEqual([])
  third.act('user')
  await memory.save(owner('third'), third.browser)
  const none = { revision: 3, cookieCount: 0, storageCount: 0 }
  expect(await api.status({ body: { origin } })).toEqual(none)
})
