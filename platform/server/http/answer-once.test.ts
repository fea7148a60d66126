import { expect, it } from 'vitest'
import { testServer } from '@/platform/server/test-client'
import { userCalls } from '@/web/model/calls/accounts'
import { loginCalls } from '@/web/model/calls/login'
import { materialCalls } from '@/web/model/calls/materials'
import { profileCalls } from '@/web/model/calls/profiles'
import { sessionCalls } from '@/web/model/calls/sessions'
import { uploadCalls } from '@/web/model/calls/uploads'

const under = (key: string) => ({ 'Idempotency-Key': key })

it('does once what comes twice under one key', async () => {
  const server = testServer()
  const token = await server.signIn()
  const create = (key: string) =>
    server.apiOf(profileCalls, token, under(key)).create({ body: { name: '春招' } })
  const first = await create('a')
  expect(await create('a')).toEqual(first)
  expect((await create('b')).id).not.toBe(first.id)

  const form = { file: new File(['%PDF'], 'award.pdf'), type: 'other' } as const
  const upload = () => server.apiOf(uploadCalls, token, under('c')).upload({ form })
  const [one, other] = await Promise.all([upload(), upload()])
  expect(other).toEqual(one)
  const names = (await server.apiOf(materialCalls, token).list()).map(({ name }) => name)
  expect(names.filter((name) => name === 'award.pdf')).toHaveLength(1)
})

it('answers again that an account is deleted, but nothing to a login that has ended', async () => {
  const server = testServer()
  const token = await server.signIn()
  const create = () =>
    server.apiOf(profileCalls, token, under('a')).create({ body: { name: '春招' } })
  await create()
  await server.apiOf(sessionCalls, token).end()
  await expect(create()).rejects.toThrow('登录已过期')

  const next = await server.signIn()
  const { deleteAccount } = server.apiOf(userCalls, next, under('b'))
  const body = { phone: '13800138000' }
  await deleteAccount({ body })
  await deleteAccount({ body })
  await expect(server.apiOf(userCalls, next, under('c')).deleteAccount({ body })).rejects.toThrow()
})

it('signs in once with a code, however often the answer is lost', async () => {
  const server = testServer()
  const toPhone = { sub: '13712345678', subType: 'phone' } as const
  const ask = server.apiOf(loginCalls, undefined, under('a'))
  await ask.sendCode({ body: toPhone })
  // A code that never came is no answer to the wish for another one.
  server.clock.advance(60_000)
  await ask.sendCode({ body: toPhone })
  expect(server.printed.filter((line) => line.includes('验证码'))).toHaveLength(2)
  const body = { ...toPhone, code: server.latestCode() }
  const login = await ask.signIn({ body })
  expect(await ask.signIn({ body })).toEqual(login)
  await expect(server.apiOf(loginCalls, undefined, under('b')).signIn({ body })).rejects.toThrow()
  // The token opens the account, so it is written down nowhere.
  expect(JSON.stringify(server.store.answers.all())).not.toContain(login.token)

  // Whoever finds the key later gets no login for it.
  server.clock.advance(11 * 60_000)
  await expect(ask.signIn({ body })).rejects.toThrow()
})

it('keeps an act and its answer together, so that a stop in between makes no double', async () => {
  const server = testServer()
  const token = await server.signIn()
  const { answers, profiles } = server.store
  const before = profiles.all().length
  const put = answers.put
  Object.assign(answers, {
    put: () => {
      throw new Error('stopped')
    },
  })
  const create = () =>
    server.apiOf(profileCalls, token, under('a')).create({ body: { name: '春招' } })
  await expect(create()).rejects.toThrow()
  Object.assign(answers, { put })
  await create()
  expect(profiles.all()).toHaveLength(before + 1)
})
