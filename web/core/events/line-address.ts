import { API_BASE } from '@/web/core/api/api-client'
import { ApiError } from '@/web/core/api/api-error'
import { getEventTicket } from '@/web/core/session/session-api'

export const lineAddress = (token: string) =>
  `${API_BASE}/sse?${new URLSearchParams({ token }).toString()}`

let knowsTickets = true

/** Keeps the login out of the address, where the server gives out tickets. */
export async function ticketAddress(token: string): Promise<string> {
  if (!knowsTickets) return lineAddress(token)
  try {
    return lineAddress((await getEventTicket(token)).ticket)
  } catch (error) {
    if (!(error instanceof ApiError) || ![404, 405].includes(error.status)) throw error
    knowsTickets = false
    return lineAddress(token)
  }
}
