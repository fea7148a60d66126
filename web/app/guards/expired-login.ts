import type { Router } from 'vue-router'
import { findChatBridge } from '@/web/core/desktop-client'
import { isGuestJobHallRoute } from '@/web/core/entry/guest-hall'
import { useUserStore } from '@/web/core/session/user-store'
import { wireCore } from '@/web/core/wiring'

/** Tells the core what ends a login and where people log in. */
export function connectLogin(router: Router): void {
  const route = () => router.currentRoute.value

  function askToLogIn(): void {
    // The desktop client's chat view has a login of its own.
    const chat = findChatBridge()
    if (chat) {
      void chat.login?.()
      return
    }
    const { path, name, fullPath } = route()
    if (path === '/auth' || name === 'invite-entry') return
    const isDashboard = /^\/dashboard(?=[/?#]|$)/.test(fullPath)
    void router.push({ path: '/auth', query: isDashboard ? { redirect: fullPath } : {} })
  }

  wireCore({
    heldToken: () => useUserStore().token,
    followStoredLogin: () => useUserStore().followStoredLogin(),
    endLogin: () => useUserStore().clearSession(),
    isGuestPage: () => isGuestJobHallRoute(route().path, route().query),
    askToLogIn,
    openLoginPage: (query) => void router.push({ path: '/auth', query }),
  })
}
