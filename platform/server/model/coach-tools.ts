import { z } from 'zod'
import { Refusal } from '@/platform/server/http/envelope'
import type { ServerParts } from '@/platform/server/parts'
import { describeProfiles } from '@/platform/server/profiles/rules'
import { HallJob } from '@/web/model/hall-job'

type Args = Record<string, unknown>
type CoachTool = (parts: ServerParts, uid: number, args: Args) => unknown

const MOST_JOBS = 8

function findJobs({ state }: ServerParts, query: string) {
  const words = query.toLowerCase().split(/\s+/)
  const found = [...state.jobs.values()].filter(
    ({ status, title, company, skills, subcategory }) => {
      const text = [title, company, subcategory, ...skills].join(' ').toLowerCase()
      return status === 'open' && words.every((word) => text.includes(word))
    },
  )
  // Without the long texts, which the agent reads one by one.
  return { items: found.slice(0, MOST_JOBS).map((job) => HallJob.parse(job)), total: found.length }
}

const textOf = (value: unknown) => z.string().catch('').parse(value)
const idOf = (value: unknown) => z.coerce.number().int().catch(0).parse(value)

/** The job assistant's tools that this server has; others answer as unknown calls. */
export const coachTools: Record<string, CoachTool> = {
  get_career_overview: (parts, uid) => ({
    profiles: describeProfiles(parts, uid),
    positions: parts.store.positions.of(uid).length,
  }),
  read_profile: ({ store }, uid, { profileId }) => store.profiles.own(uid, idOf(profileId)).record,
  recommend_jobs: (parts) => findJobs(parts, ''),
  search_jobs: (parts, _uid, { query }) => findJobs(parts, textOf(query)),
  read_job({ state }, _uid, { jobId }) {
    const job = state.jobs.get(idOf(jobId))
    if (!job) throw new Refusal(422, '岗位不存在或已下架')
    return job
  },
}
