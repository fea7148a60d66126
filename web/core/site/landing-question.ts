// Asked before the application has started, so nothing large may come along.

export const landingAssignmentKey = 'landing_assignment'

const PENDING = 'lp-pending'

/** The entry page keeps `/` transparent until its version is settled. */
export const isLandingPending = (): boolean => document.documentElement.classList.contains(PENDING)
export const clearLandingPending = (): void => document.documentElement.classList.remove(PENDING)

/** The channel that a home page is chosen for; empty for none. */
export const landingChannel = (channel = ''): string => (channel === 'basic' ? '' : channel)

/** The server's choice as it came. */
export async function askForLanding(parameters: Record<string, string>): Promise<unknown> {
  const query = new URLSearchParams(parameters)
  const reply = await fetch(`/api/landing/resolve?${query}`, { signal: AbortSignal.timeout(800) })
  const { result } = (await reply.json()) as { result?: unknown }
  return reply.ok ? result : undefined
}
