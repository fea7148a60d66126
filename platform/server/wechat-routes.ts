import type { Context } from 'hono'
import {
  WechatBindingState,
  WechatConfig,
  WechatConsumeResult,
  WechatIdentifyRequest,
  WechatIdentity,
  WechatLink,
  WechatLinkRequest,
  WechatLoginChallenge,
  WechatNotificationAvailability,
  WechatNotificationPreference,
  WechatPollRequest,
  WechatProofRequest,
  WechatStatusReply,
  WechatWebLoginChallenge,
  WechatWebLoginFinish,
} from '@/web/model/wechat'
import { answer, done, readBody, readQuery, Refusal } from './http/envelope'
import { currentLogin, signedIn, type OldResource, type ServerParts } from './parts'
import type { WechatChallenge } from './wechat'

const APP_ID = 'wx-local-simulation'

/** Where the calling page lives; the development server passes the page's own host on. */
const pageOrigin = (c: Context) => new URL(c.req.url).origin

function qrChallenge(c: Context, { address }: ServerParts, challenge: WechatChallenge) {
  return answer(c, WechatLoginChallenge, {
    id: challenge.id,
    pollSecret: challenge.pollSecret,
    qrUrl: `${address()}/__local/qr/${challenge.id}`,
    expiresAt: new Date(challenge.expiresAt).toISOString(),
  })
}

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

const loginCalls: OldResource = (api, parts) => {
  const { wechat } = parts
  api.get('/wechat/config', (c) =>
    answer(c, WechatConfig, {
      enabled: true,
      simulation: true,
      appId: APP_ID,
      webOrigin: pageOrigin(c),
    }),
  )
  api.post('/wechat/login', (c) => qrChallenge(c, parts, wechat.open(pageOrigin(c))))
  api.post('/wechat/login/status', async (c) => {
    const challenge = wechat.heldBy(await readBody(c, WechatPollRequest))
    return answer(c, WechatStatusReply, wechat.statusFor(challenge))
  })
  api.post('/wechat/login/consume', async (c) => {
    const challenge = wechat.heldBy(await readBody(c, WechatPollRequest))
    return answer(c, WechatConsumeResult, {
      requiresPhone: false,
      token: wechat.consume(challenge),
    })
  })
  api.post('/wechat/login/identify', async (c) => {
    const { id, nonce, code } = await readBody(c, WechatIdentifyRequest)
    const challenge = wechat.byId(id)
    if (challenge.nonce !== nonce) throw new Refusal(400, '确认链接无效，请重新扫码')
    wechat.identify(challenge, wechat.redeem(code))
    return answer(c, WechatIdentity, {
      proof: challenge.proof,
      bound: Boolean(wechat.accountOf(challenge.openId)),
      bindingUid: challenge.bindingUid ?? undefined,
      expiresAt: new Date(challenge.expiresAt).toISOString(),
    })
  })
  api.post('/wechat/login/confirm', async (c) => {
    wechat.confirm(wechat.byProof((await readBody(c, WechatProofRequest)).proof))
    return done(c)
  })
  api.post('/wechat/login/cancel', async (c) => {
    wechat.cancel(wechat.byProof((await readBody(c, WechatProofRequest)).proof))
    return done(c)
  })
}

const webLoginCalls: OldResource = (api, parts) => {
  const { wechat } = parts
  api.post('/wechat/web-login/start', (c) => {
    const challenge = wechat.open(pageOrigin(c))
    return answer(c, WechatWebLoginChallenge, {
      id: challenge.id,
      pollSecret: challenge.pollSecret,
      authorizationUrl: authorisationUrl(parts, challenge),
      expiresAt: new Date(challenge.expiresAt).toISOString(),
    })
  })
  api.post('/wechat/web-login/finish', async (c) => {
    const { code, state: nonce, ...holder } = await readBody(c, WechatWebLoginFinish)
    const challenge = wechat.heldBy(holder)
    if (challenge.nonce !== nonce) throw new Refusal(400, '微信授权校验失败，请重试')
    wechat.identify(challenge, wechat.redeem(code), true)
    if (!wechat.accountOf(challenge.openId)) {
      return answer(c, WechatConsumeResult, { requiresPhone: true, proof: challenge.proof })
    }
    wechat.confirm(challenge)
    return answer(c, WechatConsumeResult, {
      requiresPhone: false,
      token: wechat.consume(challenge),
    })
  })
}

const bindingCalls: OldResource = (api, parts) => {
  const { wechat } = parts
  api.post('/wechat/binding', async (c) => {
    const { account, session } = currentLogin(c, parts)
    const { proof } = await readBody(c, WechatProofRequest)
    wechat.bindVerified(wechat.byProof(proof), account, session)
    return done(c)
  })
  api.get('/wechat/binding', (c) => {
    const bound = signedIn(c, parts).wechat
    return answer(c, WechatBindingState, {
      bound: bound !== null,
      subscribed: bound !== null,
      notifications: bound?.notifications ?? false,
    })
  })
  api.delete('/wechat/binding', (c) => {
    const account = signedIn(c, parts)
    if (!account.phone) throw new Refusal(409, '请先绑定手机号，再解绑微信')
    account.wechat = null
    return done(c)
  })
  api.post('/wechat/binding/qr', (c) =>
    qrChallenge(c, parts, wechat.open(pageOrigin(c), signedIn(c, parts).uid)),
  )
  api.post('/wechat/binding/qr/status', async (c) => {
    const challenge = wechat.heldBy(await readBody(c, WechatPollRequest))
    return answer(c, WechatStatusReply, { status: challenge.status })
  })
  api.post('/wechat/binding/qr/confirm', async (c) => {
    const account = signedIn(c, parts)
    const challenge = wechat.heldBy(await readBody(c, WechatPollRequest))
    if (challenge.bindingUid !== account.uid) throw new Refusal(403, '请使用发起绑定的账号')
    wechat.confirm(challenge)
    return done(c)
  })
}

const notificationCalls: OldResource = (api, parts) => {
  api.get('/wechat/notifications', (c) => {
    signedIn(c, parts)
    const kinds = ['completed', 'paused', 'failed', 'login', 'interview']
    return answer(c, WechatNotificationAvailability, { available: true, kinds })
  })
  api.post('/wechat/notifications', async (c) => {
    const { wechat } = signedIn(c, parts)
    const { enabled } = await readBody(c, WechatNotificationPreference)
    if (!wechat) throw new Refusal(409, '请先绑定微信')
    wechat.notifications = enabled
    return done(c)
  })
  api.get('/wechat/link', (c) => {
    signedIn(c, parts)
    const url = parts.state.forwardedLinks.get(readQuery(c, WechatLinkRequest).id)
    if (!url) throw new Refusal(404, '链接已失效，请重新转发')
    return answer(c, WechatLink, { url })
  })
}

export const wechatRoutes: OldResource = (api, parts) => {
  for (const addCalls of [loginCalls, webLoginCalls, bindingCalls, notificationCalls]) {
    addCalls(api, parts)
  }
}
