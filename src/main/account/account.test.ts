import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { createMemoryShell } from '@/platform/shell/memory'
import { emptyState, signIn } from '@/src/main/tasks/testing'
import { createAccount, createWorkbenchPage, ProfileSelections } from './index'
import { resolveProfileSelection } from './profile-selections'
import { mayWrite, readRoute } from './workspace-routes'

let file: string
beforeEach(() => {
  file = join(mkdtempSync(join(tmpdir(), 'account-')), 'profile-selections.json')
})
afterEach(() => rmSync(join(file, '..'), { recursive: true }))

const profile = (id: number, isDefault = false) => ({ id, isDefault })

describe('the profile that new work uses', () => {
  test.each([
    ['the remembered one', [profile(1, true), profile(2)], 2, 2],
    ['the only one', [profile(3)], 2, 3],
    ['the default one', [profile(1), profile(3, true)], 2, 3],
    ['the first one', [profile(0, true), profile(1.5), profile(4), profile(5)], undefined, 4],
    ['none', [profile(-1)], undefined, undefined],
  ])('is %s', (_, profiles, remembered, chosen) => {
    expect(resolveProfileSelection(profiles, remembered)?.id).toBe(chosen)
  })

  test('is remembered for each account, whatever the file held', () => {
    writeFileSync(file, '[1, 2]')
    const selections = new ProfileSelections(file)
    selections.remember(7, 1)
    expect(selections.resolve(8, [profile(5)])?.id).toBe(5)
    expect(JSON.parse(readFileSync(file, 'utf8'))).toEqual({ 7: 1, 8: 5 })
    expect(new ProfileSelections(file).resolve(7, [profile(1), profile(2, true)])?.id).toBe(1)
    expect(() => selections.remember(7, 1.5)).toThrow('档案选择无效')
  })
})

test.each([
  ['jobs', { q: 'a b' }, '/job-hall/jobs?page=1&size=12&q=a%20b'],
  ['jobs', { q: 'a'.repeat(101) }, '/job-hall/jobs?page=1&size=12'],
  ['preferences', {}, '/job-hall/profiles/3/preferences'],
  ['profile', { id: 5 }, '/profiles/5/structured'],
])('reads %s %o at %s', (action, args, route) => {
  expect(readRoute(action, args, 3)).toBe(route)
})

test.each([
  ['POST', '/positions', true],
  ['PATCH', '/positions/12/status', true],
  ['POST', '/profiles/3/default', true],
  ['PATCH', '/profiles/3/default', false],
  ['DELETE', '/positions/12', false],
  ['PATCH', '/positions/12?all=1', false],
  ['PATCH', '/positions/abc', false],
])('may write %s %s: %s', (method, route, allowed) => {
  expect(mayWrite(method, route)).toBe(allowed)
})

describe('with the workbench open', () => {
  async function openAccount(state = emptyState(7)) {
    const { page } = createMemoryShell().createView({ partition: 'p' })
    const workbenchUrl = 'vandu://workbench/dashboard'
    await page.load(workbenchUrl)
    const answers: Record<string, unknown> = {
      '/user/info': { user: { uid: 7 } },
      // One of them is of a later version, of which this client understands nothing.
      '/profiles': [profile(1, true), { key: 'x' }, profile(2)],
      '/profiles/1/structured': { name: '林一舟' },
    }
    let login = 'login'
    page.answer = (script) => {
      if (script === `localStorage.getItem('token')`) return login
      const [, route = ''] = /fetch\("\/api([^"]*)"/.exec(script) ?? []
      const result = answers[route]
      if (result === 'another page') return { status: 200, envelope: null }
      if (result === 'empty') return { status: 200, envelope: { code: 0, result: null } }
      if (result === 'a fault') return { status: 200, envelope: { code: 500 } }
      return { status: result === null ? 401 : 200, envelope: { code: 0, result } }
    }
    const tellWorkbench = vi.fn<(chosen: object) => void>()
    const account = createAccount({
      state,
      settings: { isShared: true },
      workbench: createWorkbenchPage({ page: () => page, workbenchUrl }),
      selections: new ProfileSelections(file),
      changeAccount: async (next) => signIn(state, next.account?.uid ?? null),
      onLoginEnded: async () => {},
      tellWorkbench,
      savePreferences: () => {},
      publish: () => {},
    })
    const written = () => page.scripts.filter((script) => script.includes('"POST"'))
    const logIn = (token: string) => void (login = token)
    return { state, answers, account, tellWorkbench, written, logIn }
  }

  test('a chosen profile becomes the default only when asked, and the workbench follows', async () => {
    const { state, account, tellWorkbench, written } = await openAccount()
    await account.selectProfile(2, false)
    expect(state.metadata?.selectedProfileId).toBe(2)
    expect(tellWorkbench).toHaveBeenCalledWith(expect.objectContaining({ id: 2, ownerUid: 7 }))
    expect(written()).toEqual([])
    await account.selectProfile(1, true)
    expect(written()).toEqual([expect.stringContaining('/profiles/1/default')])
    await expect(account.selectProfile(9, true)).rejects.toThrow('档案不存在，请刷新后重试')
  })

  test.each([
    ['the login that it knew', 'login', 7],
    ['another one', 'other', undefined],
  ])('a start without the server goes on with %s', async (_, token, uid) => {
    const { state, account } = await openAccount()
    await account.refreshAccount()
    const restarted = emptyState(7)
    Object.assign(restarted, { metadata: null, preferences: state.preferences })
    const next = await openAccount(restarted)
    next.answers['/user/info'] = 'a fault'
    next.logIn(token)
    await next.account.refreshAccount()
    expect(restarted.metadata?.account?.uid).toBe(uid)
    next.answers['/user/info'] = { user: { uid: 7 } }
    await next.account.refreshAccount()
    expect(restarted.metadata).toMatchObject({ account: { uid: 7 }, connected: true })
  })

  test('its text goes with new work, unless it is too long or the login ended', async () => {
    const { answers, account } = await openAccount()
    const text = '{\n  "name": "林一舟"\n}'
    expect(await account.selectedProfileData()).toEqual({ id: 1, text })
    answers['/profiles/1/structured'] = { name: '长'.repeat(100_000) }
    await expect(account.selectedProfileData()).rejects.toThrow('档案资料过长')
    answers['/profiles/1/structured'] = 'empty'
    expect(await account.selectedProfileData()).toEqual({ id: 1, text: '' })
    answers['/profiles/1/structured'] = null
    await expect(account.selectedProfileData()).rejects.toThrow('请重新登录后读取档案')
    answers['/user/info'] = null
    await expect(account.selectedProfileData()).rejects.toThrow('请先登录线上岚舟账号')
  })

  test.each(['another page', 'a fault'])(
    '%s in place of the account signs nobody out',
    async (given) => {
      const { state, answers, account } = await openAccount()
      answers['/user/info'] = given
      await account.refreshAccount()
      expect(state.metadata).toMatchObject({ account: { uid: 7 }, connected: false })
    },
  )

  test('without the server its user is not told to log in, and what needs none goes on', async () => {
    const { answers, account, logIn } = await openAccount()
    await account.refreshAccount()
    answers['/user/info'] = 'another page'
    await expect(account.requireAccount()).rejects.toThrow('暂时连不上岚舟服务器')
    expect(await account.requireOwner()).toBe(7)
    logIn('another login')
    await expect(account.requireOwner()).rejects.toThrow('暂时连不上岚舟服务器')
  })

  test('nothing is written for another account than the one it was meant for', async () => {
    const { account, written } = await openAccount()
    const request = { method: 'POST', route: '/positions', body: {} }
    await expect(account.workspaceWrite(request, 8)).rejects.toThrow('登录账户已经变化，未写入岗位')
    expect(written()).toEqual([])
    await account.workspaceWrite(request, 7)
    expect(written()).toHaveLength(1)
  })
})
