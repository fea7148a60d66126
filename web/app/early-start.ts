import { storedToken } from '@/web/core/session/login-token'
import {
  askForLanding,
  clearLandingPending,
  isLandingPending,
  landingAssignmentKey,
  landingChannel,
} from '@/web/core/site/landing-question'
import { captureAttribution } from '@/web/core/tracking/attribution'
import { getDeviceId } from '@/web/core/tracking/device-id'
import { readStored, writeStored } from '@/web/core/tracking/storage'
import { holdInput } from './held-input'

// Runs in the head of every page that is delivered whole. The application behind it is heavy for a
// phone, so it starts when somebody touches the page, or when the page has long been read in peace.

const QUIET = 4000
/** What the page shows other content for than it came with. */
const OWN_QUERY = /[?&](?:lp_\w+|slogan|category|q|sort|page)=/

const application = document.currentScript!.dataset['application']!
const whole = new Promise((resolve) => {
  document.addEventListener('DOMContentLoaded', resolve, { once: true })
})
let starting: Promise<unknown> | undefined

function start(): void {
  starting ??= whole
    .then(() => import(/* @vite-ignore */ application))
    .catch(() => {
      starting = undefined
      input.giveUp()
    })
}
const input = holdInput(start)

interface KnownLanding {
  channel?: string
  copy?: Record<string, string>
}

/** The home page is shown as it came, unless the server has chosen other texts for this visitor. */
async function settleHomePage(): Promise<void> {
  const { pathname: path, search: query } = location
  const attribution = captureAttribution({ path, query, referrer: document.referrer })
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

function prepare(): void {
  const place = document.querySelector('#app')!
  const before = place.firstElementChild!
  new MutationObserver((_, observer) => {
    if (before.isConnected) return
    observer.disconnect()
    input.handOver(before, place)
  }).observe(place, { childList: true })
  if (matchMedia('(prefers-reduced-motion: reduce)').matches) {
    for (const film of document.querySelectorAll('video')) film.pause()
  }
}

// The router has claimed it on the last visit; now the page stands before there is a router.
history.scrollRestoration = 'auto'
if (storedToken() || OWN_QUERY.test(location.search)) start()
else {
  if (isLandingPending()) void settleHomePage()
  window.addEventListener('load', startWhenQuiet, { once: true })
}
void whole.then(prepare)
