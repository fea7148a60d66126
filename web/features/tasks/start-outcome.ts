import { isUnanswered } from '@/web/core/api/api-error'

/** The request went out, but nobody knows what became of it. */
export class UnknownOutcome extends Error {}

/** The task may have been created all the same: starting again could apply twice. */
export const mayHaveStarted = (error: unknown): boolean =>
  error instanceof UnknownOutcome || isUnanswered(error)
