/** The pages of signing in, loaded when first entered. */
export const accountPages = {
  login: () => import('./AuthPage.vue'),
  wechatPhoneBinding: () => import('./WechatPhoneBinding.vue'),
  wechatConfirm: () => import('./WechatConfirm.vue'),
}
