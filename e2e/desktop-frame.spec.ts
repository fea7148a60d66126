import { expect } from '@playwright/test'
import { test } from './client-test'
import { killClients } from './desktop'
import { inPage, openViews, WITHIN } from './desktop-views'
import { latestCode, type RunningProduct, startProduct } from './product'
import { startRecruitingSite } from './recruiting-site/site.mjs'

test.afterEach(killClients)

/** The client around a workbench from the web, with the sample account signed in. */
async function openSignedIn(product: RunningProduct, dataDir: string) {
  const views = await openViews({
    VANDU_DESKTOP_DATA_DIR: dataDir,
    VANDU_DESKTOP_API_BASE: product.address,
    VANDU_DESKTOP_WEB_URL: `${product.address}/auth?method=phone`,
  })
  const { run, press, shows, seesAccount } = views
  await shows('workbench', '获取验证码')
  await run('workbench', inPage.type('手机号码', '13800138000'))
  await press('workbench', '获取验证码')
  await shows('workbench', '已发送至')
  await run('workbench', inPage.type('验证码', await latestCode(product)))
  await press('workbench', '登录 / 注册')
  await seesAccount()
  return views
}

test('around a workbench from the web, links become applications; those of one site take turns', async ({
  dataDir,
}) => {
  const [product, here, there] = await Promise.all([
    startProduct(),
    startRecruitingSite(),
    startRecruitingSite(),
  ])
  const { client, run, press, shows } = await openSignedIn(product, dataDir)

  // The login may still be leading to the workbench's first page.
  await expect(async () => {
    await run('window', inPage.press('求职助手'))
    await run('window', inPage.press('投递'))
    const text = () => run('window', inPage.text)
    await expect.poll(text, { timeout: 5_000 }).toContain('批量投递')
  }).toPass(WITHIN)
  await press('window', '批量投递')
  await shows('window', '每行一个企业官方招聘链接')
  const open = `${there.address}/jobs/9`
  await client.ask(async ({ tabs }, url) => {
    await tabs.createTab(url)
  }, open)
  const links = [`${here.address}/jobs/1`, `${here.address}/jobs/2`, `${there.address}/jobs/1`]
  await run('window', inPage.type('每行一个企业', [...links, open].join('\n')))
  await run('window', inPage.type('简历资料', '林一舟，软件工程，2027 届'))
  await press('window', '检查链接')
  await shows('window', '已有投递任务')
  await press('window', '开始投递')
  await shows('window', '4 个本地任务')

  const begun = () =>
    client.ask(({ state }) =>
      [...state.tasks.values()].map(({ initialUrl, status, attention }) => ({
        initialUrl,
        status,
        attention,
      })),
    )
  const waits = { status: 'queued', attention: expect.stringContaining('同一招聘网站') }
  await expect.poll(begun, WITHIN).toContainEqual(expect.objectContaining(waits))
  await expect
    .poll(begun, WITHIN)
    .toEqual([
      expect.objectContaining({ initialUrl: open, status: 'idle' }),
      ...links.map((initialUrl) => expect.objectContaining({ initialUrl, status: 'needs_user' })),
    ])
  expect(await client.quit()).toBe(0)
  here.stop()
  there.stop()
  await product.stop()
})

test('around a workbench from the web, a job of the hall and one found by the assistant are applied for', async ({
  dataDir,
}) => {
  const product = await startProduct()
  const { client, run, press, shows, say } = await openSignedIn(product, dataDir)
  const applications = () =>
    client.ask(({ state }) =>
      [...state.tasks.values()]
        .filter(({ kind }) => kind === 'application')
        .map(({ title }) => title),
    )
  await run('workbench', `location.href = '/dashboard/jobs'`)
  await press('workbench', 'AI一键网申')
  await expect.poll(applications, WITHIN).toHaveLength(1)

  await press('window', '求职助手')
  await say('帮我找岗位')
  await shows('chat', '你想找哪个方向的岗位')
  await run('chat', inPage.press('前端'))
  await run('chat', inPage.press('提交回答'))
  await shows('chat', '告诉我「投递第 1 个」就行')
  await say('投递第 1 个')
  await expect.poll(applications, WITHIN).toHaveLength(2)
  expect(await client.quit()).toBe(0)
  await product.stop()
})
