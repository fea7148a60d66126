import { Refusal } from '@/platform/server/http/envelope'
import { resource } from '@/platform/server/http/resource'
import { noteVisit } from '@/platform/server/partners/promotion'
import { hotLinks } from '@/platform/server/public-jobs/hot-links'
import { browserRegionCalls, choiceCalls, telemetryCalls } from '@/web/model/calls/telemetry'

export const telemetryRoutes = resource(telemetryCalls, (parts) => ({
  track({ uid, body: event }) {
    if (event.uid !== undefined && event.uid !== uid) throw new Refusal(403, '事件不属于当前账号')
    const { received } = parts.state
    const id = event.eventId ?? crypto.randomUUID()
    // A sender that got no answer sends the same event again.
    if (!received.usageEvents.some((known) => known.id === id)) {
      received.usageEvents.push({ ...event, uid: uid ?? undefined, id })
      noteVisit(parts, event.channel, event.deviceId)
    }
    return { id }
  },
  reportError({ body: report }) {
    parts.state.received.clientErrors.push(report)
    parts.log(`页面错误（${report.page ?? '未知页面'}）：${report.message}`)
  },
}))

export const choiceRoutes = resource(choiceCalls, ({ state, clock }) => ({
  landing({ query: { lp_rule: ruleId = 1, lp_arm: armId = 'a' } }) {
    return { variant: armId === 'a' ? 'default' : 'brand-v1', ruleId, armId }
  },
  hotLinks: () => hotLinks(state.jobs),
  experiments: () => ({
    experiments: state.experiments,
    generatedAt: new Date(clock.now()).toISOString(),
  }),
}))

export const browserRegionRoutes = resource(browserRegionCalls, ({ state, address }) => ({
  list: () => ({
    regions: ['cn-beijing', 'cn-guangzhou'].map((region) => ({
      region,
      probeUrl: `${address()}/api/apply/browser-regions/${region}/probe`,
    })),
  }),
  probe: () => new Response(null, { status: 204 }),
  reportLatency: ({ body: { samples } }) => void state.received.regionLatency.push(samples),
}))
