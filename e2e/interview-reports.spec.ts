import { expect, moveClock, signIn, test } from './product'

test('a report is ordered, stopped, finished, studied and shared', async ({ page, browser }) => {
  await signIn(page)
  await page.goto('/dashboard/mianjing/reports')
  const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })

  // By keyboard alone: a company of one's own, a position from the list.
  await page.getByRole('combobox', { name: '目标公司' }).press('Enter')
  await expect(page.getByPlaceholder('输入你的目标公司...')).toBeFocused()
  await page.keyboard.type('青禾科技')
  await page.keyboard.press('Enter')
  await page.getByRole('combobox', { name: '目标岗位' }).press('Enter')
  await expect(page.getByPlaceholder('输入你的目标岗位...')).toBeFocused()
  await page.keyboard.press('ArrowDown')
  await page.keyboard.press('Enter')
  await button('免费生成面试真题报告').press('Enter')

  await expect(page.getByRole('progressbar', { name: '报告生成总进度' })).toBeVisible()
  await moveClock(page, 12_000)
  await expect(page.getByRole('status').filter({ hasText: /^处理文章 \d\/9$/ })).toBeVisible()
  await button('停止生成').click()
  await page.getByRole('dialog').getByRole('button', { name: '停止生成' }).click()
  await expect(page.getByText('这份报告的生成任务已停止')).toBeVisible()
  await button('继续处理').first().click()
  await expect(page.getByText('这份报告的生成任务已停止')).toBeHidden()
  await moveClock(page, 60_000)

  await page.getByRole('tab', { name: '专属题库' }).click()
  await button('什么是闭包？').click()
  await button('我已掌握').click()
  await expect(button(/^已掌握 1$/)).toBeVisible()
  await expect(page.getByText('一面 介绍一下项目')).toHaveCount(0)

  const shared = page.waitForResponse(/\/share$/)
  await button('生成分享链接').click()
  const { result } = (await (await shared).json()) as { result: { publicUrl: string } }
  const visitor = await (await browser.newContext()).newPage()
  await visitor.goto(result.publicUrl)
  await visitor.getByRole('tab', { name: '专属题库' }).click()
  await visitor.getByRole('button', { name: '#闭包' }).click()
  await expect(visitor.getByRole('dialog').getByText('什么是闭包？')).toBeVisible()
  await expect(visitor.getByRole('button', { name: '重新生成' })).toHaveCount(0)
})
