import type { Page } from '@playwright/test'
import { expect, moveClock, signIn } from './product'
import { test } from './site-test'

const HOUR = 60 * 60_000
/** Nothing waits for this account, so that nothing comes up in a new tab. */
const QUIET = '13900139000'

async function openAssistant(page: Page) {
  await page.goto('/dashboard/status')
  await page.getByRole('button', { name: '打开求职助手' }).press('Enter')
  await expect(page.getByRole('textbox', { name: '给求职助手发送消息' })).toBeEnabled()
}
const writing = (page: Page) => page.getByRole('textbox', { name: '给求职助手发送消息' })
const said = (page: Page) => page.getByRole('region', { name: '求职对话记录' })

async function say(page: Page, text: string) {
  await writing(page).fill(text)
  await writing(page).press('Enter')
}

test('a conversation in a browser: streamed, stopped, kept, renamed, and over after five idle hours', async ({
  page,
  context,
}) => {
  await signIn(page, QUIET)
  await openAssistant(page)

  // The answer is lost on its way; the message has arrived all the same.
  let isLost = false
  await page.route('**/api/coach/message', async (route) => {
    if (isLost) return route.continue()
    isLost = true
    await route.fetch()
    return route.abort()
  })
  await say(page, '谢谢')
  await expect(page.getByText('· 输入已保留')).toBeVisible()
  await expect(writing(page)).toHaveValue('谢谢')
  await expect(writing(page)).toBeEnabled()
  await writing(page).press('Enter')
  await expect(writing(page)).toHaveValue('')
  await expect(said(page).getByText('不客气，祝你求职顺利！')).toHaveCount(1)
  await expect(said(page).getByText('谢谢', { exact: true })).toHaveCount(1)

  const other = await context.newPage()
  await openAssistant(other)
  await say(page, '面试怎么准备')
  await expect(said(other).getByText('以上是通用建议')).toBeVisible()
  // The model takes its time, so that there is something to stop.
  const path = '/desktop-agent/assistant/llm/chat/completions'
  await page.request.post('/__test/next-call', { data: { path, delayMs: 200_000 } })
  await say(page, '推荐岗位')
  await expect(other.getByRole('button', { name: '停止' })).toBeVisible()
  await page.getByRole('button', { name: '停止' }).press('Enter')
  // Stopped before it has asked the model, it leaves the delay to the next message.
  await page.request.delete('/__test/next-call')
  await expect(page.getByRole('button', { name: '停止' })).toBeHidden()
  await expect(writing(page)).toBeFocused()
  await expect(other.getByRole('button', { name: '停止' })).toBeHidden()
  await other.close()

  const choosing = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: '添加简历或附件' }).press('Enter')
  await page.getByRole('menuitem', { name: '上传简历' }).press('Enter')
  const resume = { name: '简历.txt', mimeType: 'text/plain', buffer: Buffer.from('林一舟') }
  await (await choosing).setFiles(resume)
  await expect(writing(page)).toHaveValue(/^我上传了简历「简历.txt」/)
  await expect(writing(page)).toBeFocused()

  // What was not sent waits in its conversation.
  await writing(page).fill('写到一半')
  await page.getByLabel('选择图片或附件').setInputFiles({
    name: '成绩单.txt',
    mimeType: 'text/plain',
    buffer: Buffer.from('绩点 3.8'),
  })
  await page.getByRole('button', { name: '新建对话' }).press('Enter')
  await expect(said(page).getByRole('heading', { name: '今天想先处理哪件事？' })).toBeVisible()
  await expect(writing(page)).toHaveValue('')
  const history = page.getByRole('region', { name: '对话历史' })
  await page.getByRole('button', { name: '对话历史' }).press('Enter')
  await history.getByRole('button', { name: '重命名 谢谢' }).press('Enter')
  await history.getByRole('textbox', { name: '对话名称' }).fill('面试准备')
  await history.getByRole('textbox', { name: '对话名称' }).press('Enter')
  await history.getByRole('button', { name: /^面试准备/ }).press('Enter')
  await expect(history).toBeHidden()
  await expect(writing(page)).toHaveValue('写到一半')
  await expect(page.getByRole('list', { name: '待发送附件' })).toContainText('成绩单.txt')
  await writing(page).press('Enter')
  await expect(said(page).getByText('已读到「成绩单.txt」')).toBeVisible()

  await page.reload()
  await page.getByRole('button', { name: '打开求职助手' }).press('Enter')
  await expect(said(page).getByText('已读到「成绩单.txt」')).toBeVisible()
  await moveClock(page, 5 * HOUR)
  await expect(page.getByText('上一段对话已闲置 5 小时，已为你开启新对话。')).toBeVisible()
  await expect(said(page).getByText('已读到「成绩单.txt」')).toBeHidden()
})

test('a site wants a login: the user gets the assistant’s browser and hands it back', async ({
  page,
  site,
}) => {
  await signIn(page)
  await openAssistant(page)
  await say(page, `帮我看看 ${site.address}/apply/1`)
  const browser = page.getByRole('region', { name: '助手的浏览器' })
  await expect(browser.getByText('登录招聘网站')).toBeVisible()
  await expect(browser.getByText('可操作', { exact: true })).toBeVisible()
  const picture = (await browser.getByLabel('远端网页内容').boundingBox())!
  await page.mouse.click(picture.x + picture.width * 0.5, picture.y + picture.height * 0.26)
  await page.keyboard.type('13800138000')
  await page.keyboard.press('Tab')
  await page.keyboard.type('secret-1')
  await page.keyboard.press('Tab')
  await page.keyboard.type(site.puzzles()?.captcha ?? '')
  await page.keyboard.press('Enter')
  await expect(browser.getByLabel('网页地址')).not.toHaveValue(/login/)
  await browser.getByRole('button', { name: '交还助手' }).press('Enter')
  await expect(writing(page)).toHaveValue('我已完成浏览器操作，请重新查看页面并继续。')
  await expect(writing(page)).toBeFocused()
  await page.keyboard.press('Enter')
  await expect(said(page).getByText(/^已打开「/)).toBeVisible()
})

test('what the assistant corrects shows at once in the open profile', async ({ page }) => {
  await signIn(page)
  await page.goto('/dashboard/profile')
  const phone = page.getByRole('textbox', { name: /手机|电话/ }).first()
  await expect(phone).toHaveValue(/^1/)
  await page.getByRole('button', { name: '打开求职助手' }).press('Enter')
  await expect(writing(page)).toBeEnabled()
  await say(page, '我的手机号写错了，应该是 139 0013 9001')
  await expect(phone).toHaveValue('13900139001')
})
