/**
 * What the core needs of modules that stand above it or need it themselves. Start-up hands the
 * real ones over; until then nothing is told and nobody is signed out.
 */
export interface CoreWiring {
  recordApiTiming: (method: string, path: string, ms: number, status: number) => void
  reportNetworkFailure: (failure: NetworkFailure) => void
  /** `startedAt` is high-resolution time since the page's start. */
  recordAuthTiming: (token: string, outcome: AuthOutcome, startedAt: number) => void
  /** The login the pages show, which can lag behind the one in storage. */
  heldToken: () => string | null
  /** Whether a login of another tab is of the account that the pages show; null without one. */
  followStoredLogin: () => Promise<boolean> | null
  endLogin: () => void
  /** The page shown works for guests too, so an expired login needs no word. */
  isGuestPage: () => boolean
  /** After an expired login: the login page, or the desktop client's own login. */
  askToLogIn: () => void
  openLoginPage: (query?: Record<string, string>) => void
}

export interface NetworkFailure {
  method: string
  url: string
  online: boolean
  /** Since the first attempt; missing when the request never got that far. */
  elapsedMs?: number
  retries: number
}

export type AuthOutcome = 'ok' | 'unauthorized' | 'error'

const nothing = () => {}

export const wiring: CoreWiring = {
  recordApiTiming: nothing,
  reportNetworkFailure: nothing,
  recordAuthTiming: nothing,
  heldToken: () => null,
  followStoredLogin: () => null,
  endLogin: nothing,
  isGuestPage: () => false,
  askToLogIn: nothing,
  openLoginPage: nothing,
}

export function wireCore(parts: Partial<CoreWiring>): void {
  Object.assign(wiring, parts)
}
