import { resource } from '@/platform/server/http/resource'
import { linkRouteCalls } from '@/web/model/calls/tasks'

export const linkRoutes = resource(linkRouteCalls, ({ links }) => ({
  resolve: ({ body: { items } }) => ({
    items: items.map(({ url, taskId }) => links.look(url, taskId)),
  }),
}))
