import { z } from 'zod'
import { TextOrNumber } from '@/web/model/field-types'
import { HotLinks } from '@/web/model/jobs/hot-links'
import { ClientErrorReport } from '@/web/model/usage/client-error-report'
import { ExperimentRuntimeConfig } from '@/web/model/usage/experiment'
import { LandingChoice } from '@/web/model/usage/landing'
import { TrackingEvent } from '@/web/model/usage/tracking-event'
import type { CallTable } from './call'

/** What pages tell of their use; visitors' pages, too. */
export const telemetryCalls = {
  track: {
    method: 'POST',
    path: '/tracking',
    open: true,
    body: TrackingEvent,
    result: z.object({ id: TextOrNumber }),
  },
  reportError: {
    method: 'POST',
    path: '/monitor/client-error',
    open: true,
    body: ClientErrorReport,
  },
} satisfies CallTable

const LandingQuery = z.object({
  channel: z.string().optional(),
  deviceId: z.string().optional(),
  /** A rule and its arm, to see a given variant. */
  lp_rule: z.coerce.number().int().min(1).optional(),
  lp_arm: z
    .string()
    .regex(/^[a-z]$/)
    .optional(),
})

/** What the server chooses for visitors. */
export const choiceCalls = {
  landing: {
    method: 'GET',
    path: '/landing/resolve',
    open: true,
    query: LandingQuery,
    result: LandingChoice,
  },
  hotLinks: { method: 'GET', path: '/seo/hot-links', open: true, result: HotLinks },
  experiments: {
    method: 'GET',
    path: '/experiments/runtime',
    open: true,
    result: ExperimentRuntimeConfig,
  },
} satisfies CallTable

const BrowserRegions = z.object({
  regions: z.array(z.object({ region: z.string(), probeUrl: z.string() })).default([]),
})

/** Where cloud browsers run, and how far that is. */
export const browserRegionCalls = {
  list: { method: 'GET', path: '/apply/browser-regions', open: true, result: BrowserRegions },
  probe: { method: 'GET', path: '/apply/browser-regions/:region/probe', open: true, bytes: true },
  /** Milliseconds by region; null where the probe failed. */
  reportLatency: {
    method: 'POST',
    path: '/apply/browser-regions/latency',
    body: z.object({ samples: z.record(z.string(), z.number().nullable()) }),
  },
} satisfies CallTable
