import type { APIRequestContext, Page } from '@playwright/test'
import { expect, type RunningProduct, shownAddress, signIn, test } from './product'

let lastPhone = 13_700_000_000
/** Every journey has a phone of its own: codes are throttled by number. */
const newPhone = () => String(++lastPhone)

async function codeFor(request: APIRequestContext, phone: string): Promise<string> {
  const reply = await request.get('/__test/sms-code', { params: { phone } })
  const { result } = (await reply.json()) as { result: { code: string } }
  return result.code
}

async function askForCode(page: Page, phone: string) {
  await page.getByLabel('手机号码').fill(phone)
  await page.getByRole('button', { name: '获取验证码' }).click()
  await expect(page.getByText('10 分钟内有效')).toBeVisible()
}

async function verifyPhone(page: Page, phone: string, button = '登录 / 注册') {
  await askForCode(page, phone)
  await page.getByLabel('验证码', { exact: true }).fill(await codeFor(page.request, phone))
  await page.getByRole('button', { name: button }).click()
}

const token = (page: Page) => page.evaluate(() => localStorage.getItem('token'))

/** The pages that the login led to, as the page itself reports them. */
async function resumedPages(page: Page): Promise<unknown[]> {
  const reply = await page.request.get('/__test/received')
  const { result } = (await reply.json()) as {
    result: { usageEvents: { eventType: string; metadata: { view?: string } }[] }
  }
  return result.usageEvents
    .filter(({ eventType }) => eventType === 'seo_target_resumed')
    .map(({ metadata }) => metadata.view)
}

/** Follows the login page's link, then the terminal to the phone itself. */
async function takePhone(page: Page, product: RunningProduct): Promise<Page> {
  const [phone] = await Promise.all([
    page.context().waitForEvent('page'),
    page.getByRole('link', { name: '模拟手机扫描' }).click(),
  ])
  await expect(phone.getByText('请从那里打开')).toBeVisible()
  await phone.goto(await shownAddress(product, '模拟手机'))
  return phone
}

function countCalls(page: Page, path: string) {
  const calls: unknown[] = []
  page.on('request', (request) => {
    if (new URL(request.url()).pathname === `/api${path}`) calls.push(request.postDataJSON())
  })
  return calls
}

test('signs in with a phone number and its code', async ({ page }) => {
  const sessions = countCalls(page, '/auth/session')
  await page.goto('/auth?method=phone&redirect=/dashboard/status')
  await page.getByLabel('手机号码').fill('13800138000')
  await page.getByRole('button', { name: '获取验证码' }).click()
  await expect(page.getByRole('button', { name: /^[1-6]?\ds$/ })).toBeDisabled()
  await expect(page.getByText(/已发送至 138\*{4}8000，10 分钟内有效，\d+ 秒后可重发/)).toBeVisible()

  const code = await codeFor(page.request, '13800138000')
  await page.keyboard.type(code.slice(0, 3))
  await page.keyboard.press('Enter')
  await expect(page.getByText('请输入完整验证码')).toBeVisible()
  expect(sessions).toHaveLength(0)

  await page.keyboard.type(code.slice(3))
  await page.keyboard.press('Enter')
  await expect.poll(() => resumedPages(page)).toContain('/dashboard/status')
  expect(await token(page)).toBeTruthy()
})

test('an invitation goes with the registration, a broken one can be left out', async ({ page }) => {
  const sessions = countCalls(page, '/auth/session')
  await page.goto('/i/vd18rp-15')
  await expect(page.getByText('好友邀请你体验岚舟求职')).toBeVisible()
  await verifyPhone(page, newPhone())
  await expect.poll(() => sessions).toMatchObject([{ inviteCode: 'VD18RP-15', channel: 'invite' }])
  await expect.poll(() => token(page)).toBeTruthy()

  await page.evaluate(() => localStorage.clear())
  await page.goto('/i/abc')
  await verifyPhone(page, newPhone())
  await expect(page.getByText('邀请码格式不正确，请检查或清空后继续')).toBeVisible()
  expect(sessions).toHaveLength(1)
  await page.getByRole('button', { name: '不使用邀请码，继续登录' }).click()
  await expect.poll(() => sessions).toMatchObject([{}, { inviteCode: '' }])
  await expect.poll(() => token(page)).toBeTruthy()
})

test('a new WeChat user binds a phone and goes on', async ({ page, product }) => {
  const challenges = countCalls(page, '/wechat/login')
  await page.goto('/auth?redirect=/dashboard/home')
  await expect(page.getByRole('link', { name: '模拟手机扫描' })).toBeVisible()
  await page.reload()
  const phone = await takePhone(page, product)
  expect(challenges).toHaveLength(1)

  await phone.getByRole('button', { name: '新的微信用户' }).click()
  // A page behind another one draws seldom, so everything on it would take long.
  await page.bringToFront()
  await expect(page.getByRole('heading', { name: '绑定手机号' })).toBeVisible()
  await verifyPhone(page, newPhone(), '绑定并登录')
  // A new account is shown around first; its goal waits.
  await expect.poll(() => resumedPages(page)).toContain('/dashboard/home')
  expect(await token(page)).toBeTruthy()
})

test('a WeChat user confirms on the phone; the code serves only once', async ({
  page,
  product,
}) => {
  await page.goto('/auth?method=wechat')
  const consumed = page.waitForRequest('**/wechat/login/consume')
  const phone = await takePhone(page, product)
  await phone.getByRole('button', { name: '林一舟' }).click()
  await phone.getByRole('button', { name: '确认登录' }).click()
  const data = (await consumed).postDataJSON() as object
  await expect.poll(() => token(page)).toBeTruthy()
  expect((await page.request.post('/api/wechat/login/consume', { data })).status()).toBe(410)
})

test('a new WeChat user verifies a phone inside WeChat, and the computer is signed in', async ({
  page,
  browser,
  baseURL,
  product,
}) => {
  await page.goto('/auth?method=wechat&redirect=/dashboard/home')
  const scan = await page.getByRole('link', { name: '模拟手机扫描' }).getAttribute('href')
  const userAgent = 'Mozilla/5.0 (Linux; Android 14) Mobile MicroMessenger/8.0'
  const wechat = await browser.newContext({ baseURL, userAgent })
  const phone = await wechat.newPage()
  await phone.goto(scan!)
  await phone.goto(await shownAddress(product, '模拟手机'))
  await phone.getByRole('link', { name: '打开服务号发来的确认链接' }).click()
  await phone.getByRole('button', { name: '新的微信用户' }).click()
  await verifyPhone(phone, newPhone(), '验证并继续')
  await expect(phone.getByRole('button', { name: '绑定并登录' })).toBeVisible()
  expect(phone.url()).not.toContain('code=')

  // The confirmation outlives a reload, without another trip to WeChat.
  await phone.reload()
  await phone.getByRole('button', { name: '绑定并登录' }).click()
  await expect(phone.getByText('请返回发起登录的页面继续使用')).toBeVisible()
  await wechat.close()
  await page.bringToFront()
  await expect(page).toHaveURL('/onboarding')
})

test('hands the session to the desktop client and to nobody else', async ({ page }) => {
  const session = await signIn(page)
  const opened: string[] = []
  page.on('request', (request) => {
    if (!request.url().startsWith('http://127.0.0.1')) opened.push(request.url())
  })
  const allow = page.getByRole('button', { name: '确认授权' })
  const foreign = [
    'https://evil.example/callback',
    'javascript:alert(1)',
    '//evil.example',
    ' vandu-client.evil://auth',
  ]
  for (const callback of foreign) {
    await page.goto(`/auth?${new URLSearchParams({ callback })}`)
    await allow.click()
    await expect(page.getByText('授权失败')).toBeVisible()
    await page.getByRole('button', { name: '取消' }).click()
  }
  expect(opened).toEqual([])

  // A session that the address brings along must not reach the client in place of the user's.
  const callback = 'vandu-client://auth/callback?token=planted&status=success#'
  await page.goto(`/auth?${new URLSearchParams({ callback })}`)
  await allow.click()
  await expect
    .poll(() => opened)
    .toEqual([`vandu-client://auth/callback?token=${session}&status=success`])
})

test('tabs sign out and in together', async ({ page, context }) => {
  const session = await signIn(page)
  await page.goto('/auth?callback=vandu-client://auth/callback')
  await expect(page.getByText('授权确认')).toBeVisible()
  const other = await context.newPage()
  await other.goto('/robots.txt')
  await other.evaluate(() => localStorage.removeItem('token'))
  await expect(page.getByRole('heading', { name: '登录 / 注册' })).toBeVisible()
  await other.evaluate((value) => localStorage.setItem('token', value), session)
  await expect(page.getByText('授权确认')).toBeVisible()
})

test('an expired login is told once, and the next one goes on where it stopped', async ({
  page,
}) => {
  await signIn(page)
  await page.request.post('/__test/end-sessions', { data: { phone: '13800138000' } })
  await page.goto('/dashboard/home?from=mail')
  await expect(page).toHaveURL('/auth?redirect=/dashboard/home?from=mail')
  await page.getByText('手机号登录').click()
  await expect(page.getByText('登录已过期，请重新登录')).toHaveCount(1)
  await verifyPhone(page, '13800138000')
  await expect(page).toHaveURL('/dashboard/home?from=mail')
})

test('crafted addresses lead nowhere else', async ({ page }) => {
  await signIn(page)
  const crafted = [
    'https://evil.example/dashboard',
    '//evil.example/dashboard',
    '/dashboard/../auth/session',
    '/dashboard\\..\\x',
    'javascript:alert(1)',
  ]
  for (const redirect of crafted) {
    await page.goto(`/auth?${new URLSearchParams({ redirect })}`)
    await page.waitForURL((url) => url.pathname !== '/auth')
    expect(new URL(page.url()).hostname).toBe('127.0.0.1')
  }
  expect(await resumedPages(page)).not.toContain('/dashboard/../auth/session')
})

test('guessing codes ends with the code, and a half-done login leaves nothing', async ({
  page,
}) => {
  const phone = newPhone()
  await page.goto('/auth?method=phone')
  await askForCode(page, phone)
  const code = await codeFor(page.request, phone)
  const guess = (value: string) =>
    page.request.post('/api/auth/session', { data: { sub: phone, subType: 'phone', code: value } })
  const wrong = String((Number(code) + 1) % 10_000).padStart(4, '0')
  for (let tries = 0; tries < 5; tries++) expect((await guess(wrong)).status()).toBe(400)

  await page.getByLabel('验证码', { exact: true }).fill(code)
  await page.getByRole('button', { name: '登录 / 注册' }).click()
  await expect(page.getByText('验证码错误次数过多，请重新获取')).toBeVisible()
  expect(await token(page)).toBeNull()
})
