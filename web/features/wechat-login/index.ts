import { defineAsyncComponent } from 'vue'

export {
  cancelWechatLogin,
  confirmWechatProof,
  consumeWechatLogin,
  getWechatConfig,
  getWechatLoginStatus,
  identifyWechatUser,
} from './wechat-api'
export {
  clearWechatLoginSession,
  restoreWechatLoginSession,
  type SavedWechatLogin,
  saveWechatLoginSession,
} from './wechat-login-session'
export {
  authorisationUrl,
  type ConfirmLink,
  isConfirmLink,
  isOver,
  reachesSimulator,
} from './wechat-rules'

export const WechatLogin = defineAsyncComponent(() => import('./WechatLogin.vue'))
