import type { Session } from '@/platform/server/accounts/kinds'
import { resource } from '@/platform/server/http/resource'
import type { ServerParts } from '@/platform/server/parts'
import type { StreamOffer, StreamOfferRequest } from '@/web/model/browsers/page-stream'
import { taskBrowserCalls } from '@/web/model/calls/task-browsers'
import { NoBrowser } from './browser-owners'
import type { TaskBrowsers } from './task-browsers'

interface Asked {
  id: string
  session: Session
  body: StreamOfferRequest
}

/** How a view reaches the browser of its owner, which opens or wakes for it. */
export const streamOffers =
  ({ accounts }: Pick<ServerParts, 'accounts'>, browsers: TaskBrowsers) =>
  async ({ id, session, body: { auto } }: Asked): Promise<StreamOffer> => {
    try {
      await browsers.reach({ id }, { isAutomatic: auto })
      // An address of its own would have to be encrypted, for which this machine has no certificate.
      return { relay: true, ticket: accounts.ticketFor(id, session) }
    } catch (error) {
      if (!(error instanceof NoBrowser)) throw error
      return { message: error.message, final: error.isFinal }
    }
  }

export const taskBrowserRoutes = resource(taskBrowserCalls, (parts) => {
  const { store, browsers } = parts
  const offer = streamOffers(parts, browsers)
  const own = ({ uid, id }: { uid: number; id: string }) => store.tasks.own(uid, id)

  return {
    async offerStream(call) {
      own(call)
      return offer(call)
    },
    /** Nothing is offered directly, so there is nothing to learn. */
    reportStream: (call) => void own(call),
    async startDesktop(call) {
      await browsers.reach(own(call))
    },
  }
})
