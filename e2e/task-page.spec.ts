import type { Page } from '@playwright/test'
import { expect, moveClock, signIn, test } from './product'

async function openTask(page: Page, company: string) {
  await signIn(page)
  await page.goto('/dashboard/home')
  await page.getByRole('link', { name: company }).click()
  await expect(page.getByRole('heading', { level: 1, name: company })).toBeVisible()
}

test('a task is talked through from its first question to the submitted application', async ({
  page,
}) => {
  await openTask(page, '海棠银行')
  const field = page.getByLabel('给投递助手发送消息')
  await expect(field).toBeFocused()
  await page.keyboard.type('已经登录好了')
  await page.keyboard.press('Enter')
  await expect(page.getByText('已经登录好了')).toHaveCount(1)
  await expect(field).toHaveValue('')

  await moveClock(page, 8_000)
  await page.getByRole('button', { name: '毕业后立即到岗' }).click()
  await page.getByRole('button', { name: '提交回答' }).click()
  await moveClock(page, 8_000)

  const confirmation = page.getByRole('region', { name: '投递确认' })
  await confirmation.getByRole('button', { name: '需要修改' }).click()
  await expect(confirmation).toBeHidden()
  await field.fill('手机号改成 139 开头的那个')
  await field.press('Enter')
  await moveClock(page, 8_000)
  await confirmation.getByRole('button', { name: '确认投递' }).click()
  await moveClock(page, 5_000)
  await expect(page.getByText('官网显示「申请已提交」')).toBeVisible()
  await expect(field).toBeHidden()
})

test('closing a task that waits for its submission leads there first', async ({ page }) => {
  await openTask(page, '云杉智能')
  const close = page.getByRole('button', { name: '关闭任务' })
  await close.click()
  await page.getByRole('button', { name: '去确认投递' }).click()
  await expect(page.getByRole('region', { name: '投递确认' })).toBeInViewport()

  await close.click()
  await page.getByRole('button', { name: '仍然关闭' }).click()
  await expect(page.getByText('你关闭了任务')).toBeVisible()
  await page.getByRole('button', { name: '返回主页' }).click()
  await expect(page).toHaveURL('/dashboard/home')
})
