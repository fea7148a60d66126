import { expect, test } from 'vitest'
import type { Session } from '@/platform/chromium/protocol'
import { ChromiumCookies } from './cookies'

/** A site's cookie that whoever listens makes a lasting one; `write` answers whether it stays written. */
async function keepCookie(write: () => boolean) {
  const cookie = {
    name: 'login',
    value: 'a',
    domain: 'jobs.cn',
    path: '/',
    expires: -1,
    httpOnly: true,
    secure: true,
  }
  let jar = { ...cookie, session: true }
  const send = async (method: string, params?: { expires?: number }) => {
    if (method === 'Network.getAllCookies') return { cookies: [jar] }
    if (write()) jar = { ...cookie, expires: params!.expires!, session: false }
    return { success: true }
  }
  const session = async () => ({ send }) as unknown as Session
  const cookies = new ChromiumCookies(
    session,
    () => true,
    () => false,
  )
  cookies.on('changed', ({ name, value, expirationDate }) => {
    if (expirationDate !== undefined) return
    cookies
      .set({ url: 'https://jobs.cn/', name, value, path: '/', expirationDate: 9 })
      .catch(() => {})
  })
  await cookies.look()
  return { cookies, expiry: async () => (await cookies.list())[0]?.expirationDate }
}

test('a site that writes its cookie anew at once is heard again', async () => {
  let overwrites = 2
  const { expiry } = await keepCookie(() => overwrites-- <= 0)
  await expect.poll(expiry).toBe(9)
})

test('a cookie is written later when its page was just going elsewhere', async () => {
  let failures = 1
  const { cookies, expiry } = await keepCookie(() => {
    if (failures-- > 0) throw new Error('Inspected target navigated or closed')
    return true
  })
  expect(await expiry()).toBeUndefined()
  await cookies.flush()
  await expect.poll(expiry).toBe(9)
})
