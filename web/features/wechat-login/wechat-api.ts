import { z } from 'zod'
import { apiClient } from '@/web/core/api/api-client'
import {
  WechatBindingState,
  WechatConfig,
  WechatConsumeResult,
  type WechatIdentifyRequest,
  WechatIdentity,
  WechatLink,
  WechatLoginChallenge,
  WechatNotificationAvailability,
  type WechatPollRequest,
  WechatStatusReply,
  WechatWebLoginChallenge,
  type WechatWebLoginFinish,
} from '@/web/model/wechat'

/** Only what the server has to know of a challenge leaves the page with a poll. */
const holder = ({ id, pollSecret }: WechatPollRequest) => ({ id, pollSecret })

/** Nobody is signed in yet, and the page shows a failure where the code stands. */
const onPage = { silent: true }

async function resultOf<Result>(reply: Promise<{ result: Result }>): Promise<Result> {
  return (await reply).result
}

export const getWechatConfig = () =>
  resultOf(apiClient.get('/wechat/config', {}, { result: WechatConfig }))

export const createWechatLoginChallenge = () =>
  resultOf(
    apiClient.post('/wechat/login', { desktop: true }, { ...onPage, result: WechatLoginChallenge }),
  )

export const getWechatLoginStatus = (challenge: WechatPollRequest) =>
  resultOf(
    apiClient.post('/wechat/login/status', holder(challenge), {
      ...onPage,
      result: WechatStatusReply,
    }),
  )

// An answer without a session signs nobody in, whatever else it says.
const SessionToken = z
  .object({ token: z.string().min(1) })
  .nullable()
  .catch(null)

/** The session token of a confirmed login; null when the answer has none. */
export async function consumeWechatLogin(challenge: WechatPollRequest): Promise<string | null> {
  const options = { ...onPage, result: SessionToken }
  const reply = await apiClient.post('/wechat/login/consume', holder(challenge), options)
  return reply.result?.token ?? null
}

export const identifyWechatUser = (body: WechatIdentifyRequest) =>
  resultOf(apiClient.post('/wechat/login/identify', body, { ...onPage, result: WechatIdentity }))

/** Signs in as the WeChat user's own account; `bind` binds them to the one signed in here. */
export const confirmWechatProof = (proof: string, bind = false) =>
  bind
    ? apiClient.post('/wechat/binding', { proof })
    : apiClient.post('/wechat/login/confirm', { proof }, onPage)

export const cancelWechatLogin = (proof: string) =>
  apiClient.post('/wechat/login/cancel', { proof }, onPage)

export const getWechatBinding = () =>
  resultOf(apiClient.get('/wechat/binding', {}, { result: WechatBindingState }))

export const unbindWechat = () => apiClient.delete('/wechat/binding')

export const getWechatNotifications = () =>
  resultOf(apiClient.get('/wechat/notifications', {}, { result: WechatNotificationAvailability }))

export const setWechatNotifications = (enabled: boolean) =>
  apiClient.post('/wechat/notifications', { enabled })

export const resolveWechatLink = (id: string) =>
  resultOf(apiClient.get('/wechat/link', { id }, { result: WechatLink }))

export const createWechatBindingQr = () =>
  resultOf(
    apiClient.post('/wechat/binding/qr', { desktop: true }, { result: WechatLoginChallenge }),
  )

export const getWechatBindingQrStatus = (challenge: WechatPollRequest) =>
  resultOf(
    apiClient.post('/wechat/binding/qr/status', holder(challenge), { result: WechatStatusReply }),
  )

export const confirmWechatBindingQr = (challenge: WechatPollRequest) =>
  apiClient.post('/wechat/binding/qr/confirm', holder(challenge))

export const startWechatWebLogin = () =>
  resultOf(
    apiClient.post('/wechat/web-login/start', undefined, { result: WechatWebLoginChallenge }),
  )

export const finishWechatWebLogin = (body: WechatWebLoginFinish) =>
  resultOf(apiClient.post('/wechat/web-login/finish', body, { result: WechatConsumeResult }))
