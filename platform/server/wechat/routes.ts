import { Refusal } from '@/platform/server/http/envelope'
import { resource } from '@/platform/server/http/resource'
import type { ServerParts } from '@/platform/server/parts'
import { wechatBindingCalls, wechatLoginCalls } from '@/web/model/calls/wechat'
import { noticeTitles, notify } from './notices'
import type { WechatChallenge } from './wechat'

const APP_ID = 'wx-local-simulation'

/** Where the calling page lives; the development server passes the page's own host on. */
const originOf = (request: Request) => new URL(request.url).origin

const describeQr = ({ address }: ServerParts, { id, pollSecret, expiresAt }: WechatChallenge) => ({
  id,
  pollSecret,
  qrUrl: `${address()}/__local/qr/${id}`,
  expiresAt: new Date(expiresAt).toISOString(),
})

function authorisationUrl({ address }: ServerParts, challenge: WechatChallenge) {
  const url = new URL('/connect/oauth2/authorize', address())
  url.search = new URLSearchParams({
    appid: APP_ID,
    redirect_uri: `${challenge.pageOrigin}/wechat/entry?loginId=${challenge.id}`,
    response_type: 'code',
    scope: 'snsapi_base',
    state: challenge.nonce,
  }).toString()
  url.hash = 'wechat_redirect'
  return url.href
}

export const wechatLoginRoutes = resource(wechatLoginCalls, (parts) => {
  const { wechat } = parts
  function consume(challenge: WechatChallenge) {
    const token = wechat.consume(challenge)
    const uid = wechat.accountOf(challenge.openId)?.uid
    if (uid) notify(parts, { uid, kind: 'login', text: '微信登录', path: '/dashboard/settings' })
    return { requiresPhone: false as const, token }
  }

  return {
    config: ({ request }) => ({
      enabled: true,
      simulation: true,
      appId: APP_ID,
      webOrigin: originOf(request),
    }),
    open: ({ request }) => describeQr(parts, wechat.open(originOf(request))),
    status: ({ body }) => wechat.statusFor(wechat.heldBy(body)),
    consume: ({ body }) => consume(wechat.heldBy(body)),
    identify({ body: { id, nonce, code } }) {
      const challenge = wechat.byId(id)
      if (challenge.nonce !== nonce) throw new Refusal(400, '确认链接无效，请重新扫码')
      wechat.identify(challenge, wechat.redeem(code))
      return {
        proof: challenge.proof,
        bound: Boolean(wechat.accountOf(challenge.openId)),
        bindingUid: challenge.bindingUid ?? undefined,
        expiresAt: new Date(challenge.expiresAt).toISOString(),
      }
    },
    confirm: ({ body: { proof } }) => wechat.confirm(wechat.byProof(proof)),
    cancel: ({ body: { proof } }) => wechat.cancel(wechat.byProof(proof)),
    startWebLogin({ request }) {
      const challenge = wechat.open(originOf(request))
      return {
        id: challenge.id,
        pollSecret: challenge.pollSecret,
        authorizationUrl: authorisationUrl(parts, challenge),
        expiresAt: new Date(challenge.expiresAt).toISOString(),
      }
    },
    finishWebLogin({ body: { code, state: nonce, ...holder } }) {
      const challenge = wechat.heldBy(holder)
      if (challenge.nonce !== nonce) throw new Refusal(400, '微信授权校验失败，请重试')
      wechat.identify(challenge, wechat.redeem(code), true)
      if (!wechat.accountOf(challenge.openId)) {
        return { requiresPhone: true as const, proof: challenge.proof }
      }
      wechat.confirm(challenge)
      return consume(challenge)
    },
  }
})

export const wechatBindingRoutes = resource(wechatBindingCalls, (parts) => {
  const { store, wechat, state } = parts
  const own = (uid: number) => store.accounts.own(uid, uid)

  return {
    bind({ uid, session, body: { proof } }) {
      wechat.bindVerified(wechat.byProof(proof), own(uid), session)
    },
    state({ uid }) {
      const bound = own(uid).wechat
      return {
        bound: bound !== null,
        subscribed: bound?.subscribed ?? false,
        notifications: bound?.notifications ?? false,
      }
    },
    unbind({ uid }) {
      const account = own(uid)
      if (!account.phone) throw new Refusal(409, '请先绑定手机号，再解绑微信')
      store.accounts.change(account, { wechat: null })
    },
    openQr: ({ uid, request }) => describeQr(parts, wechat.open(originOf(request), uid)),
    qrStatus: ({ body }) => ({ status: wechat.heldBy(body).status }),
    confirmQr({ uid, body }) {
      const challenge = wechat.heldBy(body)
      if (challenge.bindingUid !== uid) throw new Refusal(403, '请使用发起绑定的账号')
      wechat.confirm(challenge)
    },
    notifications: () => ({ available: true, kinds: Object.keys(noticeTitles) }),
    setNotifications({ uid, body: { enabled } }) {
      const account = own(uid)
      if (!account.wechat) throw new Refusal(409, '请先绑定微信')
      if (enabled && !account.wechat.subscribed) throw new Refusal(409, '请先关注服务号')
      store.accounts.change(account, { wechat: { ...account.wechat, notifications: enabled } })
    },
    link({ query: { id } }) {
      const url = state.forwardedLinks.get(id)
      if (!url) throw new Refusal(404, '链接已失效，请重新转发')
      return { url }
    },
  }
})
