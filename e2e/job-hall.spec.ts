import type { Page } from '@playwright/test'
import { expect, inMotion, signIn, test } from './product'

test.use(inMotion)

const QUIET = '13900139000'

function countWrites(page: Page, path: string) {
  const calls: unknown[] = []
  page.on('request', (request) => {
    const isCall = new URL(request.url()).pathname.startsWith(`/api${path}`)
    if (isCall && request.method() !== 'GET') calls.push(request.postDataJSON())
  })
  return calls
}

/** The lists that the hall asks for. A task's page asks, too: for jobs named like its own. */
function noteLists(page: Page) {
  const lists: string[] = []
  page.on('request', (request) => {
    const { pathname, searchParams } = new URL(request.url())
    if (pathname.endsWith('/job-hall/jobs') && !searchParams.has('q')) lists.push(request.url())
  })
  return lists
}

test('a job is found by its category and applied for with one press', async ({ page }) => {
  await signIn(page, QUIET)
  const tasks = countWrites(page, '/apply/tasks')
  await page.goto('/dashboard/jobs')
  const results = page.getByRole('region', { name: '岗位结果' })
  await page.getByRole('button', { name: '职类：职类' }).click()
  await page.getByLabel('搜索三级职类').fill('法务')
  await page.getByRole('button', { name: /^法务专员/ }).click()
  await page.keyboard.press('Escape')
  await expect(results.getByRole('button', { name: /^查看.*详情$/ }).first()).toContainText('法务')

  // What the new application waits for may come up at any time.
  const deck = page.getByRole('dialog', { name: '待你处理' })
  await page.addLocatorHandler(deck, () => page.keyboard.press('Escape'))
  await results.getByRole('button', { name: 'AI一键网申' }).first().dblclick()
  // The message about it soon gives way to the next one; this stays.
  const progress = results.getByRole('button', { name: '查看进度' })
  await expect(progress).toBeVisible()
  expect(tasks).toHaveLength(1)
  await progress.click()
  await expect(page).toHaveURL(/\/dashboard\/apply\/./)

  // The hall has waited behind the task, as it was.
  const lists = noteLists(page)
  await page.goBack()
  await expect(results).toContainText('法务')
  expect(lists).toEqual([])
})

test('a guest keeps filters, signs in over the list, and they are kept once', async ({ page }) => {
  const saved = countWrites(page, '/profiles')
  await page.goto('/dashboard/jobs?type=campus&city=杭州')
  await page.getByRole('button', { name: '保存当前筛选条件' }).click()
  const login = page.frameLocator('iframe[title="登录 / 注册"]')
  await login.getByRole('button', { name: '手机号登录' }).click()
  await login.getByLabel('手机号码').fill(QUIET)
  await login.getByRole('button', { name: '获取验证码' }).click()
  await expect(login.getByText('10 分钟内有效')).toBeVisible()
  const reply = await page.request.get('/__test/sms-code', { params: { phone: QUIET } })
  const { result } = (await reply.json()) as { result: { code: string } }
  await login.getByLabel('验证码', { exact: true }).fill(result.code)
  await login.getByRole('button', { name: '登录 / 注册' }).click()

  await expect(page.getByText('筛选已保存到当前求职档案')).toBeVisible()
  await expect(page).not.toHaveURL(/hallAction/)
  await page.reload()
  await page.getByRole('button', { name: '更多筛选' }).click()
  await expect(page.getByRole('button', { name: '移除城市：杭州' })).toBeVisible()
  expect(saved).toMatchObject([{ filters: { city: '杭州', recruitType: 'campus' }, sort: 'auto' }])
})

test('list and details end at the edge of the window, whatever stands above them', async ({
  page,
}) => {
  await signIn(page)
  await page.goto('/dashboard/jobs')
  const details = page.getByRole('complementary', { name: '选中岗位详情' })
  const roomBelow = async () => {
    const box = await details.boundingBox()
    return box && (page.viewportSize()?.height ?? 0) - box.y - box.height
  }
  // What waits for the user is told above the page once it is known.
  await expect(page.getByTestId('pending-task-notice')).toBeVisible()
  await expect.poll(roomBelow).toBe(16)
  await page.getByRole('button', { name: '更多筛选' }).click()
  await expect.poll(roomBelow).toBe(16)
})

test('a long list of jobs is found again as it was left', async ({ page }) => {
  await signIn(page, QUIET)
  await page.goto('/dashboard/jobs?filters=custom')
  const list = page.getByRole('region', { name: '岗位列表，独立滚动区域' })
  const titles = list.getByRole('button', { name: /^查看.*详情$/ })
  await expect(titles).toHaveCount(20)
  for (const count of [40, 60, 80]) {
    await list.evaluate((region) => region.scrollTo(0, region.scrollHeight))
    await expect(titles).toHaveCount(count)
  }
  await titles.nth(45).scrollIntoViewIfNeeded()
  await titles.nth(45).press('Enter')
  const details = page.getByRole('region', { name: '职位正文，独立滚动区域' })
  await expect(details).toBeFocused()
  await details.press('Escape')
  await expect(titles.nth(45)).toBeFocused()
  const placeOf = async () => (await titles.nth(45).boundingBox())?.y
  const place = await placeOf()

  const lists = noteLists(page)
  await page.getByRole('link', { name: '求职进度' }).click()
  await expect(page.getByRole('heading', { name: '求职进度' })).toBeVisible()
  await page.getByRole('link', { name: '岗位大厅' }).click()
  await expect(titles).toHaveCount(80)
  await expect.poll(placeOf).toBe(place)
  expect(lists).toEqual([])
})
