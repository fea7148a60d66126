import { toast } from '@/web/ui/toast'
import { ApiError, isCancelled } from './api/api-error'

const shown = new WeakSet<object>()

/** Marks an error as told to the user, so that whoever handles it next stays quiet. */
export function markShown(error: unknown): void {
  if (typeof error === 'object' && error !== null) shown.add(error)
}

export const wasShown = (error: unknown): boolean =>
  typeof error === 'object' && error !== null && shown.has(error)

/** The server's message, else the error's own where it is meant for people, else the fallback. */
export function failureText(error: unknown, fallback: string): string {
  if (error instanceof ApiError) {
    const bare = error.kind === 'http' && !error.serverMessage
    return bare ? fallback : error.message || fallback
  }
  // Faults of the program (TypeError, a failed schema) carry texts for developers.
  return error instanceof Error && error.name === 'Error' ? error.message || fallback : fallback
}

/** A toast for a failure that nobody has shown yet. */
export function showFailure(error: unknown, fallback: string): void {
  if (wasShown(error) || isCancelled(error)) return
  markShown(error)
  toast.error(failureText(error, fallback))
}
