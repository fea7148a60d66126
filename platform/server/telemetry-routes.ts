import { z } from 'zod'
import { ClientErrorReport } from '@/web/model/client-error-report'
import { ExperimentRuntimeConfig } from '@/web/model/experiment'
import { LandingChoice } from '@/web/model/landing'
import { TrackingEvent } from '@/web/model/tracking-event'
import { answer, done, readBody, readQuery, Refusal } from './http/envelope'
import { findLogin, loginToken, signedIn, type OldResource } from './parts'

const reportCalls: OldResource = (api, { state, log }) => {
  const { received } = state
  api.post('/tracking', async (c) => {
    const event = await readBody(c, TrackingEvent)
    const uid = findLogin(state, loginToken(c))?.account.uid
    if (event.uid !== undefined && event.uid !== uid) throw new Refusal(403, '事件不属于当前账号')
    const id = event.eventId ?? crypto.randomUUID()
    // A sender that got no answer sends the same event again.
    if (!received.usageEvents.some((known) => known.id === id)) {
      received.usageEvents.push({ ...event, uid, id })
    }
    return answer(c, z.object({ id: z.string() }), { id })
  })
  api.post('/monitor/client-error', async (c) => {
    const report = await readBody(c, ClientErrorReport)
    received.clientErrors.push(report)
    log(`页面错误（${report.page ?? '未知页面'}）：${report.message}`)
    return done(c)
  })
}

const LandingQuery = z.object({
  lp_rule: z.coerce.number().int().min(1).optional(),
  lp_arm: z
    .string()
    .regex(/^[a-z]$/)
    .optional(),
})

const choiceCalls: OldResource = (api, { state, clock }) => {
  api.get('/landing/resolve', (c) => {
    const { lp_rule: ruleId = 1, lp_arm: armId = 'a' } = readQuery(c, LandingQuery)
    const variant = armId === 'a' ? 'default' : 'brand-v1'
    return answer(c, LandingChoice, { variant, ruleId, armId })
  })
  api.get('/experiments/runtime', (c) =>
    answer(c, ExperimentRuntimeConfig, {
      experiments: state.experiments,
      generatedAt: new Date(clock.now()).toISOString(),
    }),
  )
}

const BrowserRegions = z.object({
  regions: z.array(z.object({ region: z.string(), probeUrl: z.url() })),
})
const LatencyReport = z.object({ samples: z.record(z.string(), z.number().nullable()) })

const regionCalls: OldResource = (api, parts) => {
  api.get('/apply/browser-regions', (c) =>
    answer(c, BrowserRegions, {
      regions: ['cn-beijing', 'cn-guangzhou'].map((region) => ({
        region,
        probeUrl: `${parts.address()}/api/apply/browser-regions/${region}/probe`,
      })),
    }),
  )
  api.get('/apply/browser-regions/:region/probe', (c) => c.body(null, 204))
  api.post('/apply/browser-regions/latency', async (c) => {
    signedIn(c, parts)
    parts.state.received.regionLatency.push((await readBody(c, LatencyReport)).samples)
    return done(c)
  })
}

export const telemetryRoutes: OldResource = (api, parts) => {
  for (const addCalls of [reportCalls, choiceCalls, regionCalls]) addCalls(api, parts)
}
