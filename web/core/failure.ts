import { toast } from '@/web/ui/toast'
import { ApiError, isCancelled } from './api/api-error'
import { isChunkLoadError } from './chunk-errors'

const shown = new WeakSet<object>()

/** Marks an error as told to the user, so that whoever handles it next stays quiet. */
export function markShown(error: unknown): void {
  if (typeof error === 'object' && error !== null) shown.add(error)
}

export const wasShown = (error: unknown): boolean =>
  typeof error === 'object' && error !== null && shown.has(error)

/** By what was asked for: the toast that tells of its failure. */
const toasts = new Map<string, string>()

/** Tells of a failure in a toast, which goes once the same request succeeds. */
export function tell(error: unknown, ...words: Parameters<typeof toast.error>): void {
  markShown(error)
  const id = toast.error(...words)
  if (error instanceof ApiError) toasts.set(error.request, id)
}

/** The request has succeeded, or its failure is told elsewhere. */
export function takeBack(request: string): void {
  const id = toasts.get(request)
  toasts.delete(request)
  if (id && ![...toasts.values()].includes(id)) toast.dismiss(id)
}

/** For a text, or the sign for one, beside what failed: told there, it needs no toast any more. */
export function tellInPlace<Told>(error: unknown, told: Told): Told {
  if (error instanceof ApiError) takeBack(error.request)
  return told
}

/** The server's message, else the error's own where it is meant for people, else the fallback. */
function wordsFor(error: unknown, fallback: string): string {
  if (error instanceof ApiError) {
    const bare = error.kind === 'http' && !error.serverMessage
    return bare ? fallback : error.message || fallback
  }
  // Trying again would fail forever: whoever hears of it loads the page anew.
  if (isChunkLoadError(error)) reportError(error)
  // Faults of the program (TypeError, a failed schema) carry texts for developers.
  return error instanceof Error && error.name === 'Error' ? error.message || fallback : fallback
}

/** What to tell in place, in the best words that there are. */
export const failureText = (error: unknown, fallback: string): string =>
  tellInPlace(error, wordsFor(error, fallback))

/** A toast for a failure that nobody has shown yet. */
export function showFailure(error: unknown, fallback: string): void {
  if (wasShown(error) || isCancelled(error)) return
  tell(error, wordsFor(error, fallback))
}
