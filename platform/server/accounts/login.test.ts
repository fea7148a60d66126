import { describe, expect, it } from 'vitest'
import { testServer } from '@/platform/server/test-client'

const phone = '13712345678'
const toPhone = { sub: phone, subType: 'phone' }

describe('signing in with an SMS code', () => {
  it('takes the printed code, once, and no other', async () => {
    const { call, latestCode } = testServer()
    await call('POST', '/auth/sendCode', toPhone)
    const wrong = String((Number(latestCode()) + 1) % 10_000).padStart(4, '0')
    expect(await call('POST', '/auth/session', { ...toPhone, code: wrong })).toMatchObject({
      status: 400,
      success: false,
      message: '验证码不正确，请重新输入',
    })
    const body = { ...toPhone, code: latestCode() }
    const first = await call('POST', '/auth/session', body)
    expect(first).toMatchObject({ status: 200, code: 0, success: true })
    expect(first.result.isNewUser).toBe(true)
    expect((await call('POST', '/auth/session', body)).status).toBe(400)
    const { status } = await call('GET', '/wechat/binding', undefined, first.result.token)
    expect(status).toBe(200)
  })

  it('gives up a code after five guesses and makes the next one wait', async () => {
    const { call, latestCode, clock } = testServer()
    await call('POST', '/auth/sendCode', toPhone)
    const right = latestCode()
    const wrong = String((Number(right) + 1) % 10_000).padStart(4, '0')
    for (let guess = 0; guess < 5; guess++) {
      await call('POST', '/auth/session', { ...toPhone, code: wrong })
    }
    expect(await call('POST', '/auth/session', { ...toPhone, code: right })).toMatchObject({
      status: 400,
      message: '验证码错误次数过多，请重新获取',
    })
    clock.advance(12_300)
    expect(await call('POST', '/auth/sendCode', toPhone)).toMatchObject({
      status: 429,
      retryAfter: 48,
    })
    clock.advance(47_700)
    expect((await call('POST', '/auth/sendCode', toPhone)).status).toBe(200)
    clock.advance(10 * 60_000)
    expect(await call('POST', '/auth/session', { ...toPhone, code: latestCode() })).toMatchObject({
      message: '验证码已失效，请重新获取',
    })
  })

  it('credits the friend whose code a newcomer brings and refuses an unknown one', async () => {
    const { call, latestCode, accounts } = testServer()
    await call('POST', '/auth/sendCode', toPhone)
    const login = { ...toPhone, code: latestCode() }
    const refused = await call('POST', '/auth/session', { ...login, inviteCode: 'VD1-01' })
    expect(refused.message).toContain('邀请码')
    await call('POST', '/auth/session', { ...login, inviteCode: 'vd18rp-15' })
    expect(accounts.findBy((account) => account.phone === phone)?.inviterUid).toBe(58021)
  })

  it('keeps a binding code from opening a login', async () => {
    const { call, latestCode, signIn } = testServer()
    const token = await signIn()
    await call('POST', '/auth/phone-binding/code', { phone }, token)
    const code = latestCode()
    expect((await call('POST', '/auth/session', { ...toPhone, code })).status).toBe(400)
    const wrong = await call('POST', '/auth/phone-binding', { phone, code: '' }, token)
    expect(wrong.status).toBe(422)
    expect((await call('POST', '/auth/phone-binding', { phone, code }, token)).status).toBe(200)
  })
})

describe('signing in with WeChat', () => {
  async function scan(server: ReturnType<typeof testServer>, form: Record<string, string>) {
    const { result: challenge } = await server.call('POST', '/wechat/login', { desktop: true })
    const address = `/__local/scan/${challenge.id}`
    expect((await server.app.request(address)).status).toBe(403)
    // Only whoever sees the terminal holds the phone.
    const held = /http\S+/.exec(server.printed.at(-1)!)![0]
    const press = (fields: Record<string, string>) =>
      server.app.request(held, { method: 'POST', body: new URLSearchParams(fields) })
    await press(form)
    const poll = { id: challenge.id, pollSecret: challenge.pollSecret }
    return { poll, press }
  }

  it('hands the session out once, and only to the page that showed the code', async () => {
    const server = testServer()
    const { poll, press } = await scan(server, { user: 'wx-lin' })
    const scanned = await server.call('POST', '/wechat/login/status', poll)
    expect(scanned.result).toEqual({ status: 'SCANNED', expiresAt: expect.any(String) })
    expect((await server.call('POST', '/wechat/login/consume', poll)).status).toBe(410)
    await press({ act: 'confirm' })
    const stranger = { ...poll, pollSecret: 'x'.repeat(43) }
    expect((await server.call('POST', '/wechat/login/consume', stranger)).status).toBe(410)
    const { result } = await server.call('POST', '/wechat/login/consume', poll)
    expect(result).toEqual({ requiresPhone: false, token: expect.any(String) })
    expect((await server.call('POST', '/wechat/login/consume', poll)).status).toBe(410)
  })

  it('binds a new WeChat user to the phone verified for this scan', async () => {
    const server = testServer()
    const earlier = await server.signIn()
    server.clock.advance(1000)
    const { poll } = await scan(server, { user: 'new' })
    const { result } = await server.call('POST', '/wechat/login/status', poll)
    expect(result.requiresPhone).toBe(true)
    const bind = (token: string) =>
      server.call('POST', '/wechat/binding', { proof: result.proof }, token)
    expect((await bind(earlier)).message).toContain('重新获取并验证')
    expect((await bind(await server.signIn(phone))).status).toBe(200)
    const { result: login } = await server.call('POST', '/wechat/login/consume', poll)
    expect((await server.call('GET', '/wechat/binding', undefined, login.token)).result.bound).toBe(
      true,
    )
  })

  it('sends an authorisation code to no other site', async () => {
    const { app, printed } = testServer()
    async function ask(target: string) {
      const query = new URLSearchParams({ redirect_uri: target })
      expect((await app.request(`/connect/oauth2/authorize?${query}`)).status).toBe(403)
      const body = new URLSearchParams({ user: 'wx-lin' })
      return app.request(/http\S+/.exec(printed.at(-1)!)![0], { method: 'POST', body })
    }
    expect((await ask('https://evil.example/wechat/entry')).status).toBe(400)
    expect((await ask('//evil.example')).status).toBe(400)
    expect((await ask('http://127.0.0.1:5180/wechat/entry')).status).toBe(303)
  })
})
