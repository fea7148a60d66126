import { type Context, Hono } from 'hono'
import { html } from 'hono/html'
import { renderSVG } from 'uqr'
import { z } from 'zod'
import { type TerminalKey, terminalPage } from '@/platform/server/http/terminal-pages'
import { maskPhone } from '@/web/model/accounts/phone'
import type { Wechat, WechatChallenge } from './wechat'

type Markup = ReturnType<typeof html>

const page = (title: string, content: Markup) =>
  terminalPage(title, content, '模拟手机 · 不调用微信或发送短信')

const userButtons = (wechat: Wechat) => html`
  ${wechat
    .knownUsers()
    .map(
      (account) =>
        html`<button class="main" name="user" value="${account.wechat?.openId}">
          以${account.nickName ?? '微信用户'}（${account.phone ? maskPhone(account.phone) : '没有手机号'}）的微信继续
        </button>`,
    )}
  <button name="user" value="new">以新的微信用户继续（未绑定手机号）</button>
`

function scanPage(wechat: Wechat, challenge: WechatChallenge, key: string) {
  const link = `${challenge.pageOrigin}/wechat/confirm?id=${challenge.id}&nonce=${challenge.nonce}`
  if (challenge.status === 'WAITING') {
    return page(
      challenge.bindingUid === null ? '扫码登录岚舟求职' : '扫码绑定岚舟账号',
      html`<form method="post">${userButtons(wechat)}</form>
        <a
          class="button"
          href="/connect/oauth2/authorize?redirect_uri=${encodeURIComponent(link)}&state=${challenge.nonce}&key=${key}"
          >打开服务号发来的确认链接</a
        >`,
    )
  }
  if (challenge.status === 'SCANNED' && challenge.holderContinues) {
    return page(
      '已扫码',
      html`<p>请回到发起登录的页面继续。</p>
        <form method="post"><button name="act" value="cancel">取消</button></form>`,
    )
  }
  if (challenge.status === 'SCANNED') {
    return page(
      '确认登录岚舟求职',
      html`<form method="post">
        <button class="main" name="act" value="confirm">确认登录</button>
        <button name="act" value="cancel">取消</button>
      </form>`,
    )
  }
  const outcome = challenge.status === 'EXPIRED' ? '已取消或已失效' : '已确认'
  return page(outcome, html`<p>你可以关闭此页面，返回发起登录的页面。</p>`)
}

const ScanForm = z.object({ user: z.string().optional(), act: z.string().optional() })

function act(
  wechat: Wechat,
  challenge: WechatChallenge,
  { user, act: action }: z.infer<typeof ScanForm>,
) {
  if (user) {
    const openId = user === 'new' ? wechat.newUser() : user
    // A phone is bound, and a binding finished, at the page that shows the code.
    const elsewhere = challenge.bindingUid !== null || !wechat.accountOf(openId)
    wechat.identify(challenge, openId, elsewhere)
  }
  if (action === 'confirm') wechat.confirm(challenge)
  if (action === 'cancel') wechat.cancel(challenge)
}

/** Codes are worth a login, so they go back to pages of this machine only. */
function returnAddress({ req }: Context): URL | null {
  const redirect = req.query('redirect_uri') ?? ''
  if (!URL.canParse(redirect, req.url)) return null
  const url = new URL(redirect, req.url)
  return url.protocol === 'http:' && ['127.0.0.1', 'localhost'].includes(url.hostname) ? url : null
}

/** Stands for the user's phone and for WeChat's own pages: whoever holds it can sign in. */
export function simulatedPhone(wechat: Wechat, { guard }: TerminalKey) {
  const keyOf = (c: Context) => c.req.query('key') ?? ''
  return new Hono()
    .use('/__local/scan/*', guard('模拟手机'))
    .use('/connect/oauth2/authorize', guard('模拟手机'))
    .get('/__local/qr/:id', (c) => {
      const { id } = wechat.byId(c.req.param('id'))
      const target = new URL(`/__local/scan/${id}`, c.req.url).href
      return c.body(renderSVG(target), 200, { 'Content-Type': 'image/svg+xml' })
    })
    .get('/__local/scan/:id', (c) =>
      c.html(scanPage(wechat, wechat.byId(c.req.param('id')), keyOf(c))),
    )
    .post('/__local/scan/:id', async (c) => {
      const challenge = wechat.byId(c.req.param('id'))
      act(wechat, challenge, ScanForm.parse(await c.req.parseBody()))
      return c.redirect(`${c.req.path}?key=${keyOf(c)}`, 303)
    })
    .get('/connect/oauth2/authorize', (c) => {
      if (!returnAddress(c)) return c.html(page('授权失败', html`<p>回调地址不属于本机。</p>`), 400)
      return c.html(page('微信授权', html`<form method="post">${userButtons(wechat)}</form>`))
    })
    .post('/connect/oauth2/authorize', async (c) => {
      const target = returnAddress(c)
      const { user } = ScanForm.parse(await c.req.parseBody())
      if (!target || !user) return c.body(null, 400)
      target.searchParams.set('code', wechat.authorise(user === 'new' ? wechat.newUser() : user))
      target.searchParams.set('state', c.req.query('state') ?? '')
      return c.redirect(target.href, 303)
    })
}
