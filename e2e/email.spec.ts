import { expect, moveClock, shownAddress, signIn, test } from './product'

const announcement = 'https://news0.jiangzhou.edu.cn/zhaopin/0'

test('an announcement becomes an e-mail, which goes out once its user has said so', async ({
  page,
  product,
}) => {
  await signIn(page, '13900139000')
  await page.goto('/dashboard/apply')
  await page.getByLabel('网申链接').fill(announcement)
  await expect(page.getByText('正在识别 1 个')).toBeVisible()
  await moveClock(page, 10_000)
  await page.getByRole('button', { name: 'AI一键投递' }).click()

  const dialog = page.getByRole('dialog')
  await dialog.getByLabel('邮箱', { exact: true }).fill('zhoulan@126.com')
  await dialog.getByLabel('SMTP 授权码').fill('abcd efgh ijkl mnop')
  await dialog.getByRole('button', { name: '验证并绑定' }).click()
  await expect(dialog).toBeHidden()
  await expect(page.getByLabel('网申链接')).toHaveValue('')

  await page.getByRole('button', { name: /^预览发送/ }).click()
  await expect(dialog.getByLabel('收件人')).toHaveValue('zhaopin@qinghe-archive.example')
  await dialog.getByLabel('主题').fill('应聘档案数字化助理-周岚')
  await dialog.getByRole('button', { name: '确认发送' }).click()
  await expect(dialog.getByText('已发送')).toBeVisible()
  await dialog.getByRole('button', { name: '关闭' }).last().click()
  await expect(page.getByText('已发送到 zhaopin@qinghe-archive.example')).toBeVisible()

  await page.goto(await shownAddress(product, '邮件不会真的寄出'))
  await page.getByRole('link', { name: '应聘档案数字化助理-周岚' }).click()
  await expect(page.getByText('发件人：zhoulan@126.com')).toBeVisible()
})
