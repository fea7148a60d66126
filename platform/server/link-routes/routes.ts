import { resource } from '@/platform/server/http/resource'
import { linkRouteCalls } from '@/web/model/calls/tasks'
import { applicationSite, linkRouteOf, recognitionId } from './rules'

export const linkRoutes = resource(linkRouteCalls, ({ clock, state }) => ({
  resolve({ body: { items } }) {
    const now = clock.now()
    const site = applicationSite(state)
    return {
      items: items.map(({ url, taskId = recognitionId(url, now) }) =>
        linkRouteOf(url, taskId, now, site),
      ),
    }
  },
}))
