import { Refusal } from '@/platform/server/http/envelope'
import { resource } from '@/platform/server/http/resource'
import { jobCalls } from '@/web/model/calls/jobs'
import type { HallJob, HallJobDetail } from '@/web/model/hall-job'
import type { JobListQuery } from '@/web/model/job-query'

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

export const jobRoutes = resource(jobCalls, ({ state }) => {
  const jobs = () => [...state.jobs.values()]

  function search({ query }: { query: JobListQuery }) {
    const found = jobs()
      .filter((job) => fits(job, query))
      .toSorted((a, b) => postedTime(b) - postedTime(a))
    const start = (query.page - 1) * query.size
    return { items: found.slice(start, start + query.size), total: found.length }
  }
  function read({ id }: { id: string }): HallJobDetail {
    const job = state.jobs.get(Number(id))
    if (!job) throw new Refusal(404, '岗位不存在或已下架')
    return job
  }

  return {
    search: (call) => ({ ...search(call), runId: `hall-${call.uid}` }),
    read,
    searchAsGuest: search,
    readAsGuest: read,
    recommend({ uid }) {
      const items = jobs()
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
      return { runId: `recommended-${uid}`, items, status: 'ready' as const }
    },
    reportRecommendation: ({ body }) => void state.received.recommendationEvents.push(body),
  }
})
