import type { Page } from '@playwright/test'
import { expect, moveClock, signIn, startTask } from './product'
import { test } from './site-test'

const PASSWORD = '开门-2026'

async function unlock(page: Page, link: string, password: string) {
  await page.goto(link)
  await page.getByLabel('访问密码').fill(password)
  await page.keyboard.press('Enter')
}

test('two people with the link complete an application that its owner then sends', async ({
  page,
  site,
  browser,
}) => {
  const token = await signIn(page)
  const headers = { Authorization: `Bearer ${token}` }
  const id = await startTask(page, token, 'https://chizhu-semi.example/jobs/3')
  await page.goto(`/dashboard/apply/${id}`)

  await page.getByRole('button', { name: '分享核对页' }).click()
  await page.getByLabel('访问密码').fill(PASSWORD)
  await page.getByRole('button', { name: '生成分享链接' }).click()
  const link = await page.getByLabel('分享链接').inputValue()
  await page.keyboard.press('Escape')

  const soon = { timeout: 90_000 }
  /** The agent works on while its user waits. */
  const untilSeen = (text: string | RegExp, where = page) =>
    expect(async () => {
      await moveClock(page, 2000)
      await expect(where.getByText(text).first()).toBeVisible({ timeout: 500 })
    }).toPass(soon)
  await untilSeen('填写短信验证码')
  const { code = '' } = site.puzzles() ?? {}
  const read = await page.request.get(`/api/apply/tasks/${id}`, { headers })
  const { result } = (await read.json()) as { result: { attention: { id: string } } }
  const entered = { attentionId: result.attention.id, code }
  await page.request.post(`/api/apply/tasks/${id}/sms-code`, { data: entered, headers })
  await untilSeen('分享页等待补充资料')

  const teacher = await (await browser.newContext()).newPage()
  const friend = await (await browser.newContext()).newPage()
  await teacher.goto(`${link}-gone`)
  await expect(teacher.getByText('分享链接已失效或已过期')).toBeVisible()
  await expect(teacher.getByLabel('访问密码')).toBeHidden()
  await teacher.goto(link)
  await expect(teacher.getByLabel('访问密码')).toBeVisible()
  await expect(teacher.getByText('请输入访问密码', { exact: true })).toBeHidden()
  await unlock(teacher, link, 'guess')
  await expect(teacher.getByText('访问密码不正确')).toBeVisible()
  expect(await teacher.content()).not.toContain('chizhu')
  await unlock(teacher, link, PASSWORD)
  await unlock(friend, link, PASSWORD)

  const submit = teacher.getByRole('button', { name: '提交本轮资料' })
  await teacher.getByLabel('可到岗日期').fill('2027-03-01')
  await friend.getByLabel('期望月薪（元）').fill('9000')
  await expect(friend.getByText('已保存到服务器')).toBeVisible()
  await teacher.getByLabel('内推人工号').fill('A12345')
  await submit.click()
  await expect(teacher.getByText('其他人已更新资料，已显示最新内容')).toBeVisible()
  await expect(teacher.getByLabel('期望月薪（元）')).toHaveValue('9000')
  await expect(teacher.getByRole('dialog')).toBeHidden()

  // Whoever closes the page in the middle of a word loses nothing.
  await friend.getByLabel('内推人工号').fill('B54321')
  await friend.close({ runBeforeUnload: true })
  await expect(teacher.getByLabel('内推人工号')).toHaveValue('B54321', soon)

  await expect(async () => {
    await submit.click()
    await expect(teacher.getByText('提交本轮资料？')).toBeVisible({ timeout: 2000 })
  }).toPass(soon)
  await teacher.getByRole('button', { name: '确认', exact: true }).click()
  await untilSeen('材料版本 2', teacher)
  await expect(teacher.getByText('填写已完成，请核对截图和附件')).toBeVisible()
  await teacher.getByRole('button', { name: '核对无误' }).click()
  await teacher.getByRole('button', { name: '确认', exact: true }).click()
  await expect(teacher.getByText('核对本版无误，等待求职者本人确认投递')).toBeVisible()
  await expect(page.getByText('第 2 版材料已核对，可以由你确认投递')).toBeVisible(soon)
})
