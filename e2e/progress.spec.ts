import type { Locator, Page } from '@playwright/test'
import { expect, inMotion, signIn, test } from './product'

test.use(inMotion)

/** The board makes room as the card passes, so its aim is looked up again on the way. */
async function dragTo(
  page: Page,
  card: Locator,
  column: Locator,
  beforeLanding?: () => Promise<unknown>,
) {
  const from = (await card.boundingBox())!
  await page.mouse.move(from.x + 120, from.y + 12)
  await page.mouse.down()
  await page.mouse.move(from.x + 130, from.y + 40, { steps: 4 })
  for (let look = 0; look < 3; look++) {
    const to = (await column.boundingBox())!
    await page.mouse.move(to.x + 120, to.y + 12, { steps: 4 })
    await page.waitForTimeout(200)
  }
  await beforeLanding?.()
  await page.mouse.up()
}

test('a position goes its way on the board, by mouse and by keyboard', async ({ page }) => {
  await page.setViewportSize({ width: 1440, height: 2000 })
  await signIn(page)
  await page.goto('/dashboard/status')
  const column = (name: string) => page.getByRole('region', { name })
  const card = page.getByRole('article').filter({ hasText: '赤竹半导体' })
  const picker = card.getByRole('button', { name: '更新求职状态' })

  await picker.press('Enter')
  await page.getByRole('menuitem', { name: '二面', exact: true }).press('Enter')
  await expect(page.getByText('已更新为「二面」')).toBeVisible()
  await expect(picker).toBeFocused()

  const sent = page.waitForRequest((request) => request.method() === 'PATCH')
  await dragTo(page, card, column('已结束的岗位'))
  await expect(page.getByRole('radio', { name: '二面未通过' })).toBeChecked()
  await page.getByRole('button', { name: '确定' }).click()
  expect((await sent).postDataJSON()).toEqual({ status: 'CLOSED', subStatus: 'SECOND_REJECTED' })
  await expect(column('面试中看板').getByRole('article')).toHaveCount(1)
})

test('a list that arrives while a card is in the air waits for it to land', async ({ page }) => {
  await page.setViewportSize({ width: 1440, height: 2000 })
  const token = await signIn(page)
  await page.goto('/dashboard/status')
  const card = page.getByRole('article').filter({ hasText: '赤竹半导体' })
  await card.waitFor()
  const column = (name: string) => page.getByRole('region', { name }).getByRole('article')

  await dragTo(page, card, page.getByRole('region', { name: '已获 Offer看板' }), async () => {
    const headers = { Authorization: `Bearer ${token}` }
    const data = { companyName: '新公司', title: '测试开发' }
    const added = await page.request.post('/api/positions', { headers, data })
    const { result } = (await added.json()) as { result: { id: number } }
    const move = { status: 'INTERVIEWING', subStatus: 'TEST' }
    await page.request.patch(`/api/positions/${result.id}/status`, { headers, data: move })
    const loaded = page.waitForResponse(/\/api\/positions$/)
    await page.evaluate(() => window.dispatchEvent(new Event('focus')))
    await (await loaded).finished()
    await page.waitForTimeout(200)
  })
  await expect(column('已获 Offer看板')).toContainText(['赤竹半导体'])
  await expect(column('面试中看板')).toContainText(['新公司', '北辰汽车'])
})

test('an interview is planned, warns of a clash, and goes into a calendar file', async ({
  page,
}) => {
  await signIn(page)
  await page.goto('/dashboard/status?view=calendar')
  await page.getByRole('button', { name: '新增安排', exact: true }).click()
  const plan = async (title: string, time: string) => {
    await page.getByLabel('关联岗位').fill('赤竹')
    await page.getByRole('option').first().click()
    await page.getByLabel('安排名称').fill(title)
    await page.getByLabel('开始时间').fill(time)
  }
  await plan('技术二面', '2030-03-01T10:00')
  await page.getByRole('button', { name: '保存安排' }).click()
  await expect(page.getByText('日程已保存')).toBeVisible()
  await expect(page.getByRole('heading', { name: '2030 年 3 月' })).toBeVisible()

  await page.getByRole('button', { name: '新增安排', exact: true }).click()
  await plan('HR 面', '2030-03-01T11:00')
  const warning = page.getByText('时间与 赤竹半导体 · 技术二面 重叠，请核对后保存。')
  await expect(warning).toBeHidden()
  await page.getByLabel('开始时间').fill('2030-03-01T10:30')
  await expect(warning).toBeVisible()
  await page.getByRole('button', { name: '取消' }).click()
  await page.getByRole('button', { name: '仍然关闭' }).click()

  const download = page.waitForEvent('download')
  await page.getByRole('button', { name: '导出日历' }).click()
  expect((await download).suggestedFilename()).toBe('岚舟求职日程.ics')
})
