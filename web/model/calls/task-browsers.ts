import { z } from 'zod'
import {
  StreamOffer,
  StreamOfferRequest,
  StreamOutcomeReport,
} from '@/web/model/browsers/page-stream'
import type { CallTable } from './call'

/**
 * The browser in which a task runs on the server. Its pictures come over a socket at
 * `/apply/tasks/:id/browser/page`, whose query carries the login as `token`, and `auto=1` when nobody
 * asked for the connection.
 */
export const taskBrowserCalls = {
  /** How to reach its pictures. */
  offerStream: {
    method: 'POST',
    path: '/apply/tasks/:id/browser/direct',
    body: StreamOfferRequest,
    result: StreamOffer,
    patience: 25_000,
  },
  reportStream: {
    method: 'POST',
    path: '/apply/tasks/:id/browser/direct/report',
    body: StreamOutcomeReport,
  },
  /** Starts the desktop around it, which the task's `viewUrl` shows. */
  startDesktop: {
    method: 'POST',
    path: '/apply/tasks/:id/browser/desktop',
    body: z.object({}),
    patience: 60_000,
  },
} satisfies CallTable
