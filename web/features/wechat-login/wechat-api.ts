import { apiOf } from '@/web/core/api/calls'
import type {
  WechatIdentifyRequest,
  WechatPollRequest,
  WechatWebLoginFinish,
} from '@/web/model/accounts/wechat'
import { wechatBindingCalls, wechatLoginCalls } from '@/web/model/calls/wechat'

const login = apiOf(wechatLoginCalls)
const binding = apiOf(wechatBindingCalls)

/** Only what the server has to know of a challenge leaves the page with a poll. */
const holder = ({ id, pollSecret }: WechatPollRequest) => ({ body: { id, pollSecret } })

/** The login is only being made, and the page shows a failure where the code stands. */
const onPage = { silent: true }

/** Another device scans the code. */
const forScan = { body: { desktop: true } } as const

export const getWechatConfig = () => login.config()

export const createWechatLoginChallenge = () => login.open(forScan, onPage)

export const getWechatLoginStatus = (challenge: WechatPollRequest) =>
  login.status(holder(challenge), onPage)

/** The session token of a confirmed login; null when the answer has none. */
export async function consumeWechatLogin(challenge: WechatPollRequest): Promise<string | null> {
  const result = await login.consume(holder(challenge), onPage)
  return result.requiresPhone ? null : result.token
}

export const identifyWechatUser = (body: WechatIdentifyRequest) => login.identify({ body }, onPage)

/** Signs in as the WeChat user's own account; `bind` binds them to the one signed in here. */
export const confirmWechatProof = (proof: string, bind = false) =>
  bind ? binding.bind({ body: { proof } }, onPage) : login.confirm({ body: { proof } }, onPage)

export const cancelWechatLogin = (proof: string) => login.cancel({ body: { proof } }, onPage)

export const getWechatBinding = () => binding.state()

export const unbindWechat = () => binding.unbind()

export const getWechatNotifications = () => binding.notifications()

export const setWechatNotifications = (enabled: boolean) =>
  binding.setNotifications({ body: { enabled } })

export const resolveWechatLink = (id: string) => binding.link({ query: { id } })

export const createWechatBindingQr = () => binding.openQr(forScan)

export const getWechatBindingQrStatus = (challenge: WechatPollRequest) =>
  binding.qrStatus(holder(challenge))

export const confirmWechatBindingQr = (challenge: WechatPollRequest) =>
  binding.confirmQr(holder(challenge))

/** The same within WeChat's own browser. */
export const startWechatWebLogin = () => login.startWebLogin({}, onPage)

export const finishWechatWebLogin = (body: WechatWebLoginFinish) =>
  login.finishWebLogin({ body }, onPage)
