import type { Page } from '@playwright/test'
import { expect, type RunningProduct, shownAddress, test } from './product'

test.use({ userAgent: 'Mozilla/5.0 (Linux; Android 14) Mobile MicroMessenger/8.0' })

const openAccount = async (page: Page, product: RunningProduct) =>
  page.goto(await shownAddress(product, '服务号在这里'))

test('the menu signs a WeChat user in and opens its page', async ({ page, product }) => {
  await openAccount(page, product)
  await page.getByRole('link', { name: '我的投递' }).click()
  await page.getByRole('button', { name: '林一舟' }).click()
  await expect(page).toHaveURL('/dashboard/apply')
  expect(await page.evaluate(() => sessionStorage.getItem('vandu_wechat_web_login'))).toBeNull()
  await openAccount(page, product)
  await page.getByRole('link', { name: '求职助手' }).click()
  await expect(page.getByText('今天想先处理哪件事？')).toBeVisible()

  // An answer to somebody else's question signs nobody in.
  await page.evaluate(() => localStorage.clear())
  await page.goto('/wechat/entry?code=planted&state=planted&loginId=planted')
  await expect(page.getByText('微信登录验证已失效，请重试')).toBeVisible()
  await page.getByRole('button', { name: '重试微信登录' }).click()
  await expect(page.getByRole('button', { name: '林一舟' })).toBeVisible()
})

test('a forwarded job waits for login and résumé, and is applied for once', async ({
  page,
  product,
}) => {
  await openAccount(page, product)
  await page.getByLabel('岗位链接').fill('https://careers.qinghe.example/apply?id=7')
  await page.getByRole('button', { name: '转发给服务号' }).click()
  await page.getByRole('link', { name: '确认投递' }).click()

  await page.getByRole('button', { name: '乔屿' }).click()

  const job = page.getByRole('link', { name: 'careers.qinghe.example' })
  await expect(job).toBeVisible()
  await page.getByRole('button', { name: '去上传简历' }).click()
  await page.getByRole('button', { name: '上传简历' }).first().click()
  const resume = '周岚\n13700000000\n教育经历\n江州大学 软件工程 本科 2023.09-2027.06'
  const file = { name: '简历.txt', mimeType: 'text/plain', buffer: Buffer.from(resume) }
  await page.locator('input[type=file]').setInputFiles(file)
  await page.getByRole('button', { name: '开始解析' }).click()
  await page.getByRole('link', { name: '继续投递' }).click()

  await expect(job).toBeVisible()
  await page.getByLabel('使用的简历档案').click()
  await page.getByRole('option').first().click()
  const start = page.getByRole('button', { name: '确认并发起投递' })
  const refusal = { code: 429, success: false, message: '今日投递名额已用完' }
  const refuse = { status: 429, json: refusal }
  await page.route('**/api/apply/tasks', (route) => route.fulfill(refuse), { times: 1 })
  await start.click()
  await expect(page.getByRole('main').getByText('今日投递名额已用完')).toBeVisible()

  await page.route('**/api/apply/tasks', async (route) => {
    await route.fetch()
    await route.abort()
  })
  await start.click()
  // Only the answer was lost: what has been started is found, and opens.
  await expect(page).toHaveURL(/\/dashboard\/apply\/\w+/)
  await page.unrouteAll()
  await page.goto('/dashboard/apply')
  await expect(page.getByRole('link', { name: 'careers.qinghe.example' })).toHaveCount(1)
})
