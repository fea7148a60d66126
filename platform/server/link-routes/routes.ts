import { resource } from '@/platform/server/http/resource'
import { FIRST_JOB } from '@/platform/server/jobs/samples'
import { linkRouteCalls } from '@/web/model/calls/tasks'
import { linkRouteOf, recognitionId } from './rules'

export const linkRoutes = resource(linkRouteCalls, ({ clock, state }) => ({
  resolve({ body: { items } }) {
    const now = clock.now()
    // Where the sample jobs are applied for, the announcements lead, too.
    const job = state.jobs.get(FIRST_JOB)
    const site = new URL(job?.url ?? 'https://campus.example').origin
    return {
      items: items.map(({ url, taskId = recognitionId(url, now) }) =>
        linkRouteOf(url, taskId, now, site),
      ),
    }
  },
}))
