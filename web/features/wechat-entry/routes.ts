export const wechatEntryPages = {
  wechatEntry: () => import('./WechatEntry.vue'),
  forwardedJob: () => import('./ForwardedJobPage.vue'),
}
