import type { LocationQuery } from 'vue-router'
import type { HallJob } from '@/web/model/jobs/hall-job'
import { RecommendationAttribution } from '@/web/model/jobs/recommendation'

/** Where each job stood in the list that recommended it, by its id. */
export type AttributionMap = ReadonlyMap<number, RecommendationAttribution>

interface ListedPage {
  jobs: readonly Pick<HallJob, 'id'>[]
  runId: string
  order: RecommendationAttribution['order']
  /** A further page of the list. */
  appending: boolean
}

/** Numbers the jobs of a growing list; one that comes again keeps its first place. */
export function mergeRecommendationAttributions(
  previous: AttributionMap,
  { jobs, runId, order, appending }: ListedPage,
): AttributionMap {
  const merged = new Map(appending ? previous : [])
  for (const { id } of jobs) {
    if (!merged.has(id)) merged.set(id, { runId, jobId: id, position: merged.size, order })
  }
  return merged
}

/** The attribution as a link carries it on. */
export function recommendationAttributionQuery(
  attribution?: RecommendationAttribution | null,
  profileId?: number | null,
): Record<string, string> {
  if (!attribution) return {}
  return {
    recommendationRun: attribution.runId,
    recommendationJob: String(attribution.jobId),
    recommendationPosition: String(attribution.position),
    recommendationOrder: attribution.order,
    ...(profileId != null && { recommendationProfile: String(profileId) }),
  }
}

const numberOf = (value: unknown) => (/^\d+$/.test(String(value)) ? Number(value) : undefined)
const textOf = (value: unknown) => (typeof value === 'string' ? value : undefined)

/** The attribution that an address carries for this job, and for this profile where one is named. */
export function readRecommendationAttribution(
  query: LocationQuery,
  jobId: number,
  profileId?: number,
): RecommendationAttribution | undefined {
  const read = (key: string) => textOf(query[`recommendation${key}`])
  if (profileId !== undefined && numberOf(read('Profile')) !== profileId) return undefined
  const { data } = RecommendationAttribution.safeParse({
    runId: read('Run'),
    jobId: numberOf(read('Job')),
    position: numberOf(read('Position')),
    order: read('Order'),
  })
  return data?.jobId === jobId ? data : undefined
}
