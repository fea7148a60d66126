import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import type { Page } from '@playwright/test'
import { expect, signIn, startTask, test } from './product'

/** Has applications, none of which waits for its user. */
const PHONE = '13900139000'

async function signInByPhone(page: Page) {
  await page.getByText('手机号登录').click()
  await page.getByLabel('手机号码').fill(PHONE)
  await page.getByRole('button', { name: '获取验证码' }).click()
  await expect(page.getByText('10 分钟内有效')).toBeVisible()
  const reply = await page.request.get('/__test/sms-code', { params: { phone: PHONE } })
  const { result } = (await reply.json()) as { result: { code: string } }
  await page.getByLabel('验证码', { exact: true }).fill(result.code)
  await page.getByRole('button', { name: '登录 / 注册' }).click()
}

/** Of the application that was started last. */
async function appliedJob(page: Page): Promise<number | undefined> {
  const token = await page.evaluate(() => localStorage.getItem('token'))
  const headers = { Authorization: `Bearer ${token}` }
  const read = async (path: string) =>
    ((await (await page.request.get(path, { headers })).json()) as { result: unknown }).result
  const { items } = (await read('/api/apply/tasks')) as { items: { positionId?: number }[] }
  const positions = (await read('/api/positions')) as { id?: number; jobId?: number }[]
  const { positionId } = items.find((task) => task.positionId) ?? {}
  return positions.find(({ id }) => id === positionId)?.jobId
}

/** Failures come up for a moment, anywhere. */
async function noteFailures(page: Page): Promise<() => Promise<string[]>> {
  await page.addInitScript(() => {
    const said: string[] = JSON.parse(sessionStorage.getItem('failures') ?? '[]') as string[]
    new MutationObserver(() => {
      for (const toast of document.querySelectorAll('[data-sonner-toast][data-type="error"]')) {
        said.push(toast.textContent ?? '')
        sessionStorage.setItem('failures', JSON.stringify(said))
      }
    }).observe(document, { childList: true, subtree: true })
  })
  return async () =>
    JSON.parse(await page.evaluate(() => sessionStorage.getItem('failures') ?? '[]')) as string[]
}

test('the pages get on with a server that answers less exactly', async ({ page }) => {
  await page.request.post('/__test/loose-answers')
  const failures = await noteFailures(page)
  // What the new application waits for may come up at any time.
  const deck = page.getByRole('dialog', { name: '待你处理' })
  await page.addLocatorHandler(deck, () => page.keyboard.press('Escape'))
  await page.goto('/auth?redirect=/dashboard/profile')
  await signInByPhone(page)
  await page.getByRole('button', { name: '重命名' }).click()
  await page.keyboard.type('秋招')
  await page.keyboard.press('Enter')
  await expect(page.getByText('已重命名')).toBeVisible()

  await page.getByRole('link', { name: '岗位大厅' }).click()
  const jobs = page.getByRole('region', { name: '岗位结果' })
  await jobs.getByRole('button', { name: 'AI一键网申' }).first().click()
  await jobs.getByRole('button', { name: '查看进度' }).click()
  await expect(page).toHaveURL(/\/dashboard\/apply\/./)
  await page.getByRole('textbox').first().fill('请用最新的简历')
  await page.keyboard.press('Enter')
  await expect(page.getByText('请用最新的简历')).toBeVisible()

  await page.goto(`/dashboard/apply-job/${await appliedJob(page)}`)
  await page.getByRole('button', { name: '启动 AI 填写' }).click()
  const question = page.getByRole('dialog').filter({ hasText: '已有进行中的投递' })
  await question.getByRole('button', { name: '不投了' }).click()

  await page.getByRole('button', { name: '周岚' }).click()
  await page.getByLabel('投递短信提醒').click()
  await expect(page.getByText(/^已(开启|关闭)投递短信提醒$/)).toBeVisible()
  await page.getByRole('menuitem', { name: '退出登录' }).click()
  await page.getByRole('button', { name: '确定' }).click()
  await expect(page).toHaveURL(/\/auth/)
  expect(await failures()).toEqual([])
})

/** Lets the server say a little else than it does. */
const answerWith = (page: Page, address: RegExp, change: (result: any) => unknown) =>
  page.route(address, async (route) => {
    if (route.request().method() !== 'GET') {
      await route.fallback()
      return
    }
    const response = await route.fetch()
    const { result } = (await response.json()) as { result: unknown }
    await route.fulfill({ json: { code: 0, success: true, result: change(result) } })
  })

test('each sentence holds with a server that offers no more than its calls', async ({ page }) => {
  await signIn(page)
  await page.request.post('/__test/loose-answers')
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  const dialog = page.getByRole('dialog')

  await page.goto('/dashboard/settings')
  await expect(page.getByText('数据加密')).toBeVisible()
  await expect(page.getByText('记住招聘网站登录')).toHaveCount(0)

  await page.goto('/dashboard/mianjing/reports/5a3f0c1e-7b2d-4e61-9c48-000000000004')
  await button('生成分享链接').click()
  await expect(dialog).toContainText('链接有效期间补全的也会被看到')
  await dialog.getByRole('button', { name: '生成分享链接' }).click()
  await button('停止分享').click()
  await dialog.getByRole('button', { name: '停止分享' }).click()
  await expect(page.getByText(/^链接到 .* 自动失效/)).toBeVisible()

  // Words and values of another version: what opens with them opens all the same.
  const wishes = { positions: ['前端开发'], companyTags: ['soe', 'state_lab'] }
  await answerWith(page, /\/preferences$/, () => wishes)
  await answerWith(page, /\/facets/, (facets) => ({
    ...facets,
    city: Array.from({ length: 180 }, (_, at) => ({ value: `城市${at}`, label: `城市${at}` })),
  }))
  await answerWith(page, /\/structured$/, ({ education_background: [school], ...rest }) => ({
    ...rest,
    education_background: [{ ...school, score: 3.7 }],
    work_experience: [{ company: '拾光传媒', experience_type: 'freelance' }],
  }))
  await page.goto('/dashboard/jobs')
  await button('城市').click()
  await page.getByPlaceholder('搜索城市').fill('城市179')
  await dialog.getByRole('button', { name: '城市179' }).click()
  await expect(page).toHaveURL(/city=/)
  await page.goto('/dashboard/profile?tab=preferences')
  await expect(page.getByText('国企 / 央企、state_lab')).toBeVisible()
  await expect(page.getByLabel('GPA/总平均分')).toHaveValue('3.7')
  await page.getByLabel('籍贯').fill('江州')
  await page.getByLabel('籍贯').blur()
  await expect(page.getByText('工作经历里的「经历类型」保存不了，请改选或清空')).toBeVisible()
  const saved = page.waitForRequest(
    (request) => request.method() === 'POST' && /structured/.test(request.url()),
  )
  await page.getByLabel('经历类型').selectOption('internship')
  expect((await saved).postDataJSON()).toMatchObject({ basic_info: { hometown: '江州' } })
})

test('a mirrored page shows what it loads from its own site, which learns nothing of the user', async ({
  page,
}) => {
  const asked: string[] = []
  const site = createServer(({ url, headers }, answer) => {
    asked.push(`${url} ${headers.referer ?? 'from nowhere'}`)
    answer.end()
  }).listen(0, '127.0.0.1')
  const address = () => `http://127.0.0.1:${(site.address() as AddressInfo).port}`
  let id = 0
  const element = (tagName: string, attributes: object, ...childNodes: object[]) => ({
    type: 2,
    id: ++id,
    tagName,
    attributes,
    childNodes,
  })
  await page.routeWebSocket(/\/browser\/dom/, (line) => {
    const say = (message: object) => line.send(JSON.stringify({ pageToken: 'a', ...message }))
    const look = element('link', { rel: 'stylesheet', href: `${address()}/look.css` })
    const picture = element('img', { src: `${address()}/picture`, referrerpolicy: 'unsafe-url' })
    const html = element('html', {}, element('head', {}, look), element('body', {}, picture))
    const data = {
      node: { type: 0, id: ++id, childNodes: [html] },
      initialOffset: { top: 0, left: 0 },
    }
    say({ t: 'reset' })
    say({ t: 'dom', event: { type: 4, data: { href: '', width: 900, height: 600 }, timestamp: 1 } })
    say({ t: 'dom', event: { type: 2, data, timestamp: 2 } })
  })
  const token = await signIn(page)
  await page.goto(`/dashboard/apply/${await startTask(page, token, `${address()}/jobs/1`)}`)
  await page.getByRole('tab', { name: '超清网页' }).click()
  await expect
    .poll(() => asked.filter((one) => /^\/(look|picture)/.test(one)).toSorted())
    .toEqual(['/look.css from nowhere', '/picture from nowhere'])
  site.close()
})
