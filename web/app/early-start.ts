import { sanitizeReferrerUrl } from '@/web/core/reports/masking'
import { storedToken } from '@/web/core/session/login-token'
import {
  askForLanding,
  clearLandingPending,
  isLandingPending,
  landingAssignmentKey,
  landingChannel,
} from '@/web/core/site/landing-question'
import { notePageTop } from '@/web/core/site/page-top'
import { captureAttribution } from '@/web/core/tracking/attribution'
import { getDeviceId } from '@/web/core/tracking/device-id'
import { readStored, writeStored } from '@/web/core/tracking/storage'
import { holdInput } from './held-input'

// Runs in the head of every page that is delivered whole. The application behind it is heavy for a
// phone, so it starts when somebody touches the page, or when the page has long been read in peace.

const QUIET = 4000
/** What the page shows other content for than it came with. */
const OWN_QUERY = /[?&](?:lp_\w+|slogan|category|q|sort|page)=/

const { pathname: path, search: query } = location
const attribution = captureAttribution({ path, query, referrer: document.referrer })
let isCounted = false

const application = document.currentScript!.dataset['application']!
const whole = new Promise((resolve) => {
  document.addEventListener('DOMContentLoaded', resolve, { once: true })
})
let load = () => whole.then(() => import(/* @vite-ignore */ application))
let starting: Promise<unknown> | undefined

function start(): void {
  starting ??= load().catch(stay)
}
function stay(): void {
  starting = undefined
  input.giveUp()
}
const input = holdInput(start)
window.wholePage = {
  handOver(hydrate) {
    isCounted = true
    document.removeEventListener('scroll', notePageTop)
    return input.handOver(hydrate)
  },
  stay(retry) {
    load = async () => retry()
    stay()
  },
}

interface KnownLanding {
  channel?: string
  copy?: Record<string, string>
}

/** The home page is shown as it came, unless the server has chosen other texts for this visitor. */
async function settleHomePage(): Promise<void> {
  const channel = landingChannel(attribution?.channel)
  let landing = readStored(landingAssignmentKey) as KnownLanding | null
  if (landing?.channel !== channel) {
    const parameters = { ...(channel && { channel }), deviceId: getDeviceId() }
    const choice = (await askForLanding(parameters).catch(() => undefined)) as KnownLanding
    landing = choice && { ...choice, channel }
    if (landing) writeStored(landingAssignmentKey, landing)
  }
  if (Object.keys(landing?.copy ?? {}).length > 0) start()
  else clearLandingPending()
}

function startWhenQuiet(): void {
  const whenIdle = window.requestIdleCallback ?? setTimeout
  setTimeout(() => whenIdle(start), QUIET)
}

function stillFilms(): void {
  if (!matchMedia('(prefers-reduced-motion: reduce)').matches) return
  for (const film of document.querySelectorAll('video')) film.pause()
}

/** The application counts a visit when it starts; who leaves before has been here, too. */
function countVisit(): void {
  if (isCounted) return
  const visit = {
    deviceId: getDeviceId(),
    eventType: 'page_view',
    eventName: 'page_view',
    eventPath: location.pathname,
    channel: attribution?.channel,
    metadata: {
      tracker: attribution?.tracker,
      referrer: sanitizeReferrerUrl(document.referrer),
      pageTitle: document.title,
      timestamp: new Date().toISOString(),
    },
  }
  navigator.sendBeacon(
    '/api/tracking',
    new Blob([JSON.stringify(visit)], { type: 'application/json' }),
  )
}

// The router has claimed it on the last visit; now the page stands before there is a router.
history.scrollRestoration = 'auto'
if (storedToken() || OWN_QUERY.test(location.search)) start()
else {
  if (isLandingPending()) void settleHomePage()
  window.addEventListener('load', startWhenQuiet, { once: true })
}
window.addEventListener('pagehide', countVisit, { once: true })
notePageTop()
document.addEventListener('scroll', notePageTop, { passive: true })
void whole.then(stillFilms)
