import { z } from 'zod'
import { Refusal } from '@/platform/server/http/envelope'
import { candidateOf } from '@/platform/server/jobs/candidate'
import { provinceOfCity } from '@/platform/server/jobs/employers'
import { fitOf } from '@/platform/server/jobs/fit'
import { searchJobs } from '@/platform/server/jobs/search'
import { speaksOf } from '@/web/model/agents/told-values'
import { isChosen } from '@/web/model/applications/chosen-job'
import { positionDraftFromJob } from '@/web/model/applications/position'
import { jobCalls } from '@/web/model/calls/jobs'
import { positionCalls } from '@/web/model/calls/positions'
import { HallJob, type HallJobDetail } from '@/web/model/jobs/hall-job'
import { jobListQuerySchema } from '@/web/model/jobs/job-query'
import { changing, tool, type ToolParts } from './tool'

const PAGE = 8
/** What the user may say of any job: 存一下, 加到求职进度. */
const SAVING = /收藏|存|求职进度/

const Id = z.coerce.number().int().min(1)
const Search = z.object({
  query: z.string().default(''),
  city: z.string().optional(),
  page: Id.default(1),
  profileId: Id.optional(),
})
const Scored = z.object({ jobIds: z.array(Id).min(1).max(50), profileId: Id.optional() })

/** Without the long texts, which the agent reads one by one. */
const shortly = (job: HallJob) => HallJob.parse(job)

function profileOf({ store, uid }: ToolParts, profileId?: number) {
  const known = profileId ? store.profiles.own(uid, profileId) : undefined
  return known ?? store.profiles.of(uid).find(({ isDefault }) => isDefault)
}

function jobOf({ state }: Pick<ToolParts, 'state'>, id: number): HallJobDetail {
  const job = state.jobs.get(id)
  if (!job) throw new Refusal(422, '岗位不存在或已下架')
  return job
}

const isCity = (word: string) => Object.hasOwn(provinceOfCity, word)

/** "上海 前端": a city says where the job is, not what is written in it. */
function queryOf(text: string, city: string | undefined) {
  const words = text.split(/\s+/)
  const q = words
    .filter((word) => !isCity(word))
    .join(' ')
    .slice(0, 100)
  const cities = words.filter(isCity).join()
  return jobListQuerySchema.parse({ q, city: city ?? (cities || undefined), sort: 'relevance' })
}

const search = tool(Search, (parts, { query: text, city, page, profileId }) => {
  const { state, clock } = parts
  const profile = profileOf(parts, profileId)
  const query = queryOf(text, city)
  const candidate = profile && candidateOf(profile, clock.now())
  const { jobs, total, notice } = searchJobs(state.jobs.values(), query, clock.now(), candidate)
  const open = jobs.filter(({ status }) => status === 'open')
  return { items: open.slice((page - 1) * PAGE, page * PAGE).map(shortly), total, notice }
})

const score = tool(Scored, (parts, { jobIds, profileId }) => {
  const { clock } = parts
  const profile = profileOf(parts, profileId)
  const candidate = profile && candidateOf(profile, clock.now())
  if (!candidate) throw new Refusal(422, '档案还是空的，无法打分')
  const items = jobIds.map((id) => ({ jobId: id, ...fitOf(jobOf(parts, id), candidate) }))
  return { items: items.toSorted((a, b) => b.score - a.score) }
})

export const jobTools = {
  /** As the job hall recommends them. */
  recommend_jobs: tool(Search, async ({ calls }, { page, profileId }) => {
    const { items } = await calls(jobCalls).recommend({ query: profileId ? { profileId } : {} })
    return { items: items.slice((page - 1) * PAGE, page * PAGE).map(shortly), total: items.length }
  }),
  search_jobs: search,
  semantic_search_jobs: search,
  score_jobs: score,
  rerank_jobs: score,
  read_job: tool(z.object({ jobId: Id }), (parts, { jobId }) => jobOf(parts, jobId)),
  save_job: changing(
    z.object({ jobId: Id }),
    (parts, { jobId }, exchanges) => {
      const { company, brand, title } = jobOf(parts, jobId)
      const companies = [company, brand ?? '']
      const isNamed = (_: unknown, said: string) => speaksOf(said, [...companies, title])
      if (isChosen({ companies, title }, SAVING, exchanges, isNamed)) return null
      const of = `${company} · ${title}`
      return { question: '要把这个岗位加入求职进度吗？', label: '加入', of, differences: [] }
    },
    (parts, { jobId }) => {
      const body = positionDraftFromJob(jobOf(parts, jobId), 'coach')
      return parts.calls(positionCalls).track({ body })
    },
  ),
}
