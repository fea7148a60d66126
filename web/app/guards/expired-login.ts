import type { Router } from 'vue-router'
import { isGuestJobHallRoute } from '@/web/core/entry/guest-hall'
import { useUserStore } from '@/web/core/session/user-store'
import { wireCore } from '@/web/core/wiring'

/** The desktop client's chat view, which has a login of its own. */
interface ChatBridge {
  login: () => unknown
}
const chatBridge = () => (window as { vanduChat?: ChatBridge }).vanduChat

/** Tells the core what ends a login and where people log in. */
export function connectLogin(router: Router): void {
  const route = () => router.currentRoute.value

  function askToLogIn(): void {
    const chat = chatBridge()
    if (chat) {
      chat.login()
      return
    }
    const { path, name, fullPath } = route()
    if (path === '/auth' || name === 'invite-entry') return
    const isDashboard = /^\/dashboard(?=[/?#]|$)/.test(fullPath)
    void router.push({ path: '/auth', query: isDashboard ? { redirect: fullPath } : {} })
  }

  wireCore({
    heldToken: () => useUserStore().token,
    endLogin: () => useUserStore().clearSession(),
    isGuestPage: () => isGuestJobHallRoute(route().path, route().query),
    askToLogIn,
    openLoginPage: (query) => void router.push({ path: '/auth', query }),
  })
}
