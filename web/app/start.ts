import { createPinia } from 'pinia'
import piniaPluginPersistedstate from 'pinia-plugin-persistedstate'
import { createApp, createSSRApp } from 'vue'
import { createWebHistory, type Router } from 'vue-router'
import { isChunkLoadError } from '@/web/core/chunk-errors'
import { createErrorReports } from '@/web/core/reports/error-reports'
import { createWebPerf } from '@/web/core/reports/web-perf'
import { useUserStore } from '@/web/core/session/user-store'
import { clearLandingPending } from '@/web/core/site/landing-question'
import { useTracking } from '@/web/core/tracking/use-tracking'
import { wireCore } from '@/web/core/wiring'
import { toast } from '@/web/ui/toast'
import App from './App.vue'
import { followOtherTabs } from './guards/other-tabs'
import { guardUnsavedText } from './guards/unsaved-text'
import { sendPerfReport } from './perf-report'
import { trackPublicPageView } from './public-page-views'
import { installRandomUuid } from './random-uuid'
import {
  installRouterChunkRecovery,
  isChunkReloading,
  reloadOnChunkError,
} from './routes/chunk-reload'
import type { Pages } from './routes/pages'
import { createAppRouter } from './routes/router'
import { takeOver } from './whole-page'

/** Builds the application and joins the modules that need each other. The order matters. */
export function startApp(mountPoint: string | Element, pages?: Pages) {
  installRandomUuid()
  const { wholePage } = window
  const app = (wholePage ? createSSRApp : createApp)(App)
  app.use(createPinia().use(piniaPluginPersistedstate))

  const user = useUserStore()
  const perf = createWebPerf()
  perf.markAuthStart(user.token)
  const reports = createErrorReports({ isChunkReloading, reloadOnChunkError: recoverCode })
  reports.installErrorReporting(app, () => user.userInfo?.uid)
  wireCore({
    recordApiTiming: perf.recordApiTiming,
    recordAuthTiming: perf.recordAuthTiming,
    reportNetworkFailure: reports.reportNetworkFailure,
  })

  const router = createAppRouter(createWebHistory(), pages, Boolean(wholePage))
  followOtherTabs(router)
  guardUnsavedText(router)
  installRouterChunkRecovery(router, tellPageFailure)
  addDevelopmentPages(router)

  const tracking = useTracking()
  tracking.parseAttribution()
  void loadExperiments()
  countPageViews(router, tracking)

  app.use(router)
  if (wholePage) void takeOver(wholePage, router, () => app.mount(mountPoint))
  else app.mount(mountPoint)
  perf.observeWebPerf(sendPerfReport, () => String(router.currentRoute.value.name ?? ''))
  return { app, router }
}

/** For the pages that have some: none is shown before it has asked. */
const loadExperiments = () =>
  import('@/web/core/experiments/experiment-runtime').then(
    ({ loadExperimentRuntime }) => loadExperimentRuntime(),
    () => undefined,
  )

/** Parts of a page that are loaded on demand: what a reload did not bring back leaves a notice. */
function recoverCode(error: unknown): boolean {
  if (reloadOnChunkError(error)) return true
  if (isChunkLoadError(error)) tellPageFailure()
  return false
}

/** Stays until it is closed: there may be nothing else on the screen. */
function tellPageFailure(): void {
  const action = { label: '刷新页面', run: () => location.reload() }
  toast.error('页面加载失败，请重试或刷新页面', { id: 'page-failure', duration: Infinity, action })
}

// Views of the desktop client, which are no visits.
const UNCOUNTED = new Set(['desktop-demo', 'desktop-chat'])

function countPageViews(router: Router, { trackPageView }: ReturnType<typeof useTracking>): void {
  router.afterEach((to, from, failure) => {
    // The home page alone waits for its version.
    if (!failure && to.path !== '/') clearLandingPending()
    const isSamePage = from.matched.length > 0 && from.path === to.path
    if (failure || isSamePage || to.path === '/partner') return
    trackPublicPageView(to.path)
    const route = String(to.name ?? '')
    if (!UNCOUNTED.has(route)) void trackPageView({ route })
  })
}

function addDevelopmentPages(router: Router): void {
  if (!import.meta.env.DEV) return
  router.addRoute({
    path: '/ui-kit',
    name: 'ui-kit',
    component: () => import('@/web/ui/kit/UiKitPage.vue'),
    meta: { title: '控件' },
  })
}
