import { expect } from '@playwright/test'
import { test as base } from './client-test'
import { killClients } from './desktop'
import { inPage, openViews, WITHIN } from './desktop-views'
import { latestCode, type RunningProduct, startProduct } from './product'

const test = base.extend<{ product: RunningProduct }>({
  product: async ({}, use) => {
    const product = await startProduct()
    await use(product)
    await product.stop()
  },
})
test.afterEach(killClients)

test('sign in, write to the assistant, stop it, answer it, and find it all after a restart', async ({
  product,
  dataDir,
}) => {
  const env = { VANDU_DESKTOP_DATA_DIR: dataDir, VANDU_DESKTOP_API_BASE: product.address }
  const { run, press, shows, say, seesAccount, client } = await openViews(env)
  const chatIsShown = () => client.ask(({ opened }) => opened.chat.visible)
  await run('workbench', `location.href = '/auth?method=phone'`)
  await shows('workbench', '获取验证码')
  await run('workbench', inPage.type('手机号码', '13800138000'))
  await run('workbench', inPage.press('获取验证码'))
  await shows('workbench', '已发送至')
  await run('workbench', inPage.type('验证码', await latestCode(product)))
  await run('workbench', inPage.press('登录 / 注册'))
  await seesAccount()
  // What waits for the user comes up by itself, and the client's view gives way to it.
  await shows('workbench', '待你处理')
  await press('workbench', '关闭')
  await press('workbench', '打开求职助手')
  await expect.poll(chatIsShown, WITHIN).toBe(true)

  await say('面试怎么准备')
  await shows('chat', '可以按这几步准备')
  expect(await run('chat', inPage.text)).not.toContain('不是某家公司的真题')
  await run('chat', inPage.press('停止'))
  await shows('chat', '已交给你操作')
  await say('帮我找岗位')
  await shows('chat', '你想找哪个方向的岗位')
  await run('chat', inPage.press('前端'))
  await run('chat', inPage.press('提交回答'))
  await shows('chat', '告诉我「投递第 1 个」就行')
  // The client's view lies above the page, and would hide the menu.
  await press('workbench', '对话历史')
  await expect.poll(chatIsShown, WITHIN).toBe(false)
  await shows('workbench', '面试怎么准备')
  expect(await client.quit()).toBe(0)

  const again = await openViews(env)
  await again.seesAccount()
  await again.shows('chat', '面试怎么准备')
  await again.shows('chat', '告诉我「投递第 1 个」就行')
  expect(await again.client.quit()).toBe(0)
})
