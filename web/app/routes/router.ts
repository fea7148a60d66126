import {
  createRouter,
  type Router,
  type RouterHistory,
  type RouterScrollBehavior,
  START_LOCATION,
} from 'vue-router'
import { connectLogin } from '@/web/app/guards/expired-login'
import { createNavigationGuard } from '@/web/app/guards/navigation-guard'
import { clearOnboardingTarget, readOnboardingTarget } from '@/web/core/session/onboarding-target'
import { useUserStore } from '@/web/core/session/user-store'
import { siteTitle } from '@/web/core/settings'
import { gentleScroll } from '@/web/ui/scroll-behaviour'
import { pages as builtPages, type Pages } from './pages'
import { buildRoutes } from './route-table'

const scrollBehavior: RouterScrollBehavior = (to, from, saved) => {
  if (saved) return saved
  if (to.path === '/partner') return { top: 0 }
  if (to.hash) return { el: to.hash, top: 80, behavior: gentleScroll() }
  return to.path === from.path ? false : { top: 0 }
}

function documentTitle({ title, fullTitle }: { title?: string; fullTitle?: boolean }) {
  if (!title) return siteTitle
  return fullTitle ? title : `${title} | ${siteTitle}`
}

/** Search engines alone read this part of the head: no page waits for it. */
async function describeForSearch({ currentRoute }: Router): Promise<void> {
  const head = await import('@/web/core/site/document-head').catch(() => null)
  head?.updateDocumentHead(currentRoute.value.path)
}

/** Needs the stores to be there when the first navigation begins. */
export function createAppRouter(
  history: RouterHistory,
  pages: Pages = builtPages,
  isFirstPageShown = false,
) {
  const router = createRouter({
    history,
    routes: buildRoutes(pages),
    scrollBehavior: (to, from, saved) =>
      isFirstPageShown && from === START_LOCATION ? false : scrollBehavior(to, from, saved),
  })
  connectLogin(router)
  router.beforeEach(createNavigationGuard(router))
  router.afterEach((to, _, failure) => {
    if (failure) return
    document.title = documentTitle(to.meta)
    void describeForSearch(router)
    const uid = useUserStore().userInfo?.uid ?? null
    if (to.fullPath === readOnboardingTarget(uid)) clearOnboardingTarget()
  })
  return router
}
