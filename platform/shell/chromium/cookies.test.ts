import { expect, test } from 'vitest'
import type { Session } from '@/platform/chromium/protocol'
import { ChromiumCookies } from './cookies'

test('a site that writes its cookie anew at once is heard again', async () => {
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
  let overwrites = 2
  const send = async (method: string, params?: { expires?: number }) => {
    if (method === 'Network.getAllCookies') return { cookies: [jar] }
    if (overwrites-- <= 0) jar = { ...cookie, expires: params!.expires!, session: false }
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
    void cookies.set({ url: 'https://jobs.cn/', name, value, path: '/', expirationDate: 9 })
  })
  await cookies.look()
  await expect.poll(async () => (await cookies.list())[0]?.expirationDate).toBe(9)
})
