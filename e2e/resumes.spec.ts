import type { Page } from '@playwright/test'
import { expect, latestCode, signIn, test } from './product'

const resume = (...more: string[]) =>
  Buffer.from(
    ['姓名：周宁', '教育背景', '江州大学 软件工程 本科 2023.09-2027.06', ...more].join('\n'),
  )

async function upload(page: Page, name: string, buffer: Buffer) {
  await page.getByRole('button', { name: '上传简历' }).click()
  const dialog = page.getByRole('dialog', { name: '上传简历' })
  await dialog.locator('input[type=file]').setInputFiles({ name, mimeType: 'text/plain', buffer })
  await dialog.getByRole('button', { name: '开始解析' }).click()
}

test('fills an empty profile from a résumé, and updates it from a newer one by choice', async ({
  page,
}) => {
  const headers = { Authorization: `Bearer ${await signIn(page)}` }
  const profiles = async () => {
    const reply = await page.request.get('/api/profiles', { headers })
    return ((await reply.json()) as { result: { id: number; name: string }[] }).result
  }
  const empty = (await profiles()).find(({ name }) => name === '产品经理 - 实习')!
  await page.request.post(`/api/profiles/${empty.id}/default`, { headers })

  await page.goto('/dashboard/profile/resumes?next=/dashboard/home')
  await upload(page, '第一版.txt', resume('兴趣爱好', '篮球'))
  await expect(page.getByText('已用「第一版.txt」填好档案')).toBeVisible()
  await expect(page).not.toHaveURL(/resumes/)

  await page.goto('/dashboard/profile/resumes')
  await upload(
    page,
    '第二版.txt',
    resume('兴趣爱好', '篮球、阅读', '自我评价', '做事踏实，乐于沟通'),
  )
  const changes = page.getByRole('dialog', { name: '用简历更新档案' })
  await expect(changes).toContainText('已选 2 / 2 项')
  await changes.getByRole('checkbox', { name: /自我评价/ }).uncheck()
  await expect(changes.getByLabel('兴趣爱好新增：阅读')).toBeChecked()
  await changes.getByRole('button', { name: '更新选中的 1 项' }).click()
  await expect(page.getByText('已更新 1 项，其余档案内容保留')).toBeVisible()
  const kept = await page.request.get(`/api/profiles/${empty.id}/structured`, { headers })
  expect(await kept.json()).toMatchObject({
    result: { basic_info: { name: '周宁' }, skills: { hobbies: ['篮球', '阅读'] } },
  })
})

test('says why a résumé could not be read, and reads it again', async ({ page }) => {
  await signIn(page)
  await page.goto('/dashboard/profile/resumes')
  await upload(page, '便条.txt', Buffer.from('今天天气很好。'))
  const card = page.getByRole('listitem').filter({ hasText: '便条.txt' })
  await expect(card).toContainText('解析失败')
  await expect(card).toContainText('没有在文件中找到简历内容')
  const again = page.waitForResponse(/retry-parse/)
  await card.getByRole('button', { name: '重新解析' }).click()
  expect((await again).ok()).toBe(true)
})

test('leads a newcomer from a saved job over their résumé to the application', async ({
  page,
  product,
}) => {
  const login = { sub: '13700137009', subType: 'phone' }
  await page.request.post('/api/auth/sendCode', { data: login })
  const code = await latestCode(product)
  const reply = await page.request.post('/api/auth/session', { data: { ...login, code } })
  const { result } = (await reply.json()) as { result: { token: string } }
  const headers = { Authorization: `Bearer ${result.token}` }
  const url = 'https://campus.chizhu-semi.example/jobs/1'
  const data = { title: '前端开发', companyName: '赤竹半导体', url }
  await page.request.post('/api/positions', { headers, data })
  await page.goto('/robots.txt')
  await page.evaluate((token) => localStorage.setItem('token', token), result.token)

  await page.goto('/dashboard/status')
  await page.getByRole('button', { name: '先跳过' }).click()
  await expect(page).toHaveURL(/dashboard\/jobs/)
  await page.goto('/dashboard/status')
  await page.getByRole('button', { name: '开始自动投递' }).click()
  await upload(page, '简历.txt', resume('求职意向', '意向岗位：前端开发', '意向城市：上海'))
  await expect(page).toHaveURL(/dashboard\/profile\?/)
  await expect(page.getByText('读到 1 段教育经历；没有读到电话、邮箱').first()).toBeVisible()
  await expect(page.getByText('上海').first()).toBeVisible()
  await page.getByRole('link', { name: '回到求职进度继续投递' }).click()
  await page.getByRole('button', { name: '开始自动投递' }).click()
  await expect(page).toHaveURL(/dashboard\/apply\//)
})
