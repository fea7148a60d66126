import { defineAsyncComponent } from 'vue'

export {
  cancelWechatLogin,
  confirmWechatProof,
  consumeWechatLogin,
  finishWechatWebLogin,
  getWechatBinding,
  getWechatConfig,
  getWechatLoginStatus,
  getWechatNotifications,
  identifyWechatUser,
  resolveWechatLink,
  setWechatNotifications,
  startWechatWebLogin,
  unbindWechat,
} from './wechat-api'
export {
  clearWechatLoginSession,
  restoreWechatLoginSession,
  type SavedWechatLogin,
  saveWechatLoginSession,
} from './wechat-login-session'
export { authorisationUrl, type ConfirmLink, isConfirmLink, isOver } from './wechat-rules'

export const WechatBindQr = defineAsyncComponent(() => import('./WechatBindQr.vue'))
export const WechatLogin = defineAsyncComponent(() => import('./WechatLogin.vue'))
/** The phone can't scan a code that it shows itself. */
export const WechatOwnLogin = defineAsyncComponent(() => import('./WechatOwnLogin.vue'))
