import { expect, test } from 'vitest'
import { createMemoryShell } from '@/platform/shell/memory'
import { createConfigureSession } from './partitions'

const month = 30 * 24 * 60 * 60

test('a login without an end is kept for a month, just as the site made it', async () => {
  const partition = createMemoryShell().partition('persist')
  const configureSession = createConfigureSession({
    askForPlace: async ({ title, fileName }) => `${title}/${fileName}`,
    now: () => 5000,
  })
  configureSession(partition)
  configureSession(partition)

  const url = 'https://jobs.example.cn/me'
  const own = { secure: true, httpOnly: true, sameSite: 'lax', path: '/me' } as const
  await partition.cookies.set({ url, name: 'login', value: '1', ...own })
  await partition.cookies.set({ url, name: 'site', value: '2', domain: 'example.cn' })
  await partition.cookies.set({ url, name: 'short', value: '3', expirationDate: 60 })

  expect(await partition.cookies.list()).toMatchObject([
    { name: 'login', domain: 'jobs.example.cn', hostOnly: true, ...own, expirationDate: 5 + month },
    { name: 'site', domain: '.example.cn', hostOnly: false, expirationDate: 5 + month },
    { name: 'short', expirationDate: 60 },
  ])
  expect(['clipboard-sanitized-write', 'media', 'geolocation'].map(partition.allows)).toEqual([
    true,
    false,
    false,
  ])
  expect(await partition.choosePlace({ url, fileName: 'a.pdf' })).toBe('保存下载文件/a.pdf')
})
