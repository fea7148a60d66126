import type { Context } from 'hono'
import { HallJobDetail, HallJobPage, JobRecommendations, type HallJob } from '@/web/model/hall-job'
import { jobListQuerySchema, type JobListQuery } from '@/web/model/job-query'
import { RecommendationEvent } from '@/web/model/recommendation'
import { answer, done, parseInput, readBody, Refusal } from './http/envelope'
import { signedIn, type OldResource, type ServerParts } from './parts'

const isOneOf = (wanted: string | undefined, values: (string | null)[]) =>
  !wanted || wanted.split(',').some((one) => values.includes(one))

function fits(job: HallJob, query: JobListQuery): boolean {
  const text = `${job.title} ${job.company} ${job.skills.join(' ')}`.toLowerCase()
  const words = (query.q ?? '').toLowerCase().split(/\s+/)
  return (
    words.every((word) => text.includes(word)) &&
    isOneOf(query.city, job.cities) &&
    isOneOf(query.recruitType, [job.recruitType]) &&
    isOneOf(query.category, [job.category]) &&
    isOneOf(query.subcategory, [job.subcategory]) &&
    isOneOf(query.companyTags, job.companyTags) &&
    isOneOf(query.applyType, job.applyTypes)
  )
}

const postedTime = ({ postedAt }: HallJob) => (postedAt ? Date.parse(postedAt) : 0)

function listJobs(c: Context, { state }: ServerParts, runId?: string) {
  // A list value stands in the address once for each of its elements.
  const all = c.req.queries()
  const query = parseInput(jobListQuerySchema, {
    ...c.req.query(),
    ...Object.fromEntries(Object.entries(all).filter(([, values]) => values.length > 1)),
  })
  const found = [...state.jobs.values()]
    .filter((job) => fits(job, query))
    .toSorted((a, b) => postedTime(b) - postedTime(a))
  const start = (query.page - 1) * query.size
  return answer(c, HallJobPage, {
    items: found.slice(start, start + query.size),
    total: found.length,
    runId,
  })
}

function findJob({ state }: ServerParts, id: string): HallJobDetail {
  const job = state.jobs.get(Number(id))
  if (!job) throw new Refusal(404, '岗位不存在或已下架')
  return job
}

export const jobRoutes: OldResource = (api, parts) => {
  const { state } = parts

  api.get('/job-hall/public/jobs', (c) => listJobs(c, parts))
  api.get('/job-hall/public/jobs/:id', (c) =>
    answer(c, HallJobDetail, findJob(parts, c.req.param('id'))),
  )
  api.get('/job-hall/jobs', (c) => listJobs(c, parts, `hall-${signedIn(c, parts).uid}`))
  api.get('/job-hall/jobs/:id', (c) => {
    signedIn(c, parts)
    return answer(c, HallJobDetail, findJob(parts, c.req.param('id')))
  })
  api.get('/job-hall/recommendations', (c) => {
    const { uid } = signedIn(c, parts)
    const items = [...state.jobs.values()]
      .filter(({ recruitType }) => recruitType === 'campus')
      .slice(0, 12)
      .map((job, place) => ({
        ...job,
        match: {
          score: 94 - place * 3,
          reason: `你的项目经历与「${job.subcategory ?? job.title}」方向一致`,
          gap: place % 2 ? '可补充一段相关实习' : '',
        },
      }))
    return answer(c, JobRecommendations, { runId: `recommended-${uid}`, items, status: 'ready' })
  })
  api.post('/job-hall/recommendations/events', async (c) => {
    signedIn(c, parts)
    state.received.recommendationEvents.push(await readBody(c, RecommendationEvent))
    return done(c)
  })
}
