import type { Page } from '@playwright/test'
import { expect, signIn, test } from './product'

const SENTENCE = '一面聊了项目里的缓存设计，面试官追问了一致性，下次要把取舍讲得更清楚。'

/** The same account logs in once more, in another tab of the browser. */
async function logInElsewhere(page: Page): Promise<void> {
  const other = await page.context().newPage()
  await signIn(other)
  await other.close()
}

test('tabs share one event stream, and the next takes over from one that closes', async ({
  page,
  context,
}) => {
  const token = await signIn(page)
  const streams: string[] = []
  context.on('request', (request) => {
    if (request.url().includes('/api/sse')) streams.push(request.url())
  })
  // What waits is put off in all of them.
  const shown = await page.evaluate(() => sessionStorage.getItem('vandu:todo-deck:shown')!)
  await context.addInitScript(
    (keys) => sessionStorage.setItem('vandu:todo-deck:shown', keys),
    shown,
  )
  const tabs = [page]
  while (tabs.length < 3) tabs.push(await context.newPage())
  for (const tab of tabs) {
    await tab.goto('/dashboard/apply')
    await tab.getByText('云杉智能').first().waitFor()
  }
  expect(streams).toHaveLength(1)

  const headers = { Authorization: `Bearer ${token}` }
  const listed = await page.request.get('/api/apply/tasks', { headers })
  const { result } = (await listed.json()) as { result: { items: { id: string }[] } }
  const rename = async (tab: Page, company: string) => {
    const data = { company, jobPosition: '' }
    await tab.request.patch(`/api/apply/tasks/${result.items[0]!.id}/details`, { headers, data })
  }
  const allShow = (text: string) =>
    Promise.all(tabs.map((tab) => expect(tab.getByText(text).first()).toBeAttached()))
  await rename(page, '每个标签页')
  await allShow('每个标签页')

  await tabs.shift()!.close()
  await expect.poll(() => streams.length).toBe(2)
  await rename(tabs[0]!, '其余标签页')
  await allShow('其余标签页')
})

test('a recap outlives a login elsewhere, and is given up only on purpose', async ({ page }) => {
  await signIn(page)
  await page.goto('/dashboard/apply')
  await page.getByRole('link', { name: '求职进度' }).click()
  await page.getByRole('button', { name: '日历' }).click()
  await page.getByRole('button', { name: '新增安排', exact: true }).click()
  const recap = page.getByLabel('准备与复盘')
  await recap.pressSequentially(SENTENCE.slice(0, 10))
  await logInElsewhere(page)
  await recap.pressSequentially(SENTENCE.slice(10))

  const question = page.getByRole('alertdialog', { name: '还有内容没保存' })
  await page.keyboard.press('Escape')
  await question.getByRole('button', { name: '继续填写' }).click()
  await page.mouse.click(5, 5)
  await expect(question).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(question).toBeHidden()
  await expect(recap).toHaveValue(SENTENCE)

  await page.goBack()
  await page
    .getByRole('dialog', { name: '还有内容没保存' })
    .getByRole('button', { name: '继续填写' })
    .click()
  await expect(recap).toHaveValue(SENTENCE)

  await page.keyboard.press('Escape')
  await question.getByRole('button', { name: '仍然关闭' }).click()
  await expect(recap).toBeHidden()
  await expect(question).toBeHidden()
})

test('Enter sends no e-mail, and a reload leaves what was typed into it', async ({ page }) => {
  await signIn(page)
  await page.goto('/dashboard/apply')
  const open = page.getByRole('button', { name: /^预览发送/ })
  await open.first().click()
  const body = page.getByLabel('正文')
  await body.fill(SENTENCE)
  await page.getByLabel('主题').press('Enter')
  await page.reload()
  await open.first().click()
  await expect(body).toHaveValue(SENTENCE)
  await expect(page.getByRole('button', { name: '确认发送' })).toBeEnabled()
})
