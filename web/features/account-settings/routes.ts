export const accountSettingsPages = {
  accountSettings: () => import('./AccountSettingsPage.vue'),
}
