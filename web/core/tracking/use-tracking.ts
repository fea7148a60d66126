import { computed, hasInjectionContext, inject, shallowRef } from 'vue'
import { z } from 'zod'
import { apiOf } from '@/web/core/api/calls'
import { clientEnvironment, detectClientKind } from '@/web/core/reports/client-kind'
import { maskShareTokens, sanitizeReferrerUrl } from '@/web/core/reports/masking'
import { useUserStore } from '@/web/core/session/user-store'
import { settings } from '@/web/core/settings'
import { findPublicRoute } from '@/web/core/site/public-routes'
import { telemetryCalls } from '@/web/model/calls/telemetry'
import { TextOrNumber } from '@/web/model/field-types'
import type { TrackingEvent } from '@/web/model/usage/tracking-event'
import { TrackingEventType, type UsageEventName } from '@/web/model/usage/usage-event-names'
import { type Attribution, captureAttribution, getStoredAttribution } from './attribution'
import { getDeviceId } from './device-id'
import { journeyEventTypes } from './journey-events'
import { createJourneyOutbox } from './journey-outbox'
import { touchJourneySession } from './journey-session'
import { type CtaClick, readSeoContinuation } from './seo-continuation'
import { seoApplyOrderKey, seoFlowVersion, seoProductFlowKey } from './seo-embed'
import { readPublicSeoEntry, readSeoHallEntry } from './seo-entry'

type Metadata = Record<string, unknown>

export interface UsageEvent {
  eventType: UsageEventName
  eventName?: string
  label?: string
  value?: number
  uid?: number
  metadata?: Metadata
}

let outbox: ReturnType<typeof createJourneyOutbox> | undefined

function journeyOutbox() {
  const user = useUserStore()
  outbox ??= createJourneyOutbox(() => ({ uid: user.userInfo?.uid, token: user.token }))
  return outbox
}

/** The page as events name it. */
export const trackedPath = (): string =>
  maskShareTokens(findPublicRoute(location.pathname)?.path ?? location.pathname)

function readClick({ eventType, label, metadata }: UsageEvent): CtaClick | undefined {
  const destination = metadata?.['destination']
  if (eventType !== TrackingEventType.SEO_CTA_CLICK || typeof destination !== 'string') {
    return undefined
  }
  return { entry: location.pathname, destination, name: label ?? 'public-link' }
}

function describePage(attribution: Attribution | null): Metadata {
  return {
    webVersion: settings.webVersion,
    ...detectClientKind(clientEnvironment()),
    publicEntry: readPublicSeoEntry(),
    tracker: attribution?.tracker,
    pageUrl: sanitizeReferrerUrl(location.href),
    referrer: sanitizeReferrerUrl(document.referrer),
    pageTitle: document.title,
    timestamp: new Date().toISOString(),
  }
}

const telemetry = apiOf(telemetryCalls)
const OutboxReply = z.object({ result: z.object({ id: TextOrNumber }) })

/** Answers the id that the server gave the event, if it answered. */
async function deliver(event: TrackingEvent, token: string | null) {
  if (journeyEventTypes.has(event.eventType)) {
    const reply = OutboxReply.safeParse(await journeyOutbox().deliver(event))
    return reply.data?.result.id
  }
  try {
    const login = token ? { expectedToken: token } : {}
    return (await telemetry.track({ body: event }, { silent: true, ...login })).id
  } catch (error) {
    console.warn('Tracking failed:', error)
    return null
  }
}

// These pages serve people who are not our visitors.
const isUntracked = () => /^\/(partner|wechat\/confirm)\/?$/.test(location.pathname)

/** Once at start-up: remembers where the visitor came from. */
function parseAttribution(): Attribution | null {
  readPublicSeoEntry()
  const { pathname: path, search: query } = location
  return captureAttribution({ path, query, referrer: document.referrer })
}

/** The product's own usage events. Nothing here throws or keeps a user waiting. */
export function useTracking() {
  const running = shallowRef(0)
  const hasContext = hasInjectionContext()
  const order = hasContext ? inject(seoApplyOrderKey, null) : null
  const isProductFlow = hasContext && inject(seoProductFlowKey, false)

  function describe(event: UsageEvent, uid: number | undefined, attribution: Attribution | null) {
    const given = event.metadata ?? {}
    const { destination } = given
    return {
      ...given,
      ...(isProductFlow && { flowVersion: seoFlowVersion }),
      ...(order?.value && !given['experiment'] && { experiment: order.value }),
      ...(typeof destination === 'string' && {
        destination: maskShareTokens(destination.replace(/[?#].*$/s, '')),
      }),
      ...touchJourneySession(),
      ...readSeoContinuation(uid, readClick(event)),
      ...readSeoHallEntry(uid),
      ...describePage(attribution),
    }
  }

  function record(event: UsageEvent) {
    const user = useUserStore()
    const attribution = getStoredAttribution()
    const uid = event.uid ?? user.userInfo?.uid
    const usage: TrackingEvent = {
      deviceId: getDeviceId(),
      uid,
      eventType: event.eventType,
      eventName: event.eventName ?? event.eventType,
      eventLabel: event.label,
      eventValue: event.value,
      eventPath: trackedPath(),
      channel: attribution?.channel,
      metadata: describe(event, uid, attribution),
    }
    return deliver(usage, user.token)
  }

  /** Resolves with the id that the server gave the event, if it answered. */
  async function track(event: UsageEvent): Promise<string | null> {
    if (isUntracked()) return null
    running.value++
    try {
      return String((await record(event)) ?? '') || null
    } catch (error) {
      console.error('Tracker error:', error)
      return null
    } finally {
      running.value--
    }
  }

  return {
    isTracking: computed(() => running.value > 0),
    track,
    trackPageView: (metadata?: Metadata) =>
      track({ eventType: TrackingEventType.PAGE_VIEW, metadata }),
    trackLandingFormTrigger: (label: string, metadata?: Metadata) =>
      track({ eventType: TrackingEventType.LANDING_FORM_TRIGGER, label, metadata }),
    trackLandingFormSubmit: (fields: Metadata, metadata?: Metadata) =>
      track({
        eventType: TrackingEventType.LANDING_FORM_SUBMIT,
        metadata: { ...metadata, ...fields },
      }),
    trackViewReport: (label: string, metadata?: Metadata) =>
      track({ eventType: TrackingEventType.VIEW_REPORT, label, metadata }),
    trackError: (errorMessage: string, errorStack?: string, metadata?: Metadata) =>
      track({
        eventType: TrackingEventType.ERROR_OCCURRED,
        metadata: { ...metadata, errorMessage, errorStack },
      }),
    parseAttribution,
    getStoredAttribution,
    TrackingEventType,
  }
}
