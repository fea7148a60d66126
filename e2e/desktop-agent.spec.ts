import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test as base } from '@playwright/test'
import { killClients } from './desktop'
import { inPage, openViews } from './desktop-views'
import { latestCode, type RunningProduct, startProduct } from './product'

const test = base.extend<{ product: RunningProduct; dataDir: string }>({
  product: async ({}, use) => {
    const product = await startProduct()
    await use(product)
    await product.stop()
  },
  dataDir: async ({}, use) => {
    const folder = mkdtempSync(join(tmpdir(), 'desktop-'))
    await use(folder)
    rmSync(folder, { recursive: true, force: true, maxRetries: 5 })
  },
})
test.setTimeout(180_000)
test.afterEach(killClients)

/** Where the workbench keeps room for the conversation. */
const place = { x: 700, y: 80, width: 480, height: 640 }
const showConversation = `vanduDesktop.openAssistant(false).then((taskId) =>
  vanduDesktop.surface({
    owner: 'journey', taskId, chat: ${JSON.stringify(place)}, browser: null
  }))`

test('sign in, write to the assistant, stop it, answer it, and find it all after a restart', async ({
  product,
  dataDir,
}) => {
  const env = { VANDU_DESKTOP_DATA_DIR: dataDir, VANDU_DESKTOP_API_BASE: product.address }
  const { run, shows, say, seesAccount, client } = await openViews(env)
  await run('workbench', `location.href = '/auth?method=phone'`)
  await shows('workbench', '获取验证码')
  await run('workbench', inPage.type('手机号码', '13800138000'))
  await run('workbench', inPage.press('获取验证码'))
  await shows('workbench', '已发送至')
  await run('workbench', inPage.type('验证码', await latestCode(product)))
  await run('workbench', inPage.press('登录 / 注册'))
  await seesAccount()
  await run('workbench', showConversation)

  await say('面试怎么准备')
  await shows('chat', '可以按这几步准备')
  expect(await run('chat', inPage.text)).not.toContain('不是某家公司的真题')
  await run('chat', inPage.press('停止'))
  await shows('chat', '已交给你操作')
  await say('帮我找岗位')
  await shows('chat', '你想找哪个方向的岗位')
  await run('chat', inPage.press('前端'))
  await run('chat', inPage.press('提交回答'))
  await shows('chat', '告诉我「投递岗位」就行')
  expect(await client.quit()).toBe(0)

  const again = await openViews(env)
  await again.seesAccount()
  await again.shows('chat', '面试怎么准备')
  await again.shows('chat', '告诉我「投递岗位」就行')
  expect(await again.client.quit()).toBe(0)
})
