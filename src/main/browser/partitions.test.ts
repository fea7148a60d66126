import { expect, test } from 'vitest'
import { createMemoryShell } from '@/platform/shell/memory'
import { createConfigureSession } from './partitions'

const month = 30 * 24 * 60 * 60

test('a login without an end is kept for a month, just as the site made it', async () => {
  const partition = createMemoryShell().partition('persist')
  const configureSession = createConfigureSession({
    askForPlace: async ({ occasion, title, fileName }) => `${occasion}/${title}/${fileName}`,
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
  const { page } = createMemoryShell().createView({ partition: 'site' })
  await page.load(url)
  const file = { page, url: 'https://files.example/a', fileName: 'a.pdf', size: 2_500_000 }
  expect(await partition.choosePlace(file)).toBe(
    'jobs.example.cn 提供了一个文件，2.5 MB/保存下载文件/a.pdf',
  )
})
