import { expect, signIn, test } from './product'

const storages = () => JSON.stringify([localStorage, sessionStorage])

test('an older account shows its settings only; deleted, it leaves nothing behind in any tab', async ({
  page,
  context,
}) => {
  await signIn(page)
  await page.goto('/dashboard/settings')
  const open = page.getByRole('button', { name: '查看并注销' })
  const isOlder = page.getByText('当前为历史账号 UID 41207')
  await open.click()
  await expect(isOlder).toBeVisible()
  await expect(page.getByText('短信提醒')).toHaveCount(0)
  await page.goto('/dashboard/jobs')
  await expect(page).toHaveURL('/dashboard/settings')
  await page.getByRole('button', { name: '返回登录账号' }).click()
  await expect(page.getByText('已绑定并关注')).toBeVisible()

  await open.click()
  await expect(isOlder).toBeVisible()
  const other = await context.newPage()
  await other.goto('/dashboard/settings')
  await expect(other.getByText('当前为历史账号 UID 41207')).toBeVisible()

  await page.bringToFront()
  await page.getByRole('button', { name: '删除', exact: true }).click()
  await page.getByLabel('请输入“确认删除”').fill('确认删除')
  const request = page.waitForRequest('**/api/user/account')
  await page.getByRole('button', { name: '确认删除' }).click()
  expect((await request).postDataJSON()).toEqual({ confirmation: '确认注销' })
  await expect(page.getByText('删除已受理')).toBeVisible()
  await expect(page).toHaveURL('/auth')
  expect(await page.evaluate(storages)).not.toMatch(/"token"|"uid|dashboard/)
  await expect(other).toHaveURL(/\/auth\?/)
})
