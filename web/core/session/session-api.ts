import { apiOf } from '@/web/core/api/calls'
import { sessionCalls } from '@/web/model/calls/sessions'

const session = apiOf(sessionCalls)

/** The login may have left the page by the time the request does. */
const signedWith = (token: string) => ({
  silent: true,
  headers: { Authorization: `Bearer ${token}` },
})

/** Ends the login on the server, too. */
export const endSession = (token: string) => session.end({}, signedWith(token)).catch(() => {})

export const getEventTicket = (token: string) => session.eventTicket({}, signedWith(token))
