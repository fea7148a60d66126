import { apiOf } from '@/web/core/api/calls'
import { jobCalls } from '@/web/model/calls/jobs'
import type { JobCategoryOption } from '@/web/model/jobs/job-facets'

const jobApi = apiOf(jobCalls)

/** The categories in which there are jobs now; none when they cannot be had. */
export async function loadJobCategories(): Promise<JobCategoryOption[]> {
  try {
    return (await jobApi.facets({ query: {} }, { silent: true })).category
  } catch {
    return []
  }
}
