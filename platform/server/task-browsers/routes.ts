import { resource } from '@/platform/server/http/resource'
import { taskBrowserCalls } from '@/web/model/calls/task-browsers'
import { NoBrowser } from './task-browsers'

export const taskBrowserRoutes = resource(taskBrowserCalls, ({ store, accounts, browsers }) => ({
  async offerStream({ uid, id, session, body: { mode, auto } }) {
    const task = store.tasks.own(uid, id)
    if (mode === 'dom') return { message: '本地服务还没有超清网页，请使用网页模式', final: true }
    try {
      await browsers.reach(task, { isAutomatic: auto })
      // An address of its own would have to be encrypted, for which this machine has no certificate.
      return { relay: true, ticket: accounts.ticketFor(id, session) }
    } catch (error) {
      if (!(error instanceof NoBrowser)) throw error
      return { message: error.message, final: error.isFinal }
    }
  },
  /** Nothing is offered directly, so there is nothing to learn. */
  reportStream: ({ uid, id }) => void store.tasks.own(uid, id),
  async startDesktop({ uid, id }) {
    await browsers.reach(store.tasks.own(uid, id))
  },
}))
