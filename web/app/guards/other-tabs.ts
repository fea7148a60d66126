import type { Router } from 'vue-router'
import { storedToken } from '@/web/core/session/login-token'
import { useUserStore } from '@/web/core/session/user-store'
import { wiring } from '@/web/core/wiring'

/** All tabs share one login: when another one changes it, this one must not act under the old. */
export function followOtherTabs(router: Router): () => void {
  function follow({ key }: StorageEvent): void {
    const user = useUserStore()
    const token = storedToken()
    // Without a key the whole storage was emptied.
    if ((key !== 'token' && key !== null) || token === user.token) return
    if (token) {
      void user.followStoredLogin()
      return
    }
    user.clearSession()
    if (router.currentRoute.value.meta.requiresAuth && !wiring.isGuestPage()) wiring.askToLogIn()
  }
  window.addEventListener('storage', follow)
  return () => window.removeEventListener('storage', follow)
}
