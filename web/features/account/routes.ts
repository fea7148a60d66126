export const accountPages = {
  wechatPhoneBinding: () => import('./WechatPhoneBinding.vue'),
  wechatConfirm: () => import('./WechatConfirm.vue'),
}
