import { apiOf } from '@/web/core/api/calls'
import { browserRegionCalls } from '@/web/model/calls/telemetry'

const regions = apiOf(browserRegionCalls)

/** Where cloud browsers run. */
export const getBrowserRegions = () => regions.list({}, { silent: true })

/** Milliseconds by region; null where the probe failed. */
export const reportRegionLatency = (samples: Record<string, number | null>) =>
  regions.reportLatency({ body: { samples } }, { silent: true })
