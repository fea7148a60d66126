import { expect, moveClock, signIn, test } from './product'

const QUIET = '13900139000'

test('shows what the tasks do while they do it', async ({ page }) => {
  await signIn(page)
  await page.goto('/')
  await expect(page).toHaveURL(/\/dashboard\/home$/)
  const card = page.getByRole('listitem').filter({ hasText: '青禾科技' })
  await expect(card).toContainText('执行中')
  await moveClock(page, 10 * 60_000)
  await expect(page.getByRole('dialog', { name: '待你处理' })).toContainText('青禾科技')
  await page.keyboard.press('Escape')
  await expect(card).toContainText('待你处理')
})

test('a menu opens even when its parts come late and only at the second request', async ({
  page,
}) => {
  await signIn(page, QUIET)
  const requests: string[] = []
  await page.route('**/float-parts*.js', async (route) => {
    if (requests.push(route.request().url()) === 1) return route.abort()
    await new Promise((resolve) => setTimeout(resolve, 1000))
    return route.continue()
  })
  await page.goto('/dashboard/home')
  await expect.poll(() => requests.length).toBeGreaterThan(0)
  await page.getByRole('button', { name: '周岚' }).press('Enter')
  await expect(page.getByRole('menuitemcheckbox')).toBeFocused()
})

test('feedback is written, and its answer read, by keyboard alone', async ({ page }) => {
  await signIn(page, QUIET)
  await page.goto('/dashboard/home')
  const account = page.getByRole('button', { name: '周岚' })
  await account.press('Enter')
  await expect(page.getByRole('menuitemcheckbox')).toBeFocused()
  await page.keyboard.press('ArrowDown')
  await page.keyboard.press('ArrowDown')
  await expect(page.getByRole('menuitem', { name: '反馈与帮助' })).toBeFocused()
  await page.keyboard.press('Enter')

  await expect(page.getByLabel('问题或建议')).toBeFocused()
  await page.keyboard.type('截止日期看不清楚')
  await page.getByRole('button', { name: '提交反馈' }).press('Enter')
  await expect(page.getByText('收到了，谢谢你认真告诉我们')).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(account).toBeFocused()

  await moveClock(page, 11_000)
  await expect(page.getByText('岚舟回复了你的反馈')).toBeVisible()
  await expect(page.getByLabel('有新的反馈回复')).toBeVisible()
  await page.getByRole('button', { name: '查看', exact: true }).press('Enter')
  await expect(page.getByRole('dialog')).toContainText('岚舟团队')
  await page.keyboard.press('Escape')
  await expect(page.getByLabel('有新的反馈回复')).toBeHidden()
})

test('on a phone the account is at hand, and signing out ends the login', async ({ page }) => {
  await page.setViewportSize({ width: 390, height: 844 })
  await signIn(page, QUIET)
  await page.goto('/dashboard/home')
  await page.getByRole('button', { name: '打开导航' }).click()
  await page.getByRole('button', { name: '周岚' }).click()
  const reminder = page.getByRole('menuitemcheckbox', { name: '投递短信提醒' })
  await reminder.click()
  await expect(reminder).toBeChecked()

  await page.getByRole('menuitem', { name: '退出登录' }).click()
  await page.getByRole('button', { name: '确定' }).click()
  await expect(page).toHaveURL(/\/auth/)
  await page.goto('/dashboard/home')
  await expect(page).toHaveURL('/auth?redirect=/dashboard/home')
})

test('a login that another tab changes takes what was typed under it along', async ({
  page,
  context,
}) => {
  const openFeedback = async (name: string) => {
    await page.getByRole('button', { name }).click()
    await page.getByRole('menuitem', { name: '反馈与帮助' }).click()
  }
  await signIn(page)
  await page.goto('/dashboard/home')
  await openFeedback('林一舟')
  await page.getByLabel('问题或建议').fill('只有我能看到')
  await page.keyboard.press('Escape')

  const other = await context.newPage()
  await signIn(other, QUIET)
  await other.close()
  await openFeedback('周岚')
  await expect(page.getByLabel('问题或建议')).toHaveValue('')
})

test('tells the desktop client how much waits, and goes where the client leads', async ({
  page,
}) => {
  await page.addInitScript(() => {
    const told: unknown[] = []
    const vanduDesktop = {
      shellVersion: 1,
      setTodoCount: async (count: unknown) => told.push(count),
      onNavigate: (follow: unknown) => Object.assign(window, { follow }),
    }
    Object.assign(window, { told, vanduDesktop })
  })
  await signIn(page)
  await page.goto('/dashboard/home')
  await expect.poll(() => page.evaluate('told.at(-1)')).toBeGreaterThan(1)
  await page.evaluate("follow('/auth'); follow('/dashboard/home?from=client')")
  await expect(page).toHaveURL('/dashboard/home?from=client')
})
