import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test as base } from '@playwright/test'
import { killClients, openClient } from './desktop'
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
/** Machines may be busy. */
const WITHIN = { timeout: 40_000 }
test.afterEach(killClients)

/** What a person does in the client's own views, in words that the page's scripts understand. */
const inPage = {
  type: (label: string, text: string) => `(() => {
    const field = [...document.querySelectorAll('input, textarea')].find((one) =>
      (one.labels?.[0]?.textContent ?? one.ariaLabel ?? '').includes(${JSON.stringify(label)}))
    field.focus()
    field.value = ${JSON.stringify(text)}
    field.dispatchEvent(new Event('input', { bubbles: true }))
  })()`,
  press: (name: string) => `(() => {
    const button = [...document.querySelectorAll('button:enabled')].find((one) =>
      (one.ariaLabel ?? one.textContent).includes(${JSON.stringify(name)}))
    button?.click()
    return button !== undefined
  })()`,
  text: `document.body?.innerText ?? ''`,
}

/** Where the workbench keeps room for the conversation. */
const place = { x: 700, y: 80, width: 480, height: 640 }
const showConversation = `vanduDesktop.openAssistant(false).then((taskId) =>
  vanduDesktop.surface({
    owner: 'journey', taskId, chat: ${JSON.stringify(place)}, browser: null
  }))`

async function open(env: Record<string, string>) {
  const client = await openClient(env)
  await expect
    .poll(() => client.ask(({ opened }) => opened.workbench.page.url), WITHIN)
    .toMatch('vandu://')
  const run = (view: 'workbench' | 'chat', script: string) =>
    client.ask(({ opened }, given) => opened[given.view].page.run(given.script), { view, script })
  return {
    run,
    quit: () => client.quit(),
    shows: (view: 'workbench' | 'chat', text: string) =>
      expect.poll(() => run(view, inPage.text), WITHIN).toContain(text),
    say: async (text: string) => {
      await run('chat', inPage.type('给求职助手发送消息', text))
      await expect.poll(() => run('chat', inPage.press('发送消息'))).toBe(true)
    },
    /** A client under test does not look by itself who is signed in. */
    seesAccount: () =>
      expect(async () => {
        const uid = await client.ask(async ({ account, state }) => {
          await account.refreshAccount()
          return state.metadata?.account?.uid
        })
        expect(uid).toBeTruthy()
      }).toPass(WITHIN),
  }
}

test('sign in, write to the assistant, stop it, answer it, and find it all after a restart', async ({
  product,
  dataDir,
}) => {
  const env = { VANDU_DESKTOP_DATA_DIR: dataDir, VANDU_DESKTOP_API_BASE: product.address }
  const { run, shows, say, seesAccount, quit } = await open(env)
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
  expect(await quit()).toBe(0)

  const again = await open(env)
  await again.seesAccount()
  await again.shows('chat', '面试怎么准备')
  await again.shows('chat', '告诉我「投递岗位」就行')
  expect(await again.quit()).toBe(0)
})
