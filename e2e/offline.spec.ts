import { expect, signIn, test } from './product'

test('without a network the page stays, and the next click works', async ({ page, context }) => {
  await signIn(page)
  await page.goto('/dashboard/home')
  const task = page.getByRole('link', { name: /前端开发工程师/ }).first()
  await task.waitFor()

  await context.setOffline(true)
  await task.click()
  await expect(page.getByText('网络已断开，暂时打不开这个页面')).toBeVisible()
  await expect(task).toBeVisible()

  await context.setOffline(false)
  await task.click()
  await expect(page.getByRole('region', { name: '投递对话面板' })).toBeVisible()
})
