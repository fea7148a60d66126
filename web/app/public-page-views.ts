import { isDesktopWorkbench } from '@/web/core/reports/client-kind'
import { baiduOrigin, settings } from '@/web/core/settings'
import { findPublicRoute } from '@/web/core/site/public-routes'

interface Analytics {
  _hmt?: unknown[]
  AhrefsAnalytics?: { sendEvent: (name: string) => void }
}

const analytics = () => window as unknown as Analytics

/** The public page that outside analytics may hear of: on the real site, from a real visitor. */
function countedPage(path: string, site: typeof settings): string | undefined {
  const isPublicSite = site.publicSiteOrigin !== '' && site.publicSiteOrigin === site.siteOrigin
  if (!isPublicSite || navigator.webdriver || isDesktopWorkbench()) return undefined
  return path === '/' ? path : findPublicRoute(path)?.path
}

function countWithBaidu(path: string, siteId: string): void {
  if (!siteId) return
  const queue = analytics()['_hmt']
  if (queue) {
    queue.push(['_trackPageview', path])
    return
  }
  analytics()['_hmt'] = []
  // Its script counts the page it is loaded on.
  const script = document.createElement('script')
  script.async = true
  script.src = `${baiduOrigin}/hm.js?${encodeURIComponent(siteId)}`
  document.head.append(script)
}

let isWaiting = false

function countWithAhrefs(site: typeof settings): void {
  const service = analytics().AhrefsAnalytics
  const script = document.querySelector('#ahrefs-analytics')
  if (service) service.sendEvent('pageview')
  if (service || !script || isWaiting) return
  isWaiting = true
  script.addEventListener(
    'load',
    () => {
      isWaiting = false
      if (countedPage(location.pathname, site)) analytics().AhrefsAnalytics?.sendEvent('pageview')
    },
    { once: true },
  )
}

export function trackPublicPageView(routePath: string, site = settings): void {
  const path = countedPage(routePath, site)
  if (!path) return
  countWithBaidu(path, site.baiduSiteId)
  countWithAhrefs(site)
}
