import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { expect, shownAddress, signIn, test } from './product'

const announcement = `<!doctype html><meta charset="utf-8"><title>招聘启事</title>
  <p>我们是清和档案科技，想招两名档案数字化助理。感兴趣的同学请把简历发到
  zhaopin@qinghe-archive.example，邮件标题写明姓名-学校-岗位。</p>`
const school = createServer((_, response) => {
  response.setHeader('Content-Type', 'text/html').end(announcement)
})
let link = ''
test.beforeAll(async () => {
  await new Promise<void>((resolve) => void school.listen(0, '127.0.0.1', resolve))
  link = `http://127.0.0.1:${(school.address() as AddressInfo).port}/zhaopin`
})
test.afterAll(() => school.close())

test('an announcement becomes an e-mail, which goes out once its user has said so', async ({
  page,
  product,
}) => {
  await signIn(page, '13900139000')
  await page.goto('/dashboard/apply')
  await page.getByLabel('网申链接').fill(link)
  await page.getByRole('button', { name: 'AI一键投递' }).click()

  const dialog = page.getByRole('dialog')
  await dialog.getByLabel('邮箱', { exact: true }).fill('zhoulan@126.com')
  await dialog.getByLabel('SMTP 授权码').fill('abcd efgh ijkl mnop')
  await dialog.getByRole('button', { name: '验证并绑定' }).click()
  await expect(dialog).toBeHidden()
  await expect(page.getByLabel('网申链接')).toHaveValue('')

  await page.getByRole('button', { name: /^预览发送/ }).click()
  await expect(dialog.getByLabel('收件人')).toHaveValue('zhaopin@qinghe-archive.example')
  await expect(dialog.getByLabel('主题')).toHaveValue(/-档案数字化助理$/)
  await dialog.getByLabel('主题').fill('应聘档案数字化助理-周岚')
  await dialog.getByRole('button', { name: '确认发送' }).click()
  await expect(dialog.getByText('已发送')).toBeVisible()
  await dialog.getByRole('button', { name: '关闭' }).last().click()
  await expect(page.getByText('已发送到 zhaopin@qinghe-archive.example')).toBeVisible()

  await page.goto(await shownAddress(product, '邮件不会真的寄出'))
  await page.getByRole('link', { name: '应聘档案数字化助理-周岚' }).click()
  await expect(page.getByText('发件人：zhoulan@126.com')).toBeVisible()
})
