import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, afterEach, expect, test } from 'vitest'
import { createMemoryShell } from '@/platform/shell/memory'
import { newTask, type TaskTab } from '@/src/main/tasks'
import { emptyState } from '@/src/main/tasks/testing'
import { type AccountCookie, type LoginSnapshot, snapshotOf } from '@/web/model/accounts/site-login'
import type { WorkbenchReply } from '@/web/model/agents/agent-commands'
import { createForgetLogins, createLoginMarks, createLoginSync } from './index'
import { fromAccount, toAccount } from './site-cookies'

const folder = mkdtempSync(join(tmpdir(), 'logins-'))
const file = join(folder, 'login-sync.json')
afterEach(() => rmSync(file, { force: true }))
afterAll(() => rmSync(folder, { recursive: true }))

const address = 'https://jobs.cn/login'
const cookie: AccountCookie = {
  name: 'session',
  value: 'from-account',
  domain: 'jobs.cn',
  path: '/',
  expires: -1,
  httpOnly: true,
  secure: true,
  sameSite: 'Lax',
}

/** A computer on which account 7 is signed in, and what its account holds. */
function openComputer(snapshot: LoginSnapshot = { cookies: [], localStorage: {} }) {
  const account = { revision: snapshot.cookies.length ? 5 : 0, snapshot, asked: [] as string[] }
  const clock = { now: 1_800_000_000_000 }
  /** Comes between the question and the answer. */
  const line = { delay: () => {}, rejections: 0 }
  const state = emptyState(7)
  const shell = createMemoryShell()
  const partition = shell.partition('vandu-recruitment-7')
  const task = newTask(state, { kind: 'application' })
  const view = shell.createView({ partition: partition.name })
  const { page } = shell.views[0]!
  const tab = { id: 'tab', taskId: task.id, view } as unknown as TaskTab
  state.tabs.set(tab.id, tab)
  const storage: Record<string, string> = {}
  page.answer = (script) => {
    if (!script.includes('setItem')) return storage
    const values = JSON.parse(/entries\((\{.*\})\)\)/.exec(script)![1]!) as Record<string, string>
    const fresh = Object.entries(values).filter(([key]) => !(key in storage))
    Object.assign(storage, Object.fromEntries(fresh))
    return fresh.length
  }
  const marks = createLoginMarks(file)
  const logins = createLoginSync({
    state,
    currentUid: async () => 7,
    partitionOf: () => partition,
    marks,
    now: () => clock.now,
    async ask({ route, body }): Promise<WorkbenchReply> {
      const action = route.split('/').at(-1)!
      account.asked.push(action)
      const { revision, snapshot: sent } = body as { revision: number; snapshot: LoginSnapshot }
      line.delay()
      const { cookies, localStorage } = account.snapshot
      if (action === 'status') {
        const storageCount = Object.keys(localStorage ?? {}).length
        return {
          result: { revision: account.revision, cookieCount: cookies.length, storageCount },
        }
      }
      if (revision !== account.revision || line.rejections-- > 0) return { rejected: '已更新' }
      if (action === 'export') return { result: { snapshot: account.snapshot } }
      Object.assign(account, { revision: revision + 1, snapshot: sent })
      return { result: { revision: account.revision } }
    },
  })
  return {
    state,
    shell,
    partition,
    page,
    tab,
    task,
    storage,
    marks,
    logins,
    account,
    clock,
    line,
    logInByHand: async (value = 'by-hand') => {
      await partition.cookies.set({ url: address, name: 'session', value, secure: true })
      clock.now += 1000
      logins.userWasHere(task, address)
    },
    pull: (url = address, deadline?: number) => logins.pull(task, partition, url, deadline),
    push: async () => {
      if (page.url === '') await page.load(address)
      return logins.push(task, tab)
    },
    here: async () => (await partition.cookies.list()).map(({ value }) => value),
  }
}

test('a login of the account comes here, and the first page gets what it lacks and loads anew', async () => {
  const localStorage = { id: 'account', theme: 'dark' }
  const { pull, here, logins, partition, page, storage } = openComputer({
    cookies: [cookie],
    localStorage,
  })
  storage.theme = 'light'
  expect(await pull()).toBe('pulled')
  expect(await here()).toEqual(['from-account'])
  await page.load(address)
  expect(await logins.settle(partition, page)).toBe(true)
  expect(storage).toEqual({ id: 'account', theme: 'light' })
  expect(await logins.settle(partition, page)).toBe(false)
  expect(readFileSync(file, 'utf8')).not.toContain('from-account')
})

test('a cookie that says too little costs no login', async () => {
  const bare = { name: 'session', value: 'bare', domain: 'jobs.cn', secure: true, sameSite: 'lax' }
  const unreadable = { name: 'other', domain: 'jobs.cn' }
  const cookies = [bare, unreadable] as unknown as AccountCookie[]
  const { pull, here } = openComputer({ cookies } as LoginSnapshot)
  expect(await pull()).toBe('pulled')
  expect(await here()).toEqual(['bare'])
})

test('a site that the user logged in to here asks nothing of the server', async () => {
  const { pull, logInByHand, account, here } = openComputer({ cookies: [cookie], localStorage: {} })
  await logInByHand()
  expect(await pull()).toBe('local')
  expect([account.asked, await here()]).toEqual([[], ['by-hand']])
})

test('what was only brought here follows the account, and never replaces a newer login there', async () => {
  const { pull, push, account, here, logInByHand, partition } = openComputer({
    cookies: [cookie],
    localStorage: {},
  })
  await pull()
  expect(await pull()).toBe('current')
  account.snapshot = { cookies: [{ ...cookie, value: 'newer' }], localStorage: {} }
  account.revision = 6
  account.asked = []
  expect(await push()).toBe('outdated')
  expect(account.asked).toEqual(['status'])
  expect(await pull()).toBe('pulled')
  expect(await here()).toEqual(['newer'])

  await logInByHand()
  account.revision = 9
  expect(await push()).toBe('pushed')
  expect(account.snapshot.cookies).toMatchObject([{ value: 'by-hand' }])
  expect(await push()).toBe('unchanged')

  // The login has run out here, and the user has made another one elsewhere.
  await partition.cookies.set({ url: address, name: 'session', value: 'logged-out', secure: true })
  account.revision = 11
  expect(await push()).toBe('outdated')
  await logInByHand('once-more')
  expect(await push()).toBe('pushed')
})

test('an answer that comes too late changes nothing here', async () => {
  const { pull, here, clock, line } = openComputer({ cookies: [cookie], localStorage: {} })
  line.delay = () => void (clock.now += 3000)
  expect(await pull(address, clock.now + 4000)).toBe('unavailable')
  expect(await here()).toEqual([])
})

test('a login that others keep changing is given up after two tries', async () => {
  const { push, logInByHand, line, account, marks } = openComputer()
  expect(await push()).toBe('not-used-here')
  await logInByHand()
  line.rejections = 2
  expect(await push()).toBe('busy')
  expect(account.asked).toEqual(['status', 'import', 'status', 'import'])
  expect(marks.find(7, 'https://jobs.cn').pushed).toBeUndefined()
})

test.each([
  ['http://jobs.cn/', 'off'],
  ['about:blank', 'off'],
  ['http://127.0.0.1:80/', 'empty'],
])('%s is %s', async (url, outcome) => {
  expect(await openComputer().pull(url)).toBe(outcome)
})

test('switched off, or for another account’s task, nothing leaves and nothing comes', async () => {
  const { pull, push, state, logInByHand, account, task } = openComputer({
    cookies: [cookie],
    localStorage: {},
  })
  await logInByHand()
  state.preferences.syncLogins = false
  expect([await pull(), await push()]).toEqual(['off', 'off'])
  state.preferences.syncLogins = true
  task.ownerUid = 8
  expect(await pull()).toBe('off')
  expect(account.asked).toEqual([])
})

test('whoever signs in next finds no login of the account before', async () => {
  const { state, shell, marks, logins, logInByHand, here, page } = openComputer()
  await logInByHand()
  const { forgetEarlierLogins } = createForgetLogins({
    shell,
    state,
    marks,
    disposeTab: async ({ view }) => view.page.close(),
    savePreferences: () => {},
  })
  await forgetEarlierLogins(7)
  await forgetEarlierLogins(7)
  expect([await here(), page.destroyed]).toEqual([['by-hand'], false])
  await forgetEarlierLogins(8)
  expect([await here(), page.destroyed]).toEqual([[], true])
  expect(marks.find(7, 'https://jobs.cn')).toEqual({})

  // Somebody works here signed out before the same user comes back.
  const guest = newTask({ ...state, metadata: null }, { kind: 'application' })
  logins.userWasHere(guest, address)
  const { cookies } = shell.partition('vandu-recruitment-guest')
  await cookies.set({ url: address, name: 'session', value: 'guest', secure: true })
  await forgetEarlierLogins(8)
  expect(await cookies.list()).toEqual([])
  expect(marks.find(null, 'https://jobs.cn')).toEqual({})
})

test('cookies keep their meaning on the way to the account and back', () => {
  const browsers = {
    name: 'a',
    value: 'b',
    domain: '.jobs.cn',
    hostOnly: false,
    path: '',
    secure: false,
    httpOnly: true,
    sameSite: 'no_restriction' as const,
  }
  const known = toAccount(browsers)
  expect(known).toMatchObject({ path: '/', expires: -1, sameSite: 'Lax' })
  expect(fromAccount(known, 'https://jobs.cn', 0)).toMatchObject({
    url: 'https://jobs.cn/',
    domain: '.jobs.cn',
    expirationDate: 30 * 86_400,
  })
  expect(fromAccount(cookie, 'http://localhost', 0)).not.toHaveProperty('domain')
})

test('what is too large goes without its storage, or not at all', () => {
  const value = 'x'.repeat(16_000)
  const cookies = Array.from({ length: 5 }, (_, index) => ({ ...cookie, name: `c${index}`, value }))
  expect(snapshotOf([cookie], { big: 'x'.repeat(70_000) })).toEqual({
    cookies: [cookie],
    localStorage: {},
  })
  expect(snapshotOf(cookies, {})).toBeNull()
  const [known] = snapshotOf([cookie, { ...cookie, value: 'later' }], { a: 1 })!.cookies
  expect(known!.value).toBe('from-account')
})
