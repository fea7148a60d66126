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
  WechatQrRequest,
  WechatStatusReply,
  WechatWebLoginChallenge,
  WechatWebLoginFinish,
} from '@/web/model/accounts/wechat'
import type { CallTable } from './call'

export const wechatLoginCalls = {
  config: { method: 'GET', path: '/wechat/config', open: true, result: WechatConfig },
  /** A QR code for a page outside WeChat. */
  open: {
    method: 'POST',
    path: '/wechat/login',
    open: true,
    body: WechatQrRequest,
    result: WechatLoginChallenge,
  },
  status: {
    method: 'POST',
    path: '/wechat/login/status',
    open: true,
    body: WechatPollRequest,
    result: WechatStatusReply,
  },
  /** Hands out the session of a confirmed login, once. */
  consume: {
    method: 'POST',
    path: '/wechat/login/consume',
    open: true,
    body: WechatPollRequest,
    result: WechatConsumeResult,
  },
  identify: {
    method: 'POST',
    path: '/wechat/login/identify',
    open: true,
    body: WechatIdentifyRequest,
    result: WechatIdentity,
  },
  confirm: { method: 'POST', path: '/wechat/login/confirm', open: true, body: WechatProofRequest },
  cancel: { method: 'POST', path: '/wechat/login/cancel', open: true, body: WechatProofRequest },
  /** The same within WeChat's own browser. */
  startWebLogin: {
    method: 'POST',
    path: '/wechat/web-login/start',
    open: true,
    result: WechatWebLoginChallenge,
  },
  finishWebLogin: {
    method: 'POST',
    path: '/wechat/web-login/finish',
    open: true,
    body: WechatWebLoginFinish,
    result: WechatConsumeResult,
  },
} satisfies CallTable

export const wechatBindingCalls = {
  /** Binds the WeChat user of a scan to the account, whose phone was verified for it. */
  bind: { method: 'POST', path: '/wechat/binding', body: WechatProofRequest },
  state: { method: 'GET', path: '/wechat/binding', result: WechatBindingState },
  unbind: { method: 'DELETE', path: '/wechat/binding', once: true },
  openQr: {
    method: 'POST',
    path: '/wechat/binding/qr',
    body: WechatQrRequest,
    result: WechatLoginChallenge,
  },
  qrStatus: {
    method: 'POST',
    path: '/wechat/binding/qr/status',
    body: WechatPollRequest,
    result: WechatStatusReply,
  },
  confirmQr: { method: 'POST', path: '/wechat/binding/qr/confirm', body: WechatPollRequest },
  notifications: {
    method: 'GET',
    path: '/wechat/notifications',
    result: WechatNotificationAvailability,
  },
  setNotifications: {
    method: 'POST',
    path: '/wechat/notifications',
    body: WechatNotificationPreference,
  },
  /** A job link that was forwarded to the official account. */
  link: { method: 'GET', path: '/wechat/link', query: WechatLinkRequest, result: WechatLink },
} satisfies CallTable
