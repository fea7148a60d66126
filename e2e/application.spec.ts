import { join } from 'node:path'
import { expect, mergeTests } from '@playwright/test'
import { test as clientTest } from './client-test'
import { killClients } from './desktop'
import { openViews, WITHIN } from './desktop-views'
import { type RunningProduct, signIn } from './product'
import { test as siteTest } from './site-test'

const test = mergeTests(clientTest, siteTest)
test.afterEach(killClients)

const logIn = `fetch('/captcha.svg').then((reply) => reply.text()).then((picture) => {
  const { phone, password, captcha } = document.forms[0]
  phone.value = '13800138000'
  password.value = 'secret'
  captcha.value = picture.replace(/<[^>]*>|\\s/g, '')
  document.forms[0].requestSubmit()
})`
const agree = `frames[0].document.querySelector('input').click()`
const submit = `document.querySelector('[type=submit]').click()`
const valueOf = (name: string) => `document.forms[0]?.elements.${name}?.value`

async function open({ address }: RunningProduct, dataDir: string) {
  const env = { VANDU_DESKTOP_DATA_DIR: dataDir, VANDU_DESKTOP_API_BASE: address }
  const views = await openViews(env)
  const post = async (path: string, body: object) => {
    const headers = { 'Content-Type': 'application/json' }
    const reply = await fetch(address + path, {
      method: 'POST',
      headers,
      body: JSON.stringify(body),
    })
    return (await reply.json()) as { result: { token: string } }
  }
  const { result } = await post('/__test/sign-in', { phone: '13800138000' })
  await views.run('workbench', `localStorage.setItem('token', '${result.token}')`)
  await views.run('workbench', `location.href = '/dashboard/home'`)
  await views.shows('workbench', '林一舟')
  await views.seesAccount()
  const api = async (path: string) => {
    const headers = { Authorization: `Bearer ${result.token}` }
    const reply = await fetch(`${address}/api${path}`, { headers })
    return ((await reply.json()) as { result: { url: string; status: string }[] }).result
  }
  const onSite = (script: string) =>
    views.client.ask(
      ({ state }, given) => [...state.tabs.values()].at(-1)!.view.page.run(given),
      script,
    )
  return {
    ...views,
    post,
    quit: () => views.client.quit(),
    hasStopped: (taskId: string) =>
      views.client.ask(({ state }, id) => {
        const { status, stopping } = state.tasks.get(id)!
        return status === 'stopped' && !stopping
      }, taskId),
    stageOf: async (url: string) =>
      (await api('/positions')).find((one) => one.url === url)?.status,
    /** Runs in the page of the newest application. */
    onSite,
    /** What the user does there, who cannot reach the page before the agent has given it back. */
    byUser: async (script: string) => {
      const owner = () =>
        views.client.ask(({ state }) => {
          const { taskId } = [...state.tabs.values()].at(-1)!
          return state.tasks.get(taskId)?.browserMode
        })
      await expect.poll(owner, WITHIN).toBe('human')
      await onSite(script)
    },
  }
}

test('an agent fills in an application that its user logs in to, corrects, confirms and sends', async ({
  site,
  product,
  dataDir,
  page,
}) => {
  const client = await open(product, dataDir)
  const { run, shows, press, say, onSite, byUser } = client
  const start = `vanduDesktop.startApplication({ jobId: 3005 })`
  let taskId = ''
  // Refused until the agent is there.
  await expect(async () => {
    const started = await run('workbench', `Promise.all([${start}, ${start}])`)
    const [first, again] = started as { taskId: string; reused: boolean }[]
    expect(again).toMatchObject({ taskId: first?.taskId, reused: true })
    taskId = first?.taskId ?? ''
  }).toPass(WITHIN)
  // The workbench follows with the page that has room for the conversation and the browser.
  await shows('workbench', 'AI自动网申')
  await shows('chat', '登录招聘网站')
  await byUser(logIn)
  await expect.poll(() => site.record.logins, WITHIN).toHaveLength(1)
  await expect.poll(() => onSite(valueOf('name')), WITHIN).toBe('')
  await press('chat', '检查并继续')

  await shows('chat', '上传简历')
  expect(await onSite(valueOf('major'))).toBe('软件工程')
  // Keeps the agent waiting for its model, so that the user can step in.
  const path = `/desktop-agent/applications/${taskId}/llm/*`
  await client.post('/__test/next-call', { path, delayMs: 20_000 })
  await say('继续')
  await press('chat', '停止操作')
  await expect.poll(() => client.hasStopped(taskId), WITHIN).toBe(true)
  await byUser(`document.forms[0].elements.major.value = '计算机'`)

  await say('请帮我上传简历，然后继续')
  await shows('chat', '勾选承诺再点击下一步')
  await byUser(agree)
  await say('已勾选，继续')
  await shows('chat', '申请已填好，是否投递？')
  await press('chat', '确认投递')
  await shows('chat', '尚未投递成功，请完成最后一步')
  expect(site.record).toMatchObject({ submitClicks: 0, applications: [] })

  await byUser(submit)
  await expect.poll(() => site.record.applications, WITHIN).toHaveLength(1)
  const { name, city, major, resume } = site.record.applications[0]!.fields
  expect([name, city, major, resume]).toEqual(['林一舟', '杭州', '计算机', '林一舟-前端开发.pdf'])
  const opening = `${site.address}/jobs/3005`
  expect(await client.stageOf(opening)).toBe('SCREENED')
  await say('我已提交')
  await shows('chat', '网页显示投递成功')
  await expect.poll(() => client.stageOf(opening), WITHIN).toBe('APPLIED')
  expect(await client.quit()).toBe(0)

  // What the client has recorded is played wherever its user signs in.
  await signIn(page)
  await page.goto(`/dashboard/apply/${taskId}`)
  const replayed = page.frameLocator('.replayer-wrapper iframe')
  await expect(replayed.getByRole('heading', { name: '申请已收到' })).toBeVisible(WITHIN)
})

test('a login made on one computer is there on the next', async ({ site, product, dataDir }) => {
  const first = await open(product, join(dataDir, 'first'))
  const start = (client: typeof first, jobId: number) =>
    expect(async () => {
      await client.run(
        'workbench',
        `vanduDesktop.startApplication({ jobId: ${jobId}, again: true })`,
      )
    }).toPass(WITHIN)
  await start(first, 3005)
  await first.shows('chat', '登录招聘网站')
  await first.byUser(logIn)
  await expect.poll(() => first.onSite(valueOf('name')), WITHIN).toBe('')
  await first.press('chat', '检查并继续')
  await first.shows('chat', '上传简历')
  const known = `fetch('/api/apply/browser-session/status', {
    method: 'POST',
    headers: { Authorization: 'Bearer ' + localStorage.token, 'Content-Type': 'application/json' },
    body: JSON.stringify({ origin: '${site.address}' }),
  }).then((reply) => reply.json()).then(({ result }) => result.cookieCount)`
  await expect.poll(() => first.run('workbench', known), WITHIN).toBe(1)
  expect(await first.quit()).toBe(0)

  const second = await open(product, join(dataDir, 'second'))
  await start(second, 3008)
  await second.shows('chat', '上传简历')
  expect(site.record.logins).toHaveLength(1)
  expect(await second.quit()).toBe(0)
})

test('the assistant starts an application, on a site of entirely different markup', async ({
  site,
  product,
  dataDir,
}) => {
  site.wear('component')
  const client = await open(product, dataDir)
  const { run, shows, press, say, onSite, byUser } = client
  // Refused while the server takes too long to say who is signed in.
  await expect(() => run('workbench', 'vanduDesktop.openAssistant(true)')).toPass(WITHIN)
  await say('投递岗位')
  await press('chat', '校招） · ')
  await press('chat', '提交回答')
  await shows('chat', '投递任务已经启动')
  await press('chat', '查看投递：')
  await shows('workbench', 'AI自动网申')
  await shows('chat', '登录招聘网站')
  await byUser(logIn)
  await expect.poll(() => onSite(valueOf('name')), WITHIN).toBe('')
  await press('chat', '检查并继续')
  await shows('chat', '上传简历')
  const filled = `Object.fromEntries(new FormData(document.forms[0]))`
  expect(await onSite(`(({ resume, ...rest }) => rest)(${filled})`)).toMatchObject({
    name: '林一舟',
    gender: '女',
    birthday: '2004-09-18',
    city: '杭州',
    degree: '2',
    major: '软件工程',
  })
  expect(site.record).toMatchObject({ submitClicks: 0, applications: [] })
  expect(await client.quit()).toBe(0)
})

test('the page of an application that was started in the job hall is seen and takes clicks', async ({
  product,
  dataDir,
}) => {
  const client = await open(product, dataDir)
  const { run, shows, press, onSite } = client
  await run('workbench', `location.href = '/dashboard/jobs'`)
  await press('workbench', 'AI一键网申')
  await shows('workbench', '登录招聘网站')
  await press('workbench', '去登录')
  // A click in the window goes to whatever lies on top there.
  const clickInPage = async () => {
    await client.client.ask(async ({ opened, state }) => {
      const { x, y } = [...state.tabs.values()].at(-1)!.view.bounds
      const { session } = await opened.window.opened
      for (const type of ['mousePressed', 'mouseReleased']) {
        const at = { x: x + 200, y: y + 235, button: 'left', clickCount: 1 }
        await session.send('Input.dispatchMouseEvent', { type, ...at })
      }
    })
    return onSite('document.activeElement.name')
  }
  await expect.poll(clickInPage, WITHIN).toBe('phone')
  // It knows that the user may be writing there, and lets nothing come up by itself.
  expect(await run('workbench', 'document.hasFocus()')).toBe(false)
  expect(await client.quit()).toBe(0)
})
