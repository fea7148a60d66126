import { z } from 'zod'
import type { CallTable } from './call'

export const sessionCalls = {
  /** Ends the login that asks. */
  end: { method: 'DELETE', path: '/auth/session' },
  /**
   * Stands for the login in the event stream's address, which logs may keep. It opens the stream for
   * a minute and nothing else.
   */
  eventTicket: {
    method: 'POST',
    path: '/auth/event-ticket',
    result: z.object({ ticket: z.string() }),
  },
} satisfies CallTable
