import { z } from 'zod'
import { apiClient } from '@/web/core/api/api-client'

const BrowserRegions = z.object({
  regions: z.array(z.object({ region: z.string(), probeUrl: z.string() })).default([]),
})

/** Where cloud browsers run. */
export const getBrowserRegions = async () =>
  apiClient.get('/apply/browser-regions', {}, { silent: true, result: BrowserRegions })

/** Milliseconds by region; null where the probe failed. */
export const reportRegionLatency = async (samples: Record<string, number | null>) =>
  apiClient.post('/apply/browser-regions/latency', { samples }, { silent: true })
