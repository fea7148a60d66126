import { type Context, Hono } from 'hono'
import { html } from 'hono/html'
import { z } from 'zod'
import { newSecret } from '@/platform/server/accounts/accounts'
import { type TerminalKey, terminalPage } from '@/platform/server/http/terminal-pages'
import type { ServerParts } from '@/platform/server/parts'
import { noticeTitles } from './notices'

export const OFFICIAL_ACCOUNT_PATH = '/__local/wechat'

const menu = [
  { target: 'jobs', label: '找岗位' },
  { target: 'apply', label: '我的投递' },
  { target: 'coach', label: '求职助手' },
]

const Press = z.object({ follower: z.string().optional(), forwarded: z.string().optional() })

/** The chat with the product's official account, as WeChat users have it on their phones. */
export function officialAccount(
  { store, state, wechat }: Pick<ServerParts, 'store' | 'state' | 'wechat'>,
  { guard }: TerminalKey,
) {
  function follow(openId: string): void {
    const account = wechat.accountOf(openId)
    if (!account?.wechat) return
    const subscribed = !account.wechat.subscribed
    store.accounts.change(account, { wechat: { ...account.wechat, subscribed } })
  }

  /** Answers a forwarded job with a link to the page that applies for it. */
  function reply(text: string) {
    const url = /https?:\/\/\S+/.exec(text)?.[0]
    if (!url || !URL.canParse(url))
      return html`<p role="status">没有找到链接，请转发岗位的链接。</p>`
    const id = newSecret()
    state.forwardedLinks.set(id, url)
    return html`<p role="status">收到岗位链接：${url}</p>
      <a class="button" href="/dashboard/wechat-apply?message=${id}">确认投递</a>`
  }

  const followers = () =>
    wechat
      .knownUsers()
      .map(
        ({ uid, nickName, wechat: user }) =>
          html`<button name="follower" value="${user?.openId}">
            ${nickName ?? uid}：${user?.subscribed ? '已关注，点击取消' : '未关注，点击关注'}
          </button>`,
      )

  const notices = () =>
    state.wechatNotices.flatMap(({ uid, kind, text, path }) => {
      const receiver = store.accounts.find(uid)
      if (!receiver) return []
      return html`<tr>
        <td>
          <a href="${path}">${noticeTitles[kind]}</a><br />${text}<br />
          <small>发给 ${receiver.nickName ?? uid}</small>
        </td>
      </tr>`
    })

  const show = (c: Context, answer: ReturnType<typeof html> | string = '') => {
    const isWechat = /MicroMessenger/i.test(c.req.header('User-Agent') ?? '')
    const hint = html`<p>
      <small>菜单在微信里会直接登录；这个浏览器不是微信，所以先到手机号登录。试法见 README。</small>
    </p>`
    const content = html`
      <h2>菜单</h2>
      ${menu.map(
        ({ target, label }) =>
          html`<a class="button" href="/wechat/entry?target=${target}">${label}</a>`,
      )}
      ${isWechat ? '' : hint}
      <h2>转发岗位链接</h2>
      <form method="post">
        <input name="forwarded" aria-label="岗位链接" placeholder="https://" required />
        <button class="main">转发给服务号</button>
      </form>
      ${answer}
      <h2>关注</h2>
      <form method="post">${followers()}</form>
      <h2>收到的通知</h2>
      <table>
        ${notices()}
      </table>
    `
    return c.html(terminalPage('岚舟求职服务号', content, '模拟微信 · 不调用微信'))
  }

  return new Hono()
    .use(`${OFFICIAL_ACCOUNT_PATH}/*`, guard('微信服务号'))
    .get(OFFICIAL_ACCOUNT_PATH, (c) => show(c))
    .post(OFFICIAL_ACCOUNT_PATH, async (c) => {
      const { follower, forwarded } = Press.parse(await c.req.parseBody())
      if (follower) follow(follower)
      return show(c, forwarded === undefined ? '' : reply(forwarded))
    })
}
