import { homePagePath } from '@/web/core/entry/entry-paths'
import { useTracking } from '@/web/core/tracking/use-tracking'
import { TrackingEventType } from '@/web/model/usage/usage-event-names'

const INTO_WORKBENCH = /^\/dashboard(?=$|[/?#])/
const INTO_SITE =
  /^\/(jobs|companies|qiuzhao|weekly|blog|guides|about|job-match|resume-builder|auto-apply|interview-prep|application-tracker)(?=$|[/?#])/

export type PublicLink = {
  isCta: boolean
  href: string
  placement: 'header' | 'footer' | 'content'
}

/** Which of the site's links a click went to; none for links that report their clicks themselves. */
export function readPublicLink(target: EventTarget | null): PublicLink | undefined {
  const link = target instanceof Element ? target.closest('a[href]') : null
  if (!link || link.matches('[data-public-cta], [data-public-sample], [data-public-tracked]')) {
    return undefined
  }
  const href = link.getAttribute('href') ?? ''
  const isCta = INTO_WORKBENCH.test(href)
  if (!isCta && !INTO_SITE.test(href)) return undefined
  const isIn = (place: string) => link.closest(place) !== null
  const placement = isIn('header') ? 'header' : isIn('footer') ? 'footer' : 'content'
  return { isCta, href, placement }
}

/** Counts clicks on the site's links and buttons; the navigation goes on whatever comes of it. */
export function useLinkTracking() {
  const { track } = useTracking()

  const trackCta = (label: string, metadata: Record<string, unknown>) =>
    void track({ eventType: TrackingEventType.SEO_CTA_CLICK, label, metadata })

  function trackLink(event: MouseEvent, entry: string): void {
    const link = readPublicLink(event.target)
    if (!link) return
    const { isCta, href, placement } = link
    const label = 'public-navigation'
    if (isCta) trackCta(label, { entry, destination: href, placement })
    else {
      const metadata = { entry, destinationPath: href.replace(/[?#].*$/s, ''), placement }
      void track({ eventType: TrackingEventType.SEO_PAGE_ACTION, label, metadata })
    }
  }

  const trackAccount = () => trackCta('nav', { destination: homePagePath })
  return { trackCta, trackLink, trackAccount }
}
