export const desktopChatPages = {
  desktopChat: () => import('./DesktopChatPage.vue'),
}
