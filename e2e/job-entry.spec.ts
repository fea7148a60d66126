import { expect, signIn, test } from './product'

test('a résumé uploaded for a job starts its application, which closes only by choice', async ({
  page,
}) => {
  await signIn(page)
  await page.goto('/dashboard/apply-job/3001')
  await page.getByLabel('投递档案').click()
  await page.getByRole('option', { name: '产品经理 - 实习' }).click()
  await expect(page.getByRole('button', { name: '上传简历，继续投递' })).toBeEnabled()

  const buffer = Buffer.from('姓名：周宁\n教育背景\n江州大学 软件工程 本科 2023.09-2027.06')
  const file = { name: '周宁.txt', mimeType: 'text/plain', buffer }
  await page.getByLabel('上传简历', { exact: true }).setInputFiles(file)
  // The sample account is applying there already.
  await page.getByRole('button', { name: '仍要再投一次' }).click()
  await expect(page).toHaveURL(/\/dashboard\/apply\/[\da-f-]{36}$/)

  await page.goto('/dashboard/apply')
  await page.getByRole('button', { name: /^关闭任务：云杉智能/ }).click()
  const dialog = page.getByRole('dialog', { name: '这份申请还没投出去' })
  await dialog.getByRole('button', { name: '去确认投递' }).click()
  await expect(page.getByText('待你处理').first()).toBeVisible()
  await expect(page).toHaveURL(/apply\/[\da-f-]{36}/)
})

test('chosen jobs bring their links, and leave the address once they are started', async ({
  page,
}) => {
  await signIn(page)
  await page.goto('/dashboard/apply?jobIds=3010,3011')
  await expect(page.getByText('已带入 2 个岗位，核对后启动 AI 填写')).toBeVisible()
  await expect(page.getByLabel('网申链接')).toHaveValue(/3010\n.*3011$/)
  await page.getByRole('button', { name: 'AI批量网申' }).click()
  await expect(page.getByText('已启动 0 个，已排队 2 个')).toBeVisible()
  await expect(page).toHaveURL(/\/dashboard\/apply$/)
})
