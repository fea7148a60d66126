import { API_BASE } from '@/web/core/api/api-client'
import { ApiError } from '@/web/core/api/api-error'
import { getEventTicket } from '@/web/core/session/session-api'
import { getUserInfo } from '@/web/core/session/user-api'

export const lineAddress = (token: string) =>
  `${API_BASE}/sse?${new URLSearchParams({ token }).toString()}`

/** Keeps the login out of the address, where the server gives out tickets. */
export async function ticketAddress(token: string): Promise<string> {
  try {
    return lineAddress((await getEventTicket(token)).ticket)
  } catch (error) {
    // A server that answers but gives out none takes the login itself.
    const isAnswered = error instanceof ApiError && ['http', 'refused'].includes(error.kind)
    if (!isAnswered || error.status >= 500) throw error
    if (error.status === 401) {
      // The login has ended elsewhere: this request finds out, and leads to the login page.
      void getUserInfo().catch(() => {})
      throw error
    }
    return lineAddress(token)
  }
}
