import { expect, it } from 'vitest'
import { firstPage } from './first-page'

const site = 'http://127.0.0.1:5190'

it.each([
  ['https://campus.example/jobs/7', `${site}/jobs/7`],
  ['https://jobs.pine.cn/7?from=a', 'https://jobs.pine.cn/7?from=a'],
  ['file:///etc/passwd', 'about:blank'],
  ['chrome://version', 'about:blank'],
])('a task for %s begins at %s', (link, page) => {
  expect(firstPage(link, site)).toBe(page)
})
