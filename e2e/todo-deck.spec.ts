import type { Page } from '@playwright/test'
import { expect, moveClock, signIn, startTask, test } from './product'

const QUIET = '13900139000'

test('a code that a site has sent comes up by itself and is given by keyboard alone', async ({
  page,
  product,
}) => {
  const token = await signIn(page, QUIET)
  await page.clock.install()
  /** The server's time and the page's. */
  const pass = async (ms: number) => {
    await moveClock(page, ms)
    await page.clock.runFor(ms)
  }
  // What waits before the page knows its tasks isn't news, and may move it.
  const known = page.waitForResponse(
    (reply) => new URL(reply.url()).pathname === '/api/apply/tasks',
  )
  await page.goto('/dashboard/profile/attachments')
  await known
  await startTask(page, token, 'https://campus.chizhu-semi.example/jobs/1')
  // Too short to scroll, the page stays where its user looks all the same.
  const looksAt = page.getByText('暂无附件')
  await looksAt.hover()
  const place = await looksAt.boundingBox()
  await pass(8_000)
  await expect(page.getByTestId('pending-task-notice')).toContainText('1 个会话需要你处理')
  expect(await looksAt.boundingBox()).toEqual(place)
  const deck = page.getByRole('dialog', { name: '待你处理' })
  await expect(deck).toBeHidden()
  await pass(10_000)
  await expect(deck).toContainText('填短信验证码')

  const code = /】(\d{6})/.exec(product.printed())![1]!
  const field = page.getByLabel('短信验证码')
  await page.keyboard.press('Tab')
  await expect(field).toBeFocused()
  await page.keyboard.type('999999')
  await page.keyboard.press('Enter')
  await expect(page.getByText('验证码已提交，助手正在登录')).toBeVisible()
  await expect(deck).toBeHidden()
  await pass(3_000)
  await expect(deck).toContainText('网站提示上次的验证码不正确')
  await field.fill(`您的验证码是 ${code}，10 分钟内有效`)
  await page.keyboard.press('Enter')
  await expect(deck).toBeHidden()
})

const openNext = (page: Page, name: string) =>
  page.getByRole('list', { name: '待办列表' }).getByRole('button', { name }).click()

test('on a phone everything that waits is seen to, one after the other', async ({ page }) => {
  await page.setViewportSize({ width: 390, height: 844 })
  await signIn(page, undefined, { withTodos: true })
  await page.goto('/dashboard/home')
  const deck = page.getByRole('dialog', { name: '待你处理' })
  await expect(deck).toContainText('全部 4')
  await deck.getByRole('button', { name: '确认投递' }).click()
  await expect(deck).toContainText('已确认，助手正在投递')
  await deck.getByRole('button', { name: '全部 3' }).click()
  await openNext(page, '被退信，改好重发')
  await deck.getByRole('button', { name: '去修改' }).click()
  await expect(page.getByRole('dialog', { name: '邮件预览' })).toContainText('对方退信了')
  await expect(deck).toBeHidden()
})

test('what else waits hides nothing of a conversation that has just begun', async ({ page }) => {
  const token = await signIn(page)
  const id = await startTask(page, token, 'https://campus.chizhu-semi.example/jobs/1')
  await page.goto(`/dashboard/apply/${id}`)
  await expect(page.getByText('任务已加入等待队列')).toBeVisible()
  await page.mouse.move(450, 350)
  await moveClock(page, 3_000)
  await expect(page.getByTestId('pending-task-notice')).toBeVisible()
  await expect(page.getByText('我先打开招聘官网')).toBeInViewport()
})
