import { expect, inMotion, test } from './product'

test.use(inMotion)

test('a guest finds a guide, copies its checklist and is led to the login with what they came for', async ({
  context,
  page,
}) => {
  await context.grantPermissions(['clipboard-read', 'clipboard-write'])
  await page.goto('/')
  const title = page.getByRole('heading', { level: 1 })
  await expect(title).toContainText('帮你批量自动网申')
  await expect(page.locator('#hot-links')).toContainText('热门招聘公司')
  // The application has taken the page over by now: what was there doesn't come in once more.
  expect(await title.evaluate((one) => one.parentElement!.getAnimations())).toEqual([])
  await page.getByRole('navigation', { name: '主导航' }).getByText('求职指南').click()
  await expect(page.getByText('12 篇指南 · 第 1 / 2 页')).toBeVisible()

  await page.getByRole('searchbox').fill('核对  邮箱')
  await page.getByRole('button', { name: '搜索' }).click()
  await expect(page.getByRole('heading', { name: '“核对  邮箱”的搜索结果' })).toBeVisible()
  await page.goto('/guides/application-form')
  await page.getByRole('button', { name: '复制网申核对清单' }).click()
  await expect(page.getByRole('status')).toContainText('已复制')
  expect(await page.evaluate(() => navigator.clipboard.readText())).toContain('毕业时间')

  await page.locator('[data-public-cta=hero]').click()
  await expect(page.getByRole('region', { name: '登录后继续的任务' })).toBeVisible()
})

test('a guest starts an application on the page of a job', async ({ page }) => {
  await page.addInitScript(() => localStorage.setItem('device_id', 'device-a'))
  await page.goto('/jobs/campus')
  await page.locator('.list a').first().click()
  await page.getByRole('link', { name: 'AI一键网申' }).click()
  const frame = page.frameLocator('dialog iframe')
  const resume = { name: '林一舟.txt', mimeType: 'text/plain', buffer: Buffer.from('林一舟') }
  await frame.locator('input[type=file]').setInputFiles(resume)
  await expect(frame.getByText('林一舟.txt')).toBeVisible()

  await page.getByRole('button', { name: '关闭' }).click()
  await expect(page.getByRole('dialog')).toBeHidden()
  await page.getByRole('link', { name: 'AI一键网申' }).click()
  await expect(frame.getByText('林一舟.txt')).toBeVisible()
})

test('what is pressed before the application has started is done once it has', async ({ page }) => {
  const clicks: unknown[] = []
  page.on('request', (request) => {
    const body = request.postData() ?? ''
    if (request.url().endsWith('/api/tracking') && body.includes('seo_cta_click')) clicks.push(body)
  })
  await page.goto('/job-match')
  await page.getByRole('button', { name: '求职工具' }).click()
  await expect(page.locator('#features-menu')).toBeVisible()
  await page.goto('/job-match')
  await page.locator('[data-public-cta=hero]').click()
  await page.waitForURL(/dashboard\/jobs/)
  expect(clicks).toHaveLength(1)
})
