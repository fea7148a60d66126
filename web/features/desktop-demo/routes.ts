export const desktopDemoPages = {
  desktopDemo: () => import('./DesktopDemoPage.vue'),
}
