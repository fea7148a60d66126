import { expect, inMotion, moveClock, test } from './product'

test.use(inMotion)

test('a newcomer types four facts, looks on once and starts an application with a press', async ({
  page,
}) => {
  // With any server: this one refuses here what others don't know.
  await page.request.post('/__test/loose-answers')
  await page.setViewportSize({ width: 390, height: 844 })
  await page.goto('/auth?method=phone')
  await page.getByLabel('手机号码').fill('13700000001')
  await page.getByRole('button', { name: '获取验证码' }).click()
  const reply = await page.request.get('/__test/sms-code', { params: { phone: '13700000001' } })
  const { result } = (await reply.json()) as { result: { code: string } }
  await page.getByLabel('验证码', { exact: true }).fill(result.code)
  await page.getByRole('button', { name: '登录 / 注册' }).click()

  await expect(page).toHaveURL('/onboarding')
  await expect(page.getByRole('heading', { level: 1 })).toBeFocused()
  await page.getByRole('button', { name: '手机没有简历？快速建档' }).click()
  await page.getByRole('button', { name: '创建档案，下一步' }).click()
  await expect(page.getByText('请输入姓名')).toBeInViewport()
  await page.getByLabel('姓名').fill('陈晓雨')
  await page.getByLabel('学校').fill('兰州大学')
  await page.getByLabel('专业').fill('统计学')
  await page.getByLabel('学历').click()
  await page.getByRole('option', { name: '硕士' }).click()
  await page.getByLabel('意向职位').click()
  await page.getByPlaceholder('搜索职类').fill('产品经理')
  await page
    .getByRole('button', { name: /^产品经理/ })
    .first()
    .click()
  await page.keyboard.press('Escape')
  await page.getByRole('button', { name: '校招' }).click()
  await page.getByRole('button', { name: '实习' }).click()
  await page.reload()
  await expect(page.getByLabel('学校')).toHaveValue('兰州大学')

  // The profile is made, its answer lost: the next press makes no second one.
  const path = '**/api/user/onboarding/profile'
  const made: string[] = []
  await page.route(path, async (route) => {
    const answer = await route.fetch()
    made.push(await answer.text())
    await (made.length > 1 ? route.fulfill({ response: answer }) : route.abort())
  })
  const create = page.getByRole('button', { name: '创建档案，下一步' })
  const failure = page.getByText('没有收到答复，操作可能已经完成')
  await create.press('Enter')
  await expect(failure).toBeVisible()
  await expect(create).toBeFocused()
  const saved = page.waitForRequest(
    (request) => request.method() === 'POST' && request.url().endsWith('/structured'),
  )
  await create.press('Enter')
  await expect(page.getByText('产品经理 - 校招/实习 · 档案已建立')).toBeVisible()
  expect(made[1]).toBe(made[0])
  expect((await saved).postDataJSON()).toMatchObject({
    education_background: [{ school: '兰州大学', education_level: '硕士' }],
  })
  await expect(failure).toBeHidden()
  // The button is gone, the keyboard's place is not.
  await expect(page.locator('body:focus')).toHaveCount(0)
  await expect(page.locator(':focus')).toBeVisible()

  await page.clock.install()
  await page.getByRole('link', { name: '查看 AI 演示' }).click()
  await expect(page.getByText('正在打开示例银行招聘官网...')).toBeVisible()
  for (const word of ['模拟登录成功', '确认上传', '提交补充信息', '确认提交', '开始真实投递']) {
    await page.clock.runFor(12_000)
    await page.getByRole('button', { name: word, exact: true }).click()
  }

  const picks = page.getByRole('region', { name: '按档案推荐的岗位' })
  await expect(picks.getByRole('button', { name: 'AI一键网申' })).toHaveCount(3)
  await picks.getByRole('button', { name: 'AI一键网申' }).first().click()
  await expect(page).toHaveURL(/\/dashboard\/apply\/[\w-]+$/)
  await moveClock(page, 1_000)
  await page.goto('/dashboard/home')
  // On a slow machine the application asks for a code by now, in a dialog over the page.
  const current = page.getByRole('list', { name: '进行中的网申', includeHidden: true })
  await expect(current).toContainText('产品经理')
})
