export const signInPages = {
  login: () => import('./AuthPage.vue'),
}
