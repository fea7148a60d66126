import { ApiError } from '@/web/core/api/api-error'

/** The request went out, but nobody knows what became of it. */
export class UnknownOutcome extends Error {}

/** The task may have been created all the same: starting again could apply twice. */
export function mayHaveStarted(error: unknown): boolean {
  if (error instanceof UnknownOutcome) return true
  if (!(error instanceof ApiError)) return false
  const { kind, status } = error
  return kind === 'network' || kind === 'timeout' || status >= 500
}
