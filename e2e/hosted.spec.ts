import type { Page } from '@playwright/test'
import { expect, test } from './product'

/** Has applications, none of which waits for its user. */
const PHONE = '13900139000'

async function signInByPhone(page: Page) {
  await page.getByText('手机号登录').click()
  await page.getByLabel('手机号码').fill(PHONE)
  await page.getByRole('button', { name: '获取验证码' }).click()
  await expect(page.getByText('10 分钟内有效')).toBeVisible()
  const reply = await page.request.get('/__test/sms-code', { params: { phone: PHONE } })
  const { result } = (await reply.json()) as { result: { code: string } }
  await page.getByLabel('验证码', { exact: true }).fill(result.code)
  await page.getByRole('button', { name: '登录 / 注册' }).click()
}

/** Of the application that was started last. */
async function appliedJob(page: Page): Promise<number | undefined> {
  const token = await page.evaluate(() => localStorage.getItem('token'))
  const headers = { Authorization: `Bearer ${token}` }
  const read = async (path: string) =>
    ((await (await page.request.get(path, { headers })).json()) as { result: unknown }).result
  const { items } = (await read('/api/apply/tasks')) as { items: { positionId?: number }[] }
  const positions = (await read('/api/positions')) as { id?: number; jobId?: number }[]
  const { positionId } = items.find((task) => task.positionId) ?? {}
  return positions.find(({ id }) => id === positionId)?.jobId
}

/** Failures come up for a moment, anywhere. */
async function noteFailures(page: Page): Promise<() => Promise<string[]>> {
  await page.addInitScript(() => {
    const said: string[] = JSON.parse(sessionStorage.getItem('failures') ?? '[]') as string[]
    new MutationObserver(() => {
      for (const toast of document.querySelectorAll('[data-sonner-toast][data-type="error"]')) {
        said.push(toast.textContent ?? '')
        sessionStorage.setItem('failures', JSON.stringify(said))
      }
    }).observe(document, { childList: true, subtree: true })
  })
  return async () =>
    JSON.parse(await page.evaluate(() => sessionStorage.getItem('failures') ?? '[]')) as string[]
}

test('the pages get on with a server that answers less exactly', async ({ page }) => {
  await page.request.post('/__test/loose-answers')
  const failures = await noteFailures(page)
  // What the new application waits for may come up at any time.
  const deck = page.getByRole('dialog', { name: '待你处理' })
  await page.addLocatorHandler(deck, () => page.keyboard.press('Escape'))
  await page.goto('/auth?redirect=/dashboard/profile')
  await signInByPhone(page)
  await page.getByRole('button', { name: '重命名' }).click()
  await page.keyboard.type('秋招')
  await page.keyboard.press('Enter')
  await expect(page.getByText('已重命名')).toBeVisible()

  await page.getByRole('link', { name: '岗位大厅' }).click()
  const jobs = page.getByRole('region', { name: '岗位结果' })
  await jobs.getByRole('button', { name: 'AI一键网申' }).first().click()
  await jobs.getByRole('button', { name: '查看进度' }).click()
  await expect(page).toHaveURL(/\/dashboard\/apply\/./)
  await page.getByRole('textbox').first().fill('请用最新的简历')
  await page.keyboard.press('Enter')
  await expect(page.getByText('请用最新的简历')).toBeVisible()

  await page.goto(`/dashboard/apply-job/${await appliedJob(page)}`)
  await page.getByRole('button', { name: '启动 AI 填写' }).click()
  const question = page.getByRole('dialog').filter({ hasText: '已有进行中的投递' })
  await question.getByRole('button', { name: '不投了' }).click()

  await page.getByRole('button', { name: '周岚' }).click()
  await page.getByLabel('投递短信提醒').click()
  await expect(page.getByText(/^已(开启|关闭)投递短信提醒$/)).toBeVisible()
  await page.getByRole('menuitem', { name: '退出登录' }).click()
  await page.getByRole('button', { name: '确定' }).click()
  await expect(page).toHaveURL(/\/auth/)
  expect(await failures()).toEqual([])
})
