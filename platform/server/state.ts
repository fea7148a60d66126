import type { AttentionObservation } from '@/web/model/attention-observation'
import type { ClientErrorReport } from '@/web/model/client-error-report'
import type { ExperimentRolloutTable } from '@/web/model/experiment'
import type { JsonObject } from '@/web/model/field-types'
import type { RecommendationEvent } from '@/web/model/recommendation'
import type { TrackingEvent } from '@/web/model/tracking-event'
import type { JobCatalogue } from './jobs/catalogue'
import type { WechatNotice } from './wechat/notices'

/** What nobody entered: the catalogue, the operators' settings and what tests look at. */
export const createState = (jobs: JobCatalogue) => ({
  jobs,
  /** What pages and clients have reported. */
  received: {
    usageEvents: [] as (TrackingEvent & { id: string })[],
    clientErrors: [] as ClientErrorReport[],
    recommendationEvents: [] as (RecommendationEvent & { uid: number })[],
    /** What the desktop client's agents leave behind. */
    desktopRecords: [] as { taskId: string; kind: string; body: unknown }[],
    /** Agents' remarks on sites and on their instructions. */
    agentReports: [] as { uid: number; kind: string; body: JsonObject }[],
    /** How users attend to what their tasks wait for. */
    attentionObservations: [] as (AttentionObservation & { taskId: string })[],
    regionLatency: [] as Record<string, number | null>[],
  },
  /** Desktop clients before this version are told to update. */
  oldestClient: '0.0.0',
  experiments: {} as ExperimentRolloutTable,
  /** Job links that were forwarded to the WeChat account, by message. */
  forwardedLinks: new Map<string, string>(),
  /** What the official account has written to its followers. */
  wechatNotices: [] as WechatNotice[],
})

export type ServerState = ReturnType<typeof createState>
