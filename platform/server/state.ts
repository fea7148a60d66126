import type { AttentionObservation } from '@/web/model/applications/attention-observation'
import type { JsonObject } from '@/web/model/field-types'
import type { RecommendationEvent } from '@/web/model/jobs/recommendation'
import type { ClientErrorReport } from '@/web/model/usage/client-error-report'
import type { ExperimentRolloutTable } from '@/web/model/usage/experiment'
import type { TrackingEvent } from '@/web/model/usage/tracking-event'
import type { JobCatalogue } from './jobs/catalogue'
import type { WechatNotice } from './wechat/notices'

/** Anybody may report something, and only what came lately is looked at. */
const MOST_REPORTS = 2000
/** Longer ones are not kept: so many of them would fill the memory. */
const LONGEST_REPORT = 20_000

/** A list that forgets its oldest members. */
class Lately<Member> extends Array<Member> {
  override push(...members: Member[]): number {
    super.push(...members.filter((one) => JSON.stringify(one).length <= LONGEST_REPORT))
    if (this.length > MOST_REPORTS) this.splice(0, this.length - MOST_REPORTS)
    return this.length
  }
}

/** What nobody entered: the catalogue, the operators' settings and what tests look at. */
export const createState = (jobs: JobCatalogue) => ({
  jobs,
  /** What pages and clients have reported. */
  received: {
    usageEvents: new Lately<TrackingEvent & { id: string }>(),
    clientErrors: new Lately<ClientErrorReport>(),
    recommendationEvents: new Lately<RecommendationEvent & { uid: number }>(),
    /** What the desktop client's agents leave behind. */
    desktopRecords: new Lately<{ taskId: string; kind: string; body: unknown }>(),
    /** Agents' remarks on sites and on their instructions. */
    agentReports: new Lately<{ uid: number; kind: string; body: JsonObject }>(),
    /** How users attend to what their tasks wait for. */
    attentionObservations: new Lately<AttentionObservation & { taskId: string }>(),
    regionLatency: new Lately<Record<string, number | null>>(),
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
